#include "messaging/message/Payload.h"

#include "messaging/core/CPConfigManager.h"
#include "messaging/util/DirectoryUtils.h"

#include <gtest/gtest.h>

class Payload : public testing::Test
{
protected:
    Payload() { CPConfigManager::shareManager().loginInfo = {"alice", {}, {}}; }

    static QString received(const QString &body, CPMessageType type = CPMessageType::Chat)
    {
        return QString(R"({"from":"Bob","to":"%1","bodies":[%2]})")
            .arg(type == CPMessageType::Chat ? "alice" : "group7", body);
    }

    template <typename Body>
    static Body body(const QString &json, CPMessageType type = CPMessageType::Chat)
    {
        return std::get<Body>(messageFromPayload(received(json, type), type)->messageBodies().value(0));
    }

    CPChatCryptor cryptor;
};

TEST_F(Payload, HoldsWhatThePeerReads)
{
    CPChatImage sent;
    sent.remotePath = "https://f/abc";
    sent.displayName = "a";
    sent.secretKey = "s";
    sent.fileLength = 7;
    sent.size = {4, 3};
    CPImageMessageBody image;
    static_cast<CPChatImage &>(image) = sent;
    image.thumbnailImage = sent;
    CPVideoMessageBody video;
    static_cast<CPChatFile &>(video) = sent;
    video.duration = 9;
    CPVoiceMessageBody voice;
    voice.duration = 9;
    CPCommandMessageBody command;
    command.params = {1, "b"};

    struct Case { CPMessageBody body; const char *json; };
    for (const auto &[body, json] : {
             Case{CPTextMessageBody("hi"), R"({"msg":"hi","type":"txt"})"},
             Case{image, R"({"file_length":7,"filename":"a","secret":"s","size":{"height":3,"width":4},)"
                         R"("thumb":"https://f/abc","thumb_secret":"s","type":"img","url":"https://f/abc"})"},
             Case{video, R"({"file_length":7,"filename":"a","length":9,"secret":"s","size":{"height":0,"width":0},)"
                         R"("type":"video","url":"https://f/abc"})"},
             Case{CPLocationMessageBody{31.5, 121, "x"}, R"({"addr":"x","lat":31.5,"lng":121,"type":"loc"})"},
             Case{voice, R"({"file_length":0,"length":9,"type":"audio"})"},
             Case{CPFileMessageBody(sent), R"({"file_length":7,"filename":"a","secret":"s","type":"file",)"
                                           R"("url":"https://f/abc"})"},
             Case{command, R"({"action":"chirpa cmd chat","param":[1,"b"],"type":"cmd"})"}})
        EXPECT_EQ(payloadOf(CPMessage("bob", {body}), "alice", cryptor).toStdString(),
                  "{\"bodies\":[" + std::string(json) + "],\"from\":\"alice\",\"to\":\"bob\"}");
}

TEST_F(Payload, TravelsEncipheredWhenRequired)
{
    CPMessage message("bob", {CPTextMessageBody("你好")});
    message.ext = QJsonObject{{"isPlayed", false}};
    message.requireEncryption = true;
    const QString payload = payloadOf(message, "alice", cryptor);
    EXPECT_FALSE(payload.contains("alice"));

    const CPMessagePtr found = messageFromPayload(cryptor.decryptString(payload, message), CPMessageType::Chat);
    EXPECT_EQ(std::get<CPTextMessageBody>(found->messageBodies()[0]).text, "你好");
    EXPECT_EQ(found->ext(), message.ext());
}

TEST_F(Payload, PlacesTheFilesOfAReceivedPicture)
{
    const auto image = body<CPImageMessageBody>(
        R"({"type":"img","url":"https://f/abc","filename":"a.jpg","secret":"s","size":{"width":1200,"height":900}})");
    const QString folder = DirectoryUtils::chatDirForChatter("bob");
    EXPECT_EQ(image.localPath, folder + "/abc");
    EXPECT_EQ(image.downloadStatus, CPAttachmentDownloadStatus::Pending);
    EXPECT_EQ(image.thumbnailImage.localPath, folder + "/thumb_abc");
    EXPECT_EQ(image.thumbnailImage.remotePath, "https://f/abc");
    EXPECT_EQ(image.thumbnailImage.secretKey, "s");
    EXPECT_EQ(image.thumbnailImage.size, QSizeF(120, 90));

    const auto video = body<CPVideoMessageBody>(R"({"type":"video","url":"https://f/abc","length":7})",
                                                CPMessageType::GroupChat);
    EXPECT_EQ(video.localPath, DirectoryUtils::chatDirForChatter("group7") + "/abc.mp4");
    EXPECT_EQ(video.thumbnailImage.localPath, DirectoryUtils::chatDirForChatter("group7") + "/abc");
    EXPECT_EQ(video.duration, 7);
}

TEST_F(Payload, NeverPlacesAFileOutsideTheChattersFolder)
{
    const QString folder = DirectoryUtils::chatDirForChatter("bob") + "/";
    for (const char *url : {"https://f/..", "https://f/a/.", "../..", "/"}) {
        const QString path = body<CPFileMessageBody>(QString(R"({"type":"file","url":"%1"})").arg(url)).localPath;
        EXPECT_TRUE(path.isEmpty() || (path.startsWith(folder) && !path.endsWith('.'))) << url << path.toStdString();
    }
    EXPECT_EQ(body<CPVoiceMessageBody>(R"({"type":"audio"})").localPath, "");
}

TEST_F(Payload, OfAGroupTellsWhoWroteIt)
{
    const auto message = messageFromPayload(received(R"({"type":"txt","msg":"hi"},{"type":"new"},{"msg":"x"},7)",
                                                     CPMessageType::ChatRoom), CPMessageType::ChatRoom);
    EXPECT_EQ(message->from(), "group7");
    EXPECT_EQ(message->to(), "alice");
    EXPECT_EQ(message->conversationChatter(), "group7");
    EXPECT_EQ(message->groupSenderName(), "Bob");
    EXPECT_EQ(message->messageBodies().size(), 1);
}

TEST_F(Payload, WithoutPartiesIsNoMessage)
{
    for (const char *json : {"", "[]", "no json", R"({"bodies":[]})", R"({"from":null,"to":"alice","bodies":[]})"})
        EXPECT_EQ(messageFromPayload(json, CPMessageType::Chat), nullptr) << json;
    EXPECT_EQ(messageFromPayload(QString("[").repeated(1'000'000), CPMessageType::Chat), nullptr);
}
