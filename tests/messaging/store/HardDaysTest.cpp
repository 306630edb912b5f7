#include "tests/messaging/store/OpenStore.h"

#include "messaging/config/DirectoryUtils.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/message/Payload.h"
#include "tests/messaging/Samples.h"

#include <QDirIterator>

#include <csignal>
#include <sys/resource.h>
#include <unistd.h>

namespace {

class HardDays : public OpenStore
{
protected:
    Conversations &all = Conversations::sharedInstance();
};

// While it lives, nothing is written beyond that size in any file.
class FullDisk
{
public:
    explicit FullDisk(rlim_t bytes)
    {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit limit{bytes, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, handler);
    }

private:
    const sighandler_t handler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
};

// While it lives, the folders below the root can be read only. The superuser, who may anyway, is somebody else then.
class ReadOnlyFolders
{
public:
    explicit ReadOnlyFolders(const QString &root) : root(root)
    {
        allow(QFile::ReadOwner | QFile::ReadOther | QFile::ExeOwner | QFile::ExeOther);
        EXPECT_TRUE(user != 0 || seteuid(65534) == 0);
    }
    ~ReadOnlyFolders()
    {
        EXPECT_EQ(seteuid(user), 0);
        allow(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

private:
    void allow(QFile::Permissions what) const
    {
        QFile::setPermissions(root, what);
        for (QDirIterator entry(root, QDir::AllEntries | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
             entry.hasNext();)
            QFile::setPermissions(entry.next(), what);
    }

    const QString root;
    const uid_t user = geteuid();
};

testing::AssertionResult is(const std::optional<CPError> &error, const CPErrorKind &kind)
{
    if (error && error->errorCode == kind.code && error->description == CPError(kind).description)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << (error ? error->description.toStdString() : "no error");
}

}

TEST_F(HardDays, AFullDiskTakesNoMoreAndLosesNothing)
{
    ASSERT_FALSE(signIn("alice"));
    settingsfile::updateNick("Alice");
    const QString essay = saved(home.filePath("essay.txt"), "essay");
    int stored = 0;
    {
        const FullDisk full(500'000);
        while (stored < 1000 && all.insertMessageToDB(message(QString::number(stored), "bob", "alice", stored), true))
            ++stored;
        EXPECT_TRUE(is(store.lastError(), errors::DiskFull));
        EXPECT_EQ(all.conversationForChatter("bob")->unreadMessagesCount(), stored);
    }
    {
        const FullDisk full(0);
        EXPECT_FALSE(all.insertMessageToDB(message("c", "carol", "alice", 1), true));
        EXPECT_FALSE(all.insertMessagesToDB({message("x", "bob", "alice", 1)}, "bob", true));
        EXPECT_FALSE(all.conversationForChatter("bob")->markAllMessagesAsRead(true));
        EXPECT_FALSE(all.removeAllConversationsWithDeleteMessages(true));
        EXPECT_EQ(all.conversationForChatter("bob")->unreadMessagesCount(), stored);
        EXPECT_EQ(CPChatFile(QByteArray("essay"), "essay").localPath, "");
        EXPECT_EQ(CPChatFile(essay, "essay").localPath, "");
        EXPECT_EQ(CPChatImage(plain(9, 9), "photo").localPath, "");
        EXPECT_TRUE(QDir(DirectoryUtils::chatBufferDir()).isEmpty());
        settingsfile::updateNick("Lost");
    }
    // With room again it goes on, also for whoever wrote first when there was none.
    EXPECT_TRUE(all.insertMessageToDB(message("c", "carol", "alice", 1), true));
    {
        const FullDisk full(0);
        signOut();
        EXPECT_TRUE(is(signIn("alice"), errors::DiskFull));
        EXPECT_TRUE(is(signIn("dave"), errors::DiskFull));
    }
    ASSERT_FALSE(signIn("alice"));
    EXPECT_FALSE(store.lastError());
    ASSERT_EQ(all.loadAllConversationsFromDatabase().size(), 2);
    EXPECT_EQ(all.conversationForChatter("bob")->loadAllMessages().size(), stored);
    EXPECT_EQ(settingsfile::pushNickname(), "Alice");
}

TEST_F(HardDays, AFolderThatCannotBeWrittenIsToldAndLeftAlone)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(all.insertMessageToDB(message("1", "bob", "alice", 1)));
    signOut();
    const QByteArray before = folders::readFile(file("alice.db"));
    {
        const ReadOnlyFolders readOnly(home.path());
        for (const char *account : {"alice", "dave"})
            EXPECT_TRUE(is(signIn(account), errors::DatabaseNotWritable)) << account;
    }
    EXPECT_EQ(folders::readFile(file("alice.db")), before);
    ASSERT_FALSE(signIn("alice"));
    EXPECT_TRUE(store.messages.fetchMessageForID("1"));
}

TEST_F(HardDays, ADamagedFileIsSetAside)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.conversations.insertConversation({"bob"}, "alice"));
    signOut();
    const QByteArray sound = folders::readFile(file("alice.db"));
    const qsizetype page = 4096;
    // Another file altogether, one cut short, and one that is sound except for its first table.
    for (const QByteArray &damaged : {QByteArray("no database at all ").repeated(100), sound.first(page),
                                      QByteArray(sound).replace(page, page, QByteArray(page, 'x'))}) {
        saved(file("alice.db"), damaged);
        EXPECT_TRUE(is(signIn("alice"), errors::DatabaseDamaged));

        const QStringList aside = QDir(file("")).entryList({"alice.db.damaged-*"});
        ASSERT_EQ(aside.size(), 1);
        EXPECT_EQ(folders::readFile(file(aside[0])), damaged);
        EXPECT_FALSE(signIn("alice"));
        signOut();
        ASSERT_TRUE(QFile::remove(file(aside[0])));
    }
}

TEST_F(HardDays, DamageAmongOldMessagesIsToldAndSparesTheOthers)
{
    ASSERT_FALSE(signIn("alice"));
    QList<CPMessagePtr> messages;
    for (int i = 0; i < 500; ++i)
        messages << message(QString::number(i), "bob", "alice", i, {CPTextMessageBody(QString("<%1>").arg(i))});
    ASSERT_TRUE(all.insertMessagesToDB(messages, "bob", false));
    signOut();
    QByteArray bytes = folders::readFile(file("alice.db"));
    const qsizetype page = 4096;
    saved(file("alice.db"), bytes.replace(bytes.indexOf("<200>") / page * page, page, QByteArray(page, 'x')));

    ASSERT_FALSE(signIn("alice"));
    const CPConversationPtr bob = all.conversationForChatter("bob", CPMessageType::Chat);
    EXPECT_EQ(bob->loadNumbersOfMessages(20, QString()).size(), 20);
    EXPECT_FALSE(store.lastError());
    EXPECT_LT(bob->loadAllMessages().size(), 500);
    EXPECT_TRUE(is(store.lastError(), errors::DatabasePartlyDamaged));
}

TEST_F(HardDays, TheFileOfANewerVersionIsLeftAlone)
{
    ASSERT_FALSE(signIn("alice"));
    ASSERT_TRUE(store.buddies.insertBuddy(CPBuddy{"bob"}));
    signOut();
    ASSERT_TRUE(SqliteDatabase(file("alice.db")).run("PRAGMA user_version=2"));
    const QByteArray before = folders::readFile(file("alice.db"));

    EXPECT_TRUE(is(signIn("alice"), errors::DatabaseFromNewerVersion));
    EXPECT_EQ(folders::readFile(file("alice.db")), before);
}

TEST_F(HardDays, ChattersOfAnyNameKeepTheirFilesToThemselves)
{
    const QStringList chatters{"../x", "..", "library", "a/b", "a", "o'neil\" --", QString(300, 'n')};
    const QString payload = R"({"from":"x","to":"y","bodies":[{"type":"file","url":"https://f/abc"}]})";
    const auto pathOf = [](const CPMessagePtr &it) {
        return std::get<CPFileMessageBody>(it->messageBodies()[0]).localPath;
    };
    CPChatCryptor cryptor;
    ASSERT_FALSE(signIn("alice"));
    for (const QString &chatter : chatters) {
        const CPMessagePtr message = deserializeChat({.id = chatter, .from = chatter, .payload = payload}, cryptor);
        ASSERT_TRUE(all.insertMessageToDB(message, true));
        saved(pathOf(message), chatter.toUtf8());
    }
    signOut();

    // Also after the application's folders have moved.
    const QTemporaryDir elsewhere;
    ASSERT_TRUE(QDir().rename(folders::library(), elsewhere.filePath("Library")));
    folders::setRoot(elsewhere.path());
    ASSERT_FALSE(signIn("alice"));
    ASSERT_EQ(all.loadAllConversationsFromDatabase().size(), chatters.size());
    for (const QString &chatter : chatters) {
        const QString path = pathOf(all.conversationForChatter(chatter)->latestMessage());
        EXPECT_TRUE(path.startsWith(DirectoryUtils::chatRootDir() + "/")) << qPrintable(path);
        EXPECT_EQ(folders::readFile(path), chatter.toUtf8());
        EXPECT_TRUE(all.removeConversationByChatter(chatter, true));
        EXPECT_FALSE(QFile::exists(path));
    }
}
