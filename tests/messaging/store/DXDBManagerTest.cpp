#include "tests/messaging/store/OpenStore.h"

#include "messaging/store/Schema.h"

#include <QDir>

#include <cerrno>
#include <fcntl.h>

namespace {

/// SQLite's way to the disk, replaced while the object lives.
class FaultyDisk
{
public:
    FaultyDisk(const char *call, sqlite3_syscall_ptr replacement) : call(call)
    {
        disk->xSetSystemCall(disk, call, replacement);
    }
    ~FaultyDisk() { disk->xSetSystemCall(disk, call, nullptr); }

private:
    const char *call;
    sqlite3_vfs *disk = sqlite3_vfs_find(nullptr);
};

ssize_t noSpace(int, const void *, size_t, off_t)
{
    errno = ENOSPC;
    return -1;
}

int readOnly(const char *path, int flags, int mode)
{
    if ((flags & O_ACCMODE) == O_RDONLY && !(flags & O_CREAT))
        return open(path, flags, mode);
    errno = EROFS;
    return -1;
}

QByteArray contents(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool write(const QString &path, const QByteArray &bytes)
{
    QFile file(path);
    return QDir().mkpath(QFileInfo(path).path()) && file.open(QIODevice::WriteOnly)
        && file.write(bytes) == bytes.size();
}

}

TEST_F(OpenStore, IsOneFileForEachAccount)
{
    EXPECT_FALSE(signIn("Alice"));
    EXPECT_EQ(store.loginAccount(), "alice");
    EXPECT_EQ(QFile::permissions(file("alice.db")) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());

    SqliteDatabase database(file("alice.db"));
    EXPECT_EQ(database.number("SELECT COUNT(*) FROM sqlite_master WHERE type='table'"), 8);
    EXPECT_EQ(database.number("PRAGMA user_version"), 1);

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
    ASSERT_TRUE(write(earlier, {}));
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
    EXPECT_EQ(store.conversations.fetchConversationForChatter("bob", "alice")->unreadMessagesCount(), 2);
    EXPECT_EQ(SqliteDatabase(file("alice.db")).number("SELECT COUNT(*) FROM sqlite_master WHERE name='Message'"), 0);
}

TEST_F(OpenStore, SetsADamagedFileAside)
{
    ASSERT_FALSE(signIn("alice"));
    const auto bob = std::make_shared<CPConversation>("bob", CPMessageType::Chat);
    ASSERT_TRUE(store.conversations.insertConversation(bob, "alice"));
    signOut();
    const QByteArray sound = contents(file("alice.db"));
    const qsizetype page = 4096;
    // Another file altogether, one cut short, and one that is sound except for its first table.
    for (const QByteArray &damaged : {QByteArray("no database at all ").repeated(100), sound.first(page),
                                      QByteArray(sound).replace(page, page, QByteArray(page, 'x'))}) {
        ASSERT_TRUE(write(file("alice.db"), damaged));
        const auto error = signIn("alice");
        ASSERT_TRUE(error);
        EXPECT_EQ(error->errorCode, 1500);
        EXPECT_EQ(error->description, CPError(errors::DatabaseDamaged).description);

        const QStringList aside = QDir(file("")).entryList({"alice.db.damaged-*"});
        ASSERT_EQ(aside.size(), 1);
        EXPECT_EQ(contents(file(aside[0])), damaged);
        EXPECT_FALSE(signIn("alice"));
        signOut();
        ASSERT_TRUE(QFile::remove(file(aside[0])));
    }
}

TEST_F(OpenStore, LeavesTheFileOfANewerVersionAlone)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.buddies.insertBuddy(CPBuddy{"bob"}));
    signOut();
    ASSERT_TRUE(SqliteDatabase(file("alice.db")).run("PRAGMA user_version=2"));
    const QByteArray before = contents(file("alice.db"));

    const auto error = signIn("alice");
    ASSERT_TRUE(error);
    EXPECT_EQ(error->errorCode, 1500);
    EXPECT_EQ(contents(file("alice.db")), before);
}

TEST_F(OpenStore, KeepsWhatItHasWhenTheDiskIsFull)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.messages.insertMessage(message("1", "bob", "alice", 1), "bob", "alice"));
    {
        const FaultyDisk full("pwrite64", sqlite3_syscall_ptr(noSpace));
        EXPECT_FALSE(store.messages.insertMessage(message("2", "bob", "alice", 2), "bob", "alice"));
        EXPECT_FALSE(store.messages.insertMessages({message("3", "bob", "alice", 3)}, "bob", "alice"));
        EXPECT_EQ(store.messages.allMessagesCountForChatter("bob"), 1);
        signOut();
        const auto error = signIn("dave");
        ASSERT_TRUE(error);
        EXPECT_EQ(error->description, CPError(errors::DiskFull).description);
    }
    ASSERT_FALSE(signIn("alice"));
    EXPECT_TRUE(store.messages.insertMessage(message("2", "bob", "alice", 2), "bob", "alice"));
    EXPECT_EQ(store.messages.allMessagesCountForChatter("bob"), 2);
}

TEST_F(OpenStore, SaysThatItsFolderCannotBeWritten)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.buddies.insertBuddy(CPBuddy{"bob"}));
    signOut();
    {
        const FaultyDisk writeProtected("open", sqlite3_syscall_ptr(readOnly));
        for (const char *account : {"alice", "dave"}) {
            const auto error = signIn(account);
            ASSERT_TRUE(error) << account;
            EXPECT_EQ(error->description, CPError(errors::DatabaseNotWritable).description) << account;
        }
    }
    ASSERT_FALSE(signIn("alice"));
    EXPECT_EQ(store.buddies.fetchBuddiesForLoginAccount("alice").size(), 1);
}

TEST_F(OpenStore, AddsWhatABackupHasAndItDoesNot)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.conversations.insertConversation(std::make_shared<CPConversation>("bob", CPMessageType::Chat),
                                                       "alice"));
    ASSERT_TRUE(store.messages.insertMessages({message("1", "bob", "alice", 1), message("2", "bob", "alice", 2)}, "bob",
                                              "alice"));
    signOut();
    const QString backup = home.filePath("backup.db");
    ASSERT_TRUE(QFile::copy(file("alice.db"), backup));

    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.messages.deleteMessageForID("2"));
    ASSERT_TRUE(store.messages.updateMessageForID("1", CPMessageFlag::Read, true));
    EXPECT_TRUE(store.importBackupDatabase(backup));
    EXPECT_TRUE(store.importBackupDatabase(backup));
    const auto messages = store.messages.fetchAllMessagesForChatter("bob", "alice");
    ASSERT_EQ(idsOf(messages), (QStringList{"1", "2"}));
    EXPECT_TRUE(messages[0]->isRead());

    EXPECT_FALSE(store.importBackupDatabase(home.filePath("none.db")));
    EXPECT_FALSE(QFile::exists(home.filePath("none.db")));
}
