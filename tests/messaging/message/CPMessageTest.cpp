#include "messaging/message/CPMessage.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/Picture.h"
#include "messaging/message/Video.h"
#include "tests/messaging/Samples.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QFile>
#include <QFileInfo>
#include <QSet>
#include <QTemporaryDir>

#include <thread>

TEST(CPMessage, OfTheSignedInAccountIsNew)
{
    CPConfigManager::shareManager().loginInfo = {"alice", {}, {}};
    const CPMessage message("Bob", {CPTextMessageBody("a\u0007\tb")});
    EXPECT_EQ(message.from(), "alice");
    EXPECT_EQ(message.to(), "bob");
    EXPECT_EQ(message.conversationChatter(), "bob");
    EXPECT_EQ(message.messageId(), QString::number(message.timestamp(), 16));
    EXPECT_EQ(std::get<CPTextMessageBody>(message.messageBodies()[0]).text, "a\tb");
}

TEST(CPMessage, GainsAndLosesBodies)
{
    const CPMessageBody text = CPTextMessageBody("hi"), place = CPLocationMessageBody{1, 2, "here"};
    CPMessage message("bob", {text, place});
    EXPECT_EQ(message.addMessageBody(text).size(), 3);
    EXPECT_EQ(message.removeMessageBody(CPTextMessageBody("ho")).size(), 3);
    EXPECT_EQ(message.removeMessageBody(text), CPMessageBodies{place});
}

TEST(CPMessage, HasAnIdOfItsOwnOnEveryThread)
{
    QList<QString> ids[4];
    std::vector<std::thread> threads;
    for (auto &some : ids)
        threads.emplace_back([&some] {
            for (int i = 0; i < 1000; ++i)
                some.append(CPMessage("bob", {}).messageId());
        });
    for (auto &thread : threads)
        thread.join();
    QSet<QString> all;
    for (const auto &some : ids)
        all.unite(QSet<QString>(some.begin(), some.end()));
    EXPECT_EQ(all.size(), 4000);
}

TEST(CPMessage, FailsTheDownloadsThatWereRunning)
{
    CPImageMessageBody image;
    image.attachmentDownloadStatus = CPAttachmentDownloadStatus::Pending;
    CPMessage message("bob", {CPTextMessageBody("hi"), image});
    const auto running = CPAttachmentDownloadStatus::Downloading, failed = CPAttachmentDownloadStatus::Failed;
    EXPECT_TRUE(message.changeBodiesDownloadStatusFrom(running, failed));
    EXPECT_FALSE(message.changeBodiesDownloadStatusFrom(running, failed));
    const auto found = std::get<CPImageMessageBody>(message.messageBodies()[1]);
    EXPECT_EQ(found.attachmentDownloadStatus, CPAttachmentDownloadStatus::Pending);
    EXPECT_EQ(found.thumbnailImage.attachmentDownloadStatus, failed);
}

TEST(CPImageMessageBody, ShrinksItsThumbnailToTheBound)
{
    struct Case {
        QSize picture, thumbnail;
    };
    for (const auto &[size, thumbnail] :
         {Case{{100, 100}, {100, 100}}, {{320, 270}, {160, 135}}, {{160, 540}, {80, 270}}, {{1200, 900}, {160, 120}}}) {
        const CPImageMessageBody body(CPChatImage(plain(size.width(), size.height()), "a"));
        EXPECT_EQ(body.size, QSizeF(size));
        EXPECT_EQ(body.thumbnailImage.size, QSizeF(thumbnail));
        EXPECT_TRUE(body.localPath.endsWith(".jpg") && QFile::exists(body.thumbnailImage.localPath));
        EXPECT_NE(body.localPath, body.thumbnailImage.localPath);
    }
}

TEST(CPImageMessageBody, IsMadeSmallForUploadOnlyOnce)
{
    CPChatImage image(plain(1000, 500), "a");
    image.compressionQuality = 0.6;
    image.saveOptimizedImageToDisk();
    image.saveOptimizedImageToDisk();
    EXPECT_EQ(image.size, QSizeF(600, 300));
    EXPECT_EQ(image.fileLength, QFileInfo(image.localPath).size());
}

TEST(CPVideoMessageBody, TellsSizeAndLengthOfTheVideo)
{
    const QTemporaryDir folder;
    const CPVideoMessageBody body(saved(folder.filePath("a:b.y4m"), grayVideo(1280, 720, 3)), "video.mp4");
    EXPECT_EQ(body.duration, 3);
    EXPECT_EQ(body.size, QSizeF(120, 68));
    EXPECT_EQ(picture::sizeOf(body.thumbnailImage.localPath), QSizeF(120, 68));

    const QString camcorder = saved(folder.filePath("b.y4m"), grayVideo(720, 576, 1, "64:45"));
    EXPECT_EQ(CPVideoMessageBody(camcorder, "video.mp4").size, QSizeF(120, 68)) << "its pixels are not square";

    const CPVideoMessageBody broken(saved(folder.filePath("broken.mp4"), "no video"), "video.mp4");
    EXPECT_TRUE(QFile::exists(broken.localPath));
    EXPECT_EQ(broken.thumbnailImage.localPath, "");
}

TEST(CPChatFile, CopiesWhatIsGivenAndMovesWhatIsItsOwn)
{
    const QTemporaryDir folder;
    const QString source = saved(folder.filePath("a.png"), "picture");
    const CPChatFile copy(source, "shown");
    EXPECT_TRUE(QFile::exists(source));
    EXPECT_EQ(QFileInfo(copy.localPath).path(), DirectoryUtils::chatBufferDir());
    EXPECT_TRUE(copy.localPath.endsWith(".png"));
    EXPECT_EQ(copy.fileLength, 7);

    const CPChatFile moved(copy.localPath, "again");
    EXPECT_FALSE(QFile::exists(copy.localPath));
    EXPECT_TRUE(QFile::exists(moved.localPath));

    const CPChatFile missing(folder.filePath("missing"), "shown");
    EXPECT_EQ(missing.localPath, "");
    EXPECT_EQ(missing.displayName, "shown");
}

static_assert(!std::is_convertible_v<CPChatImage, CPMessageBody>, "a picture is no file message");

TEST(CPChatImage, TakesTheDataOfAVeryLargePhoto)
{
    QImage photo(8000, 6000, QImage::Format_Grayscale8);
    photo.fill(Qt::gray);
    QBuffer jpeg;
    ASSERT_TRUE(photo.save(&jpeg, "JPG"));
    EXPECT_NEAR(CPChatImage(jpeg.data(), "photo").size.width(), 4434, 1);
}

TEST(CPVideoMessageBody, ReadsVideosWhoseRowsEndWithinABlock)
{
    const QTemporaryDir folder;
    for (const QSize size : {QSize(1080, 1920), QSize(360, 640), QSize(568, 320), QSize(24, 32)}) {
        const QString path = saved(folder.filePath("a.y4m"), grayVideo(size.width(), size.height(), 1));
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(readVideo(path).firstFrame.size(), size);
    }
}

TEST(CPChatImage, TakesNoDrawingThatCouldNameOtherFiles)
{
    const QByteArray drawing = R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>)";
    const QTemporaryDir folder;
    EXPECT_EQ(CPChatImage(drawing, "a").localPath, "");
    EXPECT_TRUE(picture::read(saved(folder.filePath("a.svg"), drawing), {9, 9}).isNull());
}
