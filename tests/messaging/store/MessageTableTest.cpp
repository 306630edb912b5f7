#include "tests/messaging/store/OpenStore.h"

#include "messaging/config/DirectoryUtils.h"

#include <QDir>

namespace {

class MessageTableTest : public OpenStore
{
protected:
    MessageTableTest() { EXPECT_FALSE(signIn("alice")); }

    void insert(const QList<CPMessagePtr> &messages, const QString &chatter)
    {
        ASSERT_TRUE(store.messages.insertMessages(messages, chatter, "alice"));
    }

    // The text of one column, as other programs find it.
    QString stored(const QByteArray &column)
    {
        SqliteDatabase database(file("alice.db"));
        SqliteRows row = database.rows("SELECT " + column + " FROM MessageV1");
        return row.next() ? row.text(0) : QString();
    }
};

}

TEST_F(MessageTableTest, KeepsEveryField)
{
    CPImageMessageBody image;
    image.remotePath = "https://files/x/abc";
    image.size = {640, 480};
    const auto sent = message("1", "Class7", "Alice", 1700000000123, {CPTextMessageBody("hi"), image});
    sent->messageType = CPMessageType::GroupChat;
    sent->groupSenderName = "bob";
    sent->ext = QJsonObject{{"name", "小明"}, {"age", 7}};
    sent->deliveryState = CPMessageDeliveryState::Delivered;
    for (auto *flag : {&sent->requireEncryption, &sent->isReadAcked, &sent->isAnonymous})
        *flag = true;
    ASSERT_TRUE(store.messages.insertMessage(sent, "class7", "alice"));
    signOut();
    ASSERT_FALSE(signIn("alice"));

    const CPMessagePtr found = store.messages.fetchMessageForID("1");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->from(), "class7");
    EXPECT_EQ(found->to(), "alice");
    EXPECT_EQ(found->timestamp(), 1700000000123);
    EXPECT_EQ(found->messageType(), CPMessageType::GroupChat);
    EXPECT_EQ(found->groupSenderName(), "bob");
    EXPECT_EQ(found->ext(), sent->ext());
    EXPECT_EQ(found->deliveryState(), CPMessageDeliveryState::Delivered);
    EXPECT_TRUE(found->requireEncryption() && found->isReadAcked() && found->isAnonymous());
    EXPECT_FALSE(found->isEncryptedOnServer() || found->isRead() || found->isDeliveredAcked());
    ASSERT_EQ(found->messageBodies().size(), 2);
    EXPECT_EQ(std::get<CPImageMessageBody>(found->messageBodies()[1]).uuid(), "abc");
}

TEST_F(MessageTableTest, WritesTheTextsThatOthersRead)
{
    const auto sent = message("1", "alice", "bob", 1);
    sent->groupSenderName = "nobody";
    insert({sent}, "bob");
    EXPECT_EQ(stored("messageBodies"), R"([{"messageBodyType":1,"text":"hi"}])");
    EXPECT_EQ(stored("ext || groupSenderName"), "");
}

TEST_F(MessageTableTest, KeepsTheFirstOfTwoWithOneId)
{
    ASSERT_TRUE(store.messages.insertMessage(message("1", "bob", "alice", 1), "bob", "alice"));
    EXPECT_FALSE(store.messages.insertMessage(message("1", "bob", "alice", 2), "bob", "alice"));
    insert({message("1", "bob", "alice", 3), message("2", "bob", "alice", 4)}, "bob");
    EXPECT_EQ(store.messages.fetchMessageForID("1")->timestamp(), 1);
    EXPECT_EQ(store.messages.allMessagesCountForChatter("bob"), 2);

    EXPECT_TRUE(store.messages.replaceMessage(message("1", "bob", "alice", 5), "bob"));
    EXPECT_EQ(store.messages.fetchMessageForID("1")->timestamp(), 5);
    EXPECT_FALSE(store.messages.updateMessageForIDToNewID("1", "2", "alice"));
    EXPECT_TRUE(store.messages.updateMessageForIDToNewID("1", "3", "alice"));
    EXPECT_TRUE(store.messages.fetchMessageForID("3"));
}

TEST_F(MessageTableTest, PagesFromNewToOld)
{
    CPImageMessageBody image;
    insert({message("a", "bob", "alice", 1000), message("b", "alice", "bob", 2000),
            message("c", "bob", "alice", 2000, {CPTextMessageBody("look"), image}), message("d", "alice", "bob", 3000)},
           "bob");
    insert({message("e", "carol", "alice", 1500)}, "carol");

    const auto page = [&](qint64 before, qint64 limit) {
        return idsOf(store.messages.fetchMessagesForChatter("bob", before, limit, "alice"));
    };
    EXPECT_EQ(page(2001, 2), (QStringList{"b", "c"}));
    EXPECT_EQ(page(2000, 10), QStringList{"a"});
    EXPECT_EQ(page(9000, 0), QStringList());
    EXPECT_EQ(page(9000, -1), QStringList());

    const auto kind = [&](CPMessageBodyType kind) {
        return idsOf(store.messages.fetchMessagesForChatter("bob", 9000, 10, kind, "alice"));
    };
    EXPECT_EQ(kind(CPMessageBodyType::Image), QStringList{"c"});
    EXPECT_EQ(kind(CPMessageBodyType::Command), QStringList());

    EXPECT_EQ(store.messages.fetchLatestMessageForChatter("bob", "alice")->messageId(), "d");
    EXPECT_EQ(store.messages.fetchLatestReceiveMessageForChatter("bob", "alice")->messageId(), "c");
    EXPECT_EQ(idsOf(store.messages.fetchMessagesForIDs({"", "e", "x'y"})), QStringList{"e"});
}

TEST_F(MessageTableTest, CountsAndMarksWhatIsUnread)
{
    insert({message("a", "bob", "alice", 1), message("b", "bob", "alice", 2), message("c", "bob", "alice", 3)}, "bob");
    insert({message("d", "carol", "alice", 4)}, "carol");
    EXPECT_TRUE(store.messages.updateMessagesForIDs({"a", ""}, true, "alice"));
    EXPECT_EQ(store.messages.unreadMessagesCountForChatter("bob"), 2);
    EXPECT_EQ(store.messages.unreadMessagesCount(), 3);
    EXPECT_TRUE(store.messages.updateAllMessagesForChatter("bob", true, "alice"));
    EXPECT_EQ(store.messages.unreadMessagesCount(), 1);
    EXPECT_TRUE(store.messages.updateAllMessagesForChatter("bob", false, "alice"));
    EXPECT_EQ(store.messages.unreadMessagesCountForChatter("bob"), 3);
}

TEST_F(MessageTableTest, FindsWhatPeopleSaidAndWhere)
{
    CPLocationMessageBody place;
    place.address = "12 HELLO Street";
    CPFileMessageBody named;
    named.displayName = "hello.txt";
    insert({message("text", "bob", "alice", 1, {CPTextMessageBody("Say Hello")}),
            message("place", "bob", "alice", 2, {place}),
            message("file", "bob", "alice", 3, {CPTextMessageBody("see"), named}),
            message("quote", "bob", "alice", 4, {CPTextMessageBody("a \"b\" c\\d (e 100%")}),
            message("chinese", "bob", "alice", 5, {CPTextMessageBody("明天交作业 É")})},
           "bob");
    insert({message("other", "carol", "alice", 0, {CPTextMessageBody("hello")})}, "carol");

    struct Case {
        QString criteria;
        QStringList found;
    };
    for (const auto &[criteria, found] : {Case{"hello", {"text", "place"}},
                                          {"h.llo", {"text", "place"}},
                                          {"say.*lo", {"text"}},
                                          {"\"b\"", {"quote"}},
                                          {"(e", {"quote"}},
                                          {"100%", {"quote"}},
                                          {"作业", {"chinese"}},
                                          {"é", {"chinese"}},
                                          {"messageBodyType", {}},
                                          {"", {}}})
        EXPECT_EQ(idsOf(store.messages.searchMessagesWithCriteria(criteria, "bob")), found) << qPrintable(criteria);
    EXPECT_EQ(idsOf(store.messages.searchMessagesWithCriteria("hello")), (QStringList{"other", "text", "place"}));
}

TEST_F(MessageTableTest, DeletesTheFilesOfAChatterAndNoOthers)
{
    const QStringList chatters{"../x", "library", "a/b", QString(300, 'n'), "bob"};
    const auto attachment = [](const QString &chatter) { return DirectoryUtils::chatDirForChatter(chatter) + "/file"; };
    for (const QString &chatter : chatters) {
        insert({message(chatter, chatter, "alice", 1)}, chatter);
        QFile file(attachment(chatter));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly)) << qPrintable(chatter);
        EXPECT_TRUE(
            QFileInfo(file).canonicalFilePath().startsWith(QDir(home.path()).canonicalPath() + "/Library/appdata/"));
    }
    for (const QString &chatter : chatters.first(4)) {
        EXPECT_TRUE(store.messages.deleteAllMessagesForChatter(chatter, "alice"));
        EXPECT_FALSE(QFile::exists(attachment(chatter))) << qPrintable(chatter);
    }
    EXPECT_TRUE(QFile::exists(attachment("bob")));
    EXPECT_FALSE(store.messages.deleteAllMessagesForChatter("", "alice"));
    EXPECT_EQ(store.messages.unreadMessagesCount(), 1);
}

TEST_F(OpenStore, SearchesOnAConnectionOfItsOwn)
{
    ASSERT_FALSE(signIn("alice"));
    StoreQueue queue;
    queue.open(std::make_unique<SqliteDatabase>(store.dbPath()), "alice");
    MessageTable messages(queue);
    ASSERT_TRUE(messages.insertMessage(message("kept", "bob", "alice", 1), "bob", "alice"));
    // Only the connection that everything else waits for can see this one.
    ASSERT_TRUE(queue.turn().run("BEGIN"));
    ASSERT_TRUE(messages.insertMessage(message("unfinished", "bob", "alice", 2), "bob", "alice"));
    EXPECT_EQ(idsOf(messages.searchMessagesWithCriteria("hi")), QStringList{"kept"});
}
