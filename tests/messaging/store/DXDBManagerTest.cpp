#include "tests/messaging/store/OpenStore.h"

#include "messaging/config/DirectoryUtils.h"

#include <QDir>

TEST_F(OpenStore, IsOneFileForEachAccount)
{
    EXPECT_FALSE(signIn("Alice"));
    EXPECT_EQ(store.loginAccount(), "alice");
    EXPECT_EQ(QFile::permissions(file("alice.db")) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());

    EXPECT_EQ(SqliteDatabase(store.dbPath()).number("SELECT COUNT(*) FROM sqlite_master WHERE type='table'"), 9);
    EXPECT_EQ(store.dbVersion(), 1);

    const auto error = signIn("");
    ASSERT_TRUE(error);
    EXPECT_EQ(error->errorCode, 1026);
    EXPECT_EQ(store.loginAccount(), "alice");
}

TEST_F(OpenStore, NeverShowsOneAccountTheDataOfAnother)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.messages.insertMessage(message("1", "bob", "alice", 1), "bob", "alice"));
    ASSERT_TRUE(store.buddies.insertBuddy(CPBuddy{"bob"}));

    ASSERT_FALSE(signIn("carol"));
    EXPECT_FALSE(store.messages.fetchMessageForID("1"));
    EXPECT_TRUE(store.messages.fetchAllMessagesForChatter("bob", "alice").isEmpty());
    EXPECT_TRUE(store.buddies.fetchBuddiesForLoginAccount("carol").isEmpty());
    EXPECT_FALSE(store.messages.insertMessage(message("2", "bob", "alice", 2), "bob", "alice"));
    EXPECT_EQ(store.messages.unreadMessagesCount(), 0);

    ASSERT_FALSE(signIn("alice"));
    EXPECT_EQ(idsOf(store.messages.fetchAllMessagesForChatter("bob", "alice")), QStringList{"1"});

    signOut();
    EXPECT_EQ(store.messages.unreadMessagesCount(), 0);
    EXPECT_FALSE(store.buddies.insertBuddy(CPBuddy{"dave"}));
}

TEST_F(OpenStore, TakesAnyNameForAnAccount)
{
    for (const QString &name : {QString("../x"), QString("."), QString("library"), QString("a/b"), QString(300, 'n')}) {
        EXPECT_FALSE(signIn(name)) << qPrintable(name);
        EXPECT_TRUE(store.messages.insertMessage(message("1", name, name, 1), name, name)) << qPrintable(name);
    }
    signOut();
    EXPECT_EQ(QDir(file("")).entryList({"*.db"}).size(), 5);
    EXPECT_EQ(QDir(home.filePath("Library")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
              QStringList{"chirpaDB"});
}

TEST_F(OpenStore, TakesOverTheStoresOfEarlierVersions)
{
    const QString earlier = home.filePath("Documents/chirpaDB/alice.db");
    ASSERT_TRUE(QDir().mkpath(QFileInfo(earlier).path()));
    {
        SqliteDatabase database(earlier);
        ASSERT_TRUE(database.run("CREATE TABLE Conversation (chatter VARCHAR PRIMARY KEY, isGroupConversation INTEGER,"
                                 " enableUnreadMessagesCountEvent BOOL)"));
        ASSERT_TRUE(database.run("INSERT INTO Conversation VALUES ('bob',0,1)"));
        ASSERT_TRUE(database.run("CREATE TABLE Message (messageId VARCHAR, conversationChatter VARCHAR, mfrom VARCHAR,"
                                 " mto VARCHAR, mtimestamp LONG LONG, isRead INTEGER, messageBodies VARCHAR)"));
        for (const char *id : {"1", "2"})
            ASSERT_TRUE(database.run("INSERT INTO Message VALUES (?,'bob','Bob','alice',5,0,?)", QString(id),
                                     QString(R"([{"messageBodyType":1,"text":"old"}])")));
    }

    ASSERT_FALSE(signIn("alice"));
    const auto messages = store.messages.fetchAllMessagesForChatter("bob", "alice");
    ASSERT_EQ(idsOf(messages), (QStringList{"1", "2"}));
    EXPECT_EQ(std::get<CPTextMessageBody>(messages[0]->messageBodies()[0]).text, "old");
    EXPECT_EQ(store.conversations.fetchConversationForChatter("bob", "alice")->state.unreadMessagesCount, 2);
    EXPECT_EQ(SqliteDatabase(file("alice.db")).number("SELECT COUNT(*) FROM sqlite_master WHERE name='Message'"), 0);
}

TEST_F(OpenStore, PartsAPersonAndAGroupThatSharedAConversationAndItsFolder)
{
    const QString chats = home.filePath("Library/appdata/alice/chat/");
    const auto voice = [&](const QString &name) {
        CPVoiceMessageBody body;
        body.localPath = chats + "3001/messages/" + name;
        return CPMessageBodies{body};
    };
    ASSERT_TRUE(QDir().mkpath(chats + "3001/messages"));
    for (const char *name : {"his", "theirs"})
        ASSERT_TRUE(folders::writeFile(chats + "3001/messages/" + name, name));
    ASSERT_FALSE(signIn("alice"));
    const CPMessagePtr theirs = message("theirs", "3001", "alice", 2, voice("theirs"));
    theirs->messageType = CPMessageType::GroupChat;
    ASSERT_TRUE(
        store.messages.insertMessages({message("his", "3001", "alice", 1, voice("his")), theirs}, "3001", "alice"));
    signOut();
    {
        SqliteDatabase earlier(file("alice.db"));
        ASSERT_TRUE(earlier.run("DROP TABLE Conversation")
                    && earlier.run("CREATE TABLE Conversation (chatter VARCHAR PRIMARY KEY NOT NULL UNIQUE,"
                                   " isGroupConversation INTEGER, enableUnreadMessagesCountEvent BOOL,"
                                   " extention VARCHAR)")
                    && earlier.run("INSERT INTO Conversation VALUES ('3001',1,0,'{\"a\":1}')"));
    }

    for (int openings = 0; openings < 2; ++openings) {
        ASSERT_FALSE(signIn("alice"));
        for (const ConversationId &id : {ConversationId("3001"), ConversationId("3001", CPMessageType::GroupChat)}) {
            const auto row = store.conversations.fetchConversationForChatter(id, "alice");
            ASSERT_TRUE(row);
            const bool isGroup = id.type == CPMessageType::GroupChat;
            EXPECT_EQ(row->state.ext.size(), isGroup);
            EXPECT_EQ(row->state.enableUnreadMessagesCountEvent, !isGroup);
            const auto messages = store.messages.fetchAllMessagesForChatter(id, "alice");
            ASSERT_EQ(idsOf(messages), QStringList{isGroup ? "theirs" : "his"});
            CPMessageBody body = messages[0]->messageBodies()[0];
            const QString path = fileOf(body)->localPath;
            EXPECT_TRUE(QFile::exists(path)) << qPrintable(path);
            EXPECT_EQ(QFileInfo(path).path(), DirectoryUtils::chatDirForChatter(id));
        }
        signOut();
    }
}

TEST_F(OpenStore, AddsWhatABackupHasAndItDoesNot)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.conversations.insertConversation({"bob"}, "alice"));
    ASSERT_TRUE(store.messages.insertMessages({message("1", "bob", "alice", 1), message("2", "bob", "alice", 2)}, "bob",
                                              "alice"));
    signOut();
    const QString backup = home.filePath("backup.db");
    ASSERT_TRUE(QFile::copy(file("alice.db"), backup));

    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.messages.deleteMessageForID("2", "alice"));
    ASSERT_TRUE(store.messages.updateMessageForID("1", CPMessageFlag::Read, true, "alice"));
    EXPECT_TRUE(store.importBackupDatabase(backup));
    EXPECT_TRUE(store.importBackupDatabase(backup));
    const auto messages = store.messages.fetchAllMessagesForChatter("bob", "alice");
    ASSERT_EQ(idsOf(messages), (QStringList{"1", "2"}));
    EXPECT_TRUE(messages[0]->isRead());

    EXPECT_FALSE(store.importBackupDatabase(home.filePath("none.db")));
    EXPECT_FALSE(QFile::exists(home.filePath("none.db")));
}
