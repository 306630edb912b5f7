#include "messaging/message/StoredBodies.h"

#include "platform/base/Folders.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

namespace {

// The body as it comes back from the store, where it has to lie as the text.
template <typename Body>
Body stored(const Body &body, QString text = {})
{
    text.replace("LIBRARY", folders::library());
    const QString written = storedBodies({body});
    if (!text.isEmpty()) {
        EXPECT_EQ(written.toStdString(), text.toStdString());
    }
    return std::get<Body>(bodiesFromStored(written).value(0));
}

CPChatImage picture(const QString &name)
{
    CPChatImage image;
    image.displayName = name;
    image.remotePath = "https://files.example.com/org/app/chatfiles/" + name;
    image.localPath = folders::library() + "/appdata/me/chat/bob/messages/" + name;
    image.secretKey = "secret of " + name;
    image.fileLength = 5'000'000'000;
    image.size = {1200, 900.5};
    image.attachmentDownloadStatus = CPAttachmentDownloadStatus::Pending;
    return image;
}

void expectEqual(const CPChatFile &found, const CPChatFile &expected)
{
    EXPECT_EQ(found.displayName, expected.displayName);
    EXPECT_EQ(found.remotePath, expected.remotePath);
    EXPECT_EQ(found.localPath, expected.localPath);
    EXPECT_EQ(found.secretKey, expected.secretKey);
    EXPECT_EQ(found.fileLength, expected.fileLength);
    EXPECT_EQ(found.attachmentDownloadStatus, expected.attachmentDownloadStatus);
}

}

TEST(StoredBodies, PutTheKindBeforeWhatIsSearchedFor)
{
    EXPECT_EQ(storedBodies({CPTextMessageBody("hi/你好\"")}), R"([{"messageBodyType":1,"text":"hi/你好\""}])");
    EXPECT_EQ(storedBodies({CPLocationMessageBody{31.25, 121, "a"}}),
              R"([{"messageBodyType":4,"address":"a","latitude":31.25,"longitude":121}])");
    EXPECT_EQ(storedBodies({}), "");
}

TEST(StoredBodies, KeepEveryFieldOfAPictureAndItsThumbnail)
{
    CPImageMessageBody body;
    static_cast<CPChatImage &>(body) = picture("abc");
    body.thumbnailImage = picture("def");

    const auto found =
        stored(body,
               R"([{"messageBodyType":2,"attachmentDownloadStatus":3,"filename":"abc","length":5000000000,)"
               R"("localPath":"LIBRARY/appdata/me/chat/bob/messages/abc","secret":"secret of abc",)"
               R"("size":{"height":900.5,"width":1200},"thumbFileLength":5000000000,"thumbFilename":"def",)"
               R"("thumbLocalPath":"LIBRARY/appdata/me/chat/bob/messages/def","thumbSecret":"secret of def",)"
               R"("thumbSize":{"thumbHeight":900.5,"thumbWidth":1200},)"
               R"("thumbUrl":"https://files.example.com/org/app/chatfiles/def","thumbnailDownloadStatus":3,)"
               R"("url":"https://files.example.com/org/app/chatfiles/abc"}])");
    expectEqual(found, body);
    EXPECT_EQ(found.size, body.size);
    EXPECT_EQ(found.uuid(), "abc");
    expectEqual(found.thumbnailImage, body.thumbnailImage);
    EXPECT_EQ(found.thumbnailImage.size, body.thumbnailImage.size);
}

TEST(StoredBodies, KeepVideoAndVoice)
{
    CPVideoMessageBody video;
    static_cast<CPChatFile &>(video) = picture("abc.mp4");
    video.duration = 7;
    video.size = {120, 68};
    video.thumbnailImage.remotePath = "https://files.example.com/x";
    video.thumbnailImage.localPath = folders::library() + "/x";
    video.thumbnailImage.secretKey = "t";
    const auto found = stored(
        video,
        R"([{"messageBodyType":3,"attachmentDownloadStatus":3,"duration":7,"filename":"abc.mp4","length":5000000000,)"
        R"("localPath":"LIBRARY/appdata/me/chat/bob/messages/abc.mp4","secret":"secret of abc.mp4",)"
        R"("size":{"height":68,"width":120},"thumbLocalPath":"LIBRARY/x","thumbSecret":"t",)"
        R"("thumbUrl":"https://files.example.com/x","thumbnailDownloadStatus":0,)"
        R"("url":"https://files.example.com/org/app/chatfiles/abc.mp4"}])");
    expectEqual(found, video);
    EXPECT_EQ(found.duration, 7);
    EXPECT_EQ(found.size, video.size);
    EXPECT_EQ(found.thumbnailImage.uuid(), "x");

    CPVoiceMessageBody voice;
    voice.duration = 61;
    static_cast<CPChatFile &>(voice) = picture("v");
    EXPECT_EQ(
        stored(voice,
               R"([{"messageBodyType":5,"attachmentDownloadStatus":3,"duration":61,"filename":"v","length":5000000000,)"
               R"("localPath":"LIBRARY/appdata/me/chat/bob/messages/v","secret":"secret of v",)"
               R"("url":"https://files.example.com/org/app/chatfiles/v"}])"),
        voice);
}

TEST(StoredBodies, SkipUnknownKindsAndOddValues)
{
    const auto bodies = bodiesFromStored(
        R"([{"messageBodyType":9},{"text":"no kind"},5,{"messageBodyType":3,"size":7,"url":null,"duration":"x"},)"
        R"({"messageBodyType":7}])");
    ASSERT_EQ(bodies.size(), 2);
    EXPECT_EQ(std::get<CPVideoMessageBody>(bodies[0]).duration, 0);
    EXPECT_EQ(std::get<CPCommandMessageBody>(bodies[1]).action, "chirpa cmd chat");
    EXPECT_TRUE(bodiesFromStored("no array").isEmpty());
}

TEST(StoredBodies, FindFilesOfAnEarlierInstallation)
{
    const QString library = folders::library();
    struct Case {
        QString recorded, now;
    };
    for (const auto &[recorded, now] :
         {Case{"/old/home/Library/appdata/chatbuffer/x", library + "/appdata/chatbuffer/x"},
          Case{"/old/Library/appdata/me/chat/library/messages/x", library + "/appdata/me/chat/library/messages/x"},
          Case{library + "/appdata/me/chat/Library/messages/x", library + "/appdata/me/chat/Library/messages/x"},
          Case{"/tmp/x", library + "/tmp/x"}, Case{"/old/Library/appdata/../../../x", library + "/x"},
          Case{"../../x", ""}, Case{"", ""}}) {
        CPFileMessageBody file;
        file.localPath = recorded;
        EXPECT_EQ(stored(file).localPath.toStdString(), now.toStdString()) << recorded.toStdString();
    }
}
