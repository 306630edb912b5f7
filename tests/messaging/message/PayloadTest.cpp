#include "messaging/message/Payload.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"

#include <gtest/gtest.h>

#include <QFileInfo>
#include <QRegularExpression>

class Payload : public testing::Test
{
protected:
    Payload() { CPConfigManager::shareManager().loginInfo = {"alice", {}, {}}; }

    // From Bob, or from the group that he wrote to.
    CPMessagePtr received(const QString &bodies, CPMessageType type = CPMessageType::Chat)
    {
        const bool isGroup = type != CPMessageType::Chat;
        const QString json =
            QString(R"({"from":"Bob","to":"%1","bodies":[%2]})").arg(isGroup ? "group7" : "alice", bodies);
        return deserializeChat({.from = isGroup ? "group7" : "Bob", .type = type, .payload = json}, cryptor);
    }

    template <typename Body>
    Body body(const QString &json, CPMessageType type = CPMessageType::Chat)
    {
        return std::get<Body>(received(json, type)->messageBodies().value(0));
    }

    // Without what makes it unlike every other.
    static QString place(const CPChatFile &file)
    {
        return QString(file.localPath).remove(QRegularExpression("[0-9A-F]{32}_"));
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

    struct Case {
        CPMessageBody body;
        const char *json;
    };
    for (const auto &[body, json] :
         {Case{CPTextMessageBody("hi"), R"({"msg":"hi","type":"txt"})"},
          Case{image,
               R"({"file_length":7,"filename":"a","secret":"s","size":{"height":3,"width":4},)"
               R"("thumb":"https://f/abc","thumb_secret":"s","type":"img","url":"https://f/abc"})"},
          Case{video,
               R"({"file_length":7,"filename":"a","length":9,"secret":"s","size":{"height":0,"width":0},)"
               R"("type":"video","url":"https://f/abc"})"},
          Case{CPLocationMessageBody{31.5, 121, "x"}, R"({"addr":"x","lat":31.5,"lng":121,"type":"loc"})"},
          Case{voice, R"({"file_length":0,"length":9,"type":"audio"})"},
          Case{CPFileMessageBody(sent),
               R"({"file_length":7,"filename":"a","secret":"s","type":"file",)"
               R"("url":"https://f/abc"})"},
          Case{command, R"({"action":"chirpa cmd chat","param":[1,"b"],"type":"cmd"})"}})
        EXPECT_EQ(messageToRawString(CPMessage("bob", {body}), "alice").toStdString(),
                  "{\"bodies\":[" + std::string(json) + "],\"from\":\"alice\",\"to\":\"bob\"}");
}

TEST_F(Payload, TravelsEncipheredWhenRequired)
{
    CPMessage message("bob", {CPTextMessageBody("你好")});
    message.ext = QJsonObject{{"isPlayed", false}};
    message.requireEncryption = true;
    WireMessage wire = serializeChat(message, "alice", cryptor).value();
    EXPECT_FALSE(wire.payload.contains("alice"));

    const CPMessagePtr found = deserializeChat(wire, cryptor);
    ASSERT_TRUE(found);
    EXPECT_TRUE(found->isEncryptedOnServer());
    EXPECT_EQ(std::get<CPTextMessageBody>(found->messageBodies()[0]).text, "你好");
    EXPECT_EQ(found->ext(), message.ext());

    wire.payload.chop(8);
    EXPECT_FALSE(deserializeChat(wire, cryptor));
}

TEST_F(Payload, CannotPassForSomebodyElses)
{
    struct Case {
        const char *sender, *json, *from, *to, *chatter;
    };
    for (const auto &[sender, json, from, to, chatter] :
         {Case{"eve", R"({"from":"teacher","to":"alice"})", "eve", "alice", "eve"},
          Case{"eve", R"({"from":"alice","to":"teacher"})", "eve", "alice", "eve"},
          Case{"Alice", R"({"from":"alice","to":" Bob "})", "alice", "bob", "bob"}}) {
        const CPMessagePtr message = deserializeChat({.from = sender, .payload = json}, cryptor);
        EXPECT_EQ((QStringList{message->from(), message->to(), message->conversationChatter()}),
                  (QStringList{from, to, chatter}));
        EXPECT_EQ(message->isRead(), message->from() == "alice") << "one's own from another device";
    }
}

TEST_F(Payload, GivesBodiesThatCameAnotherWayAPlace)
{
    const QJsonObject picture{{"url", "https://f/abc"}, {"width", 640}, {"height", "480"}};
    EXPECT_EQ(imageMessageBodyFromBodyDict(picture, "bob").value().size, QSizeF(640, 480));
    EXPECT_EQ(place(voiceMessageBodyFromBodyDict(picture, "Bob").value()),
              DirectoryUtils::chatDirForChatter("bob") + "/abc");
    EXPECT_FALSE(fileMessageBodyFromBodyDict(picture, ""));
    EXPECT_FALSE(fileMessageBodyFromBodyDict({{"type", "file"}}, "bob"));
    EXPECT_FALSE(videoMessageBodyFromBodyDict({{"type", "img"}, {"url", "https://f/abc"}}, "bob"));
}

TEST_F(Payload, PlacesTheFilesOfAReceivedPicture)
{
    const auto image = body<CPImageMessageBody>(
        R"({"type":"img","url":"https://f/abc","filename":"a.jpg","secret":"s","size":{"width":1200,"height":900}})");
    const QString folder = DirectoryUtils::chatDirForChatter("bob");
    EXPECT_EQ(place(image), folder + "/abc");
    EXPECT_EQ(image.attachmentDownloadStatus, CPAttachmentDownloadStatus::Pending);
    EXPECT_EQ(place(image.thumbnailImage), folder + "/thumb_abc");
    EXPECT_EQ(image.thumbnailImage.remotePath, "https://f/abc");
    EXPECT_EQ(image.thumbnailImage.secretKey, "s");
    EXPECT_EQ(image.thumbnailImage.size, QSizeF(120, 90));

    const auto video =
        body<CPVideoMessageBody>(R"({"type":"video","url":"https://f/abc","length":7})", CPMessageType::GroupChat);
    const QString folderOfGroup = DirectoryUtils::chatDirForChatter({"group7", CPMessageType::GroupChat});
    EXPECT_EQ(place(video), folderOfGroup + "/abc.mp4");
    EXPECT_EQ(place(video.thumbnailImage), folderOfGroup + "/abc");
    EXPECT_EQ(video.duration, 7);
}

TEST_F(Payload, NeverPlacesAFileOutsideTheChattersFolder)
{
    const QString folder = DirectoryUtils::chatDirForChatter("bob") + "/";
    for (const char *url : {"https://f/..", "https://f/a/.", "../..", "/"}) {
        const QString path = body<CPFileMessageBody>(QString(R"({"type":"file","url":"%1"})").arg(url)).localPath;
        EXPECT_TRUE(path.isEmpty()
                    || (path.startsWith(folder) && !path.mid(folder.size()).contains('/') && !QFileInfo(path).isDir()))
            << url << path.toStdString();
    }
    EXPECT_EQ(body<CPVoiceMessageBody>(R"({"type":"audio"})").localPath, "");
}

TEST_F(Payload, OfAGroupTellsWhoWroteIt)
{
    const auto message = received(R"({"type":"txt","msg":"hi"},{"type":"new"},{"msg":"x"},7)", CPMessageType::ChatRoom);
    EXPECT_EQ(message->from(), "group7");
    EXPECT_EQ(message->to(), "alice");
    EXPECT_EQ(message->conversationChatter(), "group7");
    EXPECT_EQ(message->groupSenderName(), "Bob");
    EXPECT_EQ(message->messageBodies().size(), 1);
}

TEST_F(Payload, MayHoldANumberForATextOfDigits)
{
    const char *const json = R"({"from":1e4,"to":1451450000000123,"bodies":[{"type":"txt","msg":2016.0}]})";
    const CPMessagePtr message =
        deserializeChat({.from = "3001", .type = CPMessageType::GroupChat, .payload = json}, cryptor);
    ASSERT_TRUE(message);
    EXPECT_EQ(message->groupSenderName(), "10000");
    EXPECT_EQ(std::get<CPTextMessageBody>(message->messageBodies().value(0)).text, "2016");
}

TEST_F(Payload, WithoutPartiesIsNoMessage)
{
    for (const char *json : {"", "[]", "no json", R"({"bodies":[]})", R"({"from":null,"to":"alice","bodies":[]})"})
        EXPECT_EQ(deserializeChat({.from = "bob", .payload = json}, cryptor), nullptr) << json;
    EXPECT_EQ(deserializeChat({.from = "bob", .payload = QString(1'000'000, '[')}, cryptor), nullptr);
}

TEST_F(Payload, NamesNeitherAnotherMessagesFileNorAnEndlessThumbnail)
{
    const QString picture = R"({"type":"img","url":"https://f/abc","size":{"width":0,"height":1e9}})";
    const auto first = body<CPImageMessageBody>(picture), second = body<CPImageMessageBody>(picture);
    EXPECT_NE(first.localPath, second.localPath);
    EXPECT_NE(first.thumbnailImage.localPath, second.thumbnailImage.localPath);
    EXPECT_EQ(first.thumbnailImage.size, QSizeF(0, 0));
}
