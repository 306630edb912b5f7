#include "messaging/base/Cipher.h"
#include "messaging/store/CPOldDBManager.h"
#include "messaging/store/SqliteDatabase.h"
#include "platform/base/Folders.h"

#include <gmock/gmock.h>

namespace {

using namespace CPOldDBManager;
using testing::ElementsAre;

class OldStore : public testing::Test
{
protected:
    OldStore() { folders::setRoot(home.path()); }
    ~OldStore() override { folders::setRoot({}); }

    static QString path() { return folders::documents() + "/chirpa.sqlite"; }

    static void write(const QByteArrayList &statements)
    {
        SqliteDatabase database(path());
        for (const QByteArray &statement : statements)
            ASSERT_TRUE(database.run(statement)) << statement.constData();
    }

    template <typename T>
    static QList<T> take(bool (*load)(const QString &, const Keeper<T> &))
    {
        QList<T> taken;
        EXPECT_TRUE(load("alice", [&](const QList<T> &found) { return !(taken = found).isEmpty(); }));
        return taken;
    }

    QTemporaryDir home;
};

TEST_F(OldStore, HandsOverOneAccountsRecordsAndDeletesThemOnceKept)
{
    write(
        {"CREATE TABLE ZCPMESSAGE (Z_PK INTEGER PRIMARY "
         "KEY,ZACCOUNT,ZMESSAGEID,ZFROM,ZTO,ZBODIES,ZEXT,ZISACKED,ZTIMESTAMP)",
         R"(INSERT INTO ZCPMESSAGE VALUES (1,'alice','a','bob','alice','[{"messageBodyType":1,"text":"hi"}]','{"k":1}',1,1400000000123),
              (2,'alice','b','alice','carol','[]','{',0,2), (3,'alice','c','alice','bob','{}',NULL,0,3),
              (4,'eve','d','eve','bob','[]',NULL,0,4))",
         "CREATE TABLE ZCPCONVERSATION (Z_PK INTEGER PRIMARY KEY,ZACCOUNT,ZCHATTER,ZISGROUP,ZLATESTMESSAGE)",
         "INSERT INTO ZCPCONVERSATION VALUES (1,'alice','17',1,2)",
         "CREATE TABLE ZCPGROUP (Z_PK INTEGER PRIMARY KEY,ZACCOUNT,ZGROUPID,ZOCCUPANTS)",
         R"(INSERT INTO ZCPGROUP VALUES (1,'alice','17','{"owner":["a"],"admin":["b"],"member":["c","d"],"outcast":[]}'),
              (2,'alice','18','{"owner":"e"}'), (3,'alice','no id',NULL))",
         "CREATE TABLE ZCPIGNOREDGROUPIDS (Z_PK INTEGER PRIMARY KEY,ZACCOUNT,ZGROUPIDS)",
         "INSERT INTO ZCPIGNOREDGROUPIDS VALUES (1,'alice','17,18'), (2,'alice','19')"});

    const auto conversations = take(loadAndDeleteAllConversationsWithAccount);
    ASSERT_EQ(conversations.size(), 1);
    EXPECT_EQ(conversations[0].type, CPConversationType::GroupChat);
    EXPECT_EQ(conversations[0].state.latestMessage->messageId(), "b");
    EXPECT_TRUE(take(loadAndDeleteAllConversationsWithAccount).isEmpty());

    EXPECT_FALSE(loadAndDeleteAllMessagesWithAccount("alice", [](const auto &) { return false; }));
    const auto messages = take(loadAndDeleteAllMessagesWithAccount);
    ASSERT_EQ(messages.size(), 2);
    EXPECT_EQ(messages[0]->conversationChatter() + messages[1]->conversationChatter(), "bobcarol");
    EXPECT_EQ(messages[0]->messageBodies(), CPMessageBodies{CPTextMessageBody("hi")});
    EXPECT_TRUE(messages[0]->isReadAcked() && messages[0]->ext()["k"] == 1
                && messages[0]->timestamp() == 1400000000123);

    const auto groups = take(loadAndDeleteAllGroupsWithAccount);
    ASSERT_EQ(groups.size(), 2);
    EXPECT_EQ(groups[0]->info().owner + groups[1]->info().owner, "ae");
    EXPECT_THAT(groups[0]->info().members, ElementsAre("c", "d"));
    EXPECT_EQ(groups[0]->info().groupSetting.groupMaxUsersCount, 0);
    EXPECT_THAT(take(loadAndDeleteIgnoredGroupIdsWithAccount), ElementsAre("17", "18"));
    EXPECT_TRUE(take(loadAndDeleteAllReceiptReqsWithAccount).isEmpty());

    EXPECT_FALSE(deleteOldDB());
    EXPECT_TRUE(loadAndDeleteAllMessagesWithAccount("eve", [](const auto &) { return true; }));
    EXPECT_TRUE(deleteOldDB());
    EXPECT_FALSE(existsOldDB());
}

TEST_F(OldStore, TellsTheLastLogin)
{
    write({"CREATE TABLE ZCPINFOCENTER (Z_PK INTEGER PRIMARY KEY,ZLOGININFO,ZCONFIGINFO)",
           "INSERT INTO ZCPINFOCENTER VALUES (1,'',''), (2,'"
               + CPAES256Base64Encrypt(R"({"username":"alice"})").toUtf8() + "','noise')"});
    EXPECT_EQ(loadLoginInfo()["username"], "alice");
    EXPECT_TRUE(loadConfigInfo().isEmpty());
}

TEST_F(OldStore, IsSetAsideWhenDamaged)
{
    ASSERT_TRUE(folders::writeFile(path(), QByteArray(4096, 'x')));
    EXPECT_TRUE(take(loadAndDeleteAllMessagesWithAccount).isEmpty());
    EXPECT_FALSE(existsOldDB());
    EXPECT_EQ(QDir(folders::documents()).entryList(QDir::Files).size(), 1);
}

}
