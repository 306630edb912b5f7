#include "messaging/backup/BackupArchive.h"
#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Background.h"
#include "platform/base/Zip.h"
#include "tests/messaging/chat/Chatting.h"

#include <QRandomGenerator>

#include <minizip/zip.h>

namespace {

using testing::ElementsAre;

class BackupTest : public AtAScriptedServer
{
protected:
    BackupTest() { EXPECT_TRUE(logIn().info); }

    // The statuses that it told, and after a failure the code.
    auto recorder(QList<qint64> &told, int cancelAt = 0)
    {
        return [&told, cancelAt, this](auto status, const CPOutcome &error) {
            told << int(status);
            if (error)
                told << error->errorCode;
            if (int(status) == cancelAt) {
                engine.backups.cancelBackupMessages();
                engine.backups.cancelRestoreBackups();
            }
        };
    }

    QList<qint64> backUp(int cancelAt = 0)
    {
        QList<qint64> told;
        engine.backups.asyncBackupMessagesWithProgress([this](float done) { progress << done; },
                                                       recorder(told, cancelAt));
        finish();
        return told;
    }

    QList<qint64> restore(int cancelAt = 0)
    {
        QList<qint64> told;
        engine.backups.asyncRestoreBackupsWithProgress({}, recorder(told, cancelAt));
        finish();
        return told;
    }

    static void finish()
    {
        workerPool()->waitForDone();
        EXPECT_THAT(QDir(folders::caches()).entryList({rain + "_*"}), testing::IsEmpty());
    }

    QString attachment(const QString &name) const { return DirectoryUtils::chatDirForChatter(ming) + "/" + name; }
    CPPushNotificationOptions record() const { return engine.pushManager.pushNotificationOptions(); }

    qsizetype deletions() const { return std::ranges::count(service.requests(), "DELETE", &service::Request::method); }

    QList<float> progress;
};

TEST_F(BackupTest, BringsBackMessagesAndFilesFromSeveralParts)
{
    const CPMessagePtr message = messageTo(ming);
    ASSERT_TRUE(chat.conversations.insertMessageToDB(message, true)); // it is in the store's log only
    QByteArray noise(10 << 20, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32 *>(noise.data()), noise.size() / 4);
    ASSERT_TRUE(folders::writeFile(attachment("照片"), noise) && folders::writeFile(attachment("note"), "old"));
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 4, 7));
    EXPECT_THAT(progress, ElementsAre(0, testing::FloatNear(.9, .01), 1));

    ASSERT_TRUE(chat.conversations.removeAllConversationsWithDeleteMessages(true, true));
    ASSERT_FALSE(store.messages.fetchMessageForID(message->messageId()) || QFile::exists(attachment("照片")));
    ASSERT_TRUE(folders::writeFile(attachment("note"), "new"));
    chat.logoffWithUnbindDeviceToken(false);
    EXPECT_THAT(restore(), ElementsAre(5, 1002));
    ASSERT_TRUE(logIn().info);
    EXPECT_THAT(restore(), ElementsAre(1, 2, 3, 6));
    EXPECT_TRUE(store.messages.fetchMessageForID(message->messageId()));
    EXPECT_TRUE(folders::readFile(attachment("照片")) == noise);
    EXPECT_EQ(folders::readFile(attachment("note")), "new");
}

TEST_F(BackupTest, BringsBackAsFailedWhatWasOnItsWayButLeavesAloneWhatStillIs)
{
    const CPMessagePtr lost = messageTo("bob"), underWay = messageTo(ming);
    for (const CPMessagePtr &message : {underWay, lost})
        chat.asyncSendMessage(message);
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 4, 7));
    ASSERT_TRUE(chat.conversations.removeConversationByChatter("bob", true, true));
    ASSERT_THAT(restore(), ElementsAre(1, 2, 3, 6));
    EXPECT_EQ(store.messages.fetchMessageForID(lost->messageId())->deliveryState(), CPMessageDeliveryState::Failed);
    EXPECT_EQ(store.messages.fetchMessageForID(underWay->messageId())->deliveryState(),
              CPMessageDeliveryState::Delivering);
}

TEST_F(BackupTest, PartsAPersonAndAGroupThatSharedAConversationInAnEarlierOne)
{
    const ConversationId chatters[] = {{"3001"}, {"3001", CPMessageType::GroupChat}};
    for (const ConversationId &chatter : chatters) {
        const CPMessagePtr message = messageTo(chatter.name);
        message->messageType = chatter.type;
        ASSERT_TRUE(chat.conversations.insertMessageToDB(message, true));
    }
    const QString path = store.dbPath();
    ASSERT_TRUE(
        SqliteDatabase(path).run("DROP TABLE Conversation")
        && SqliteDatabase(path).run("CREATE TABLE Conversation AS SELECT '3001' chatter, 1 isGroupConversation"));
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 4, 7));

    chat.logoffWithUnbindDeviceToken(false);
    ASSERT_TRUE(QFile::remove(path) && logIn().info);
    EXPECT_THAT(restore(), ElementsAre(1, 2, 3, 6));
    for (const ConversationId &chatter : chatters) {
        const auto row = store.conversations.fetchConversationForChatter(chatter, rain);
        EXPECT_TRUE(row && row->state.latestMessage);
    }
}

TEST_F(BackupTest, KeepsTheLastBackupUntilTheNextIsRecorded)
{
    EXPECT_THAT(restore(), ElementsAre(5, 1010));
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 4, 7));
    service.failOnce(restPath("chatfiles"), Failure::answer(QJsonObject()));
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 6, 1040));
    service.failOnce(restPath("users/" + rain), Failure::status(500));
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 4, 6, 1040));
    EXPECT_THAT(backUp(2), ElementsAre(1, 2, 5));
    EXPECT_THAT(backUp(3), ElementsAre(1, 2, 3, 5));
    EXPECT_THAT(restore(1), ElementsAre(1, 4));
    EXPECT_THAT(restore(), ElementsAre(1, 2, 3, 6));
    EXPECT_EQ(deletions(), 0);

    const QString first = QUrl(record().backupPaths).path();
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 4, 7));
    EXPECT_EQ(service.requests(first).last().method, "DELETE");
}

TEST_F(BackupTest, RestoresNothingDamagedOrOld)
{
    EXPECT_THAT(backUp(), ElementsAre(1, 2, 3, 4, 7));
    const QString part = QUrl(record().backupPaths).path();
    service.failOnce(part, Failure::answer(service::Response{200, "no archive"}));
    EXPECT_THAT(restore(), ElementsAre(1, 2, 5, 1040));
    ASSERT_TRUE(folders::writeFile(home.filePath("db"), QByteArray(4096, 'x')));
    ASSERT_TRUE(zip::pack(home.filePath("zip"), {{home.filePath("db"), rain + ".db"}}));
    service.failOnce(part, Failure::answer(service::Response{200, folders::readFile(home.filePath("zip"))}));
    EXPECT_THAT(restore(), ElementsAre(1, 2, 3, 5, 1040));

    CPPushNotificationOptions old = record();
    old.backupTimeInterval -= 604'801;
    EXPECT_FALSE(engine.pushManager.updatePushOptions(old).error);
    EXPECT_THAT(restore(), ElementsAre(5, 1010));
    EXPECT_EQ(deletions(), 1);
}

TEST_F(BackupTest, ShowsTheTokenToNoOtherHost)
{
    LocalService other;
    EXPECT_FALSE(
        engine.pushManager.updatePushOptions({{.backupPaths = other.address() + "/part", .backupTimeInterval = 1e10}})
            .error);
    EXPECT_THAT(restore(), ElementsAre(1, 5, 1040));
    ASSERT_EQ(other.requests().size(), 1);
    EXPECT_FALSE(other.requests()[0].headers.contains("authorization"));
}

TEST_F(BackupTest, RunsAloneAndEndsWithTheAccount)
{
    service.fail(restPath("chatfiles"), Failure::silence());
    QList<qint64> told;
    engine.backups.asyncBackupMessagesWithProgress({}, recorder(told));
    std::atomic<qint64> refusal = 0;
    engine.backups.asyncRestoreBackupsWithProgress({}, [&](auto, const CPOutcome &error) { refusal = codeOf(error); });
    EXPECT_TRUE(waitFor([&] { return refusal == 1009 && !service.requests(restPath("chatfiles")).isEmpty(); }));
    chat.logoffWithUnbindDeviceToken(false);
    finish();
    EXPECT_THAT(told, ElementsAre(1, 2, 3, 5));
}

TEST(BackupArchive, IsCutOnlyWhenLargerThanAPart)
{
    const QTemporaryDir folder;
    QFile file(folder.filePath("a_1.zip"));
    BackupArchive archive("a", "backup", {});
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.resize(9'437'184));
    EXPECT_THAT(archive.split(file.fileName()), ElementsAre(file.fileName()));
    ASSERT_TRUE(file.resize(9'437'185));
    EXPECT_THAT(archive.split(file.fileName()), ElementsAre(folder.filePath("a_1_000"), folder.filePath("a_1_001")));
    EXPECT_EQ(QFileInfo(folder.filePath("a_1_001")).size(), 1);
}

TEST(Zip, UnpacksNothingOutsideItsFolderNoLinkAndNoBomb)
{
    const QTemporaryDir folder;
    const QString archive = folder.filePath("zip"), file = folder.filePath("file"), target = folder.filePath("in/side");
    ASSERT_TRUE(folders::writeFile(file, QByteArray(1 << 20, 0)));
    for (const QString &name : {QString("../escaped"), QString("a/../../escaped"), folder.filePath("in/escaped")}) {
        ASSERT_TRUE(zip::pack(archive, {{file, name}}));
        EXPECT_FALSE(zip::unpack(archive, target, 2 << 20) || QFile::exists(folder.filePath("in/escaped")));
    }
    ASSERT_TRUE(zip::pack(archive, {{file, "a/b"}}));
    EXPECT_FALSE(zip::unpack(archive, target, 1 << 19));
    EXPECT_TRUE(zip::unpack(archive, target, 2 << 20));

    const zipFile withLink = zipOpen(qPrintable(archive), APPEND_STATUS_CREATE);
    zip_fileinfo link{};
    link.external_fa = 0120777ul << 16;
    zipOpenNewFileInZip(withLink, "link", &link, nullptr, 0, nullptr, 0, nullptr, 0, 0);
    zipClose(withLink, nullptr);
    EXPECT_FALSE(zip::unpack(archive, target, 2 << 20));
}

}
