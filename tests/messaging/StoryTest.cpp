// The engine as a program without a window uses it. Each run of that program is a process of its own, so that nothing
// but files gets from one to the next.

#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/message/Payload.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/LocalService.h"
#include "tests/messaging/OtherProgram.h"
#include "tests/messaging/Samples.h"
#include "tests/support/waitFor.h"

#include <gtest/gtest.h>

#include <QDirIterator>
#include <QJsonDocument>
#include <QTemporaryDir>

namespace {

const QString rain = "stu10001", ming = "stu10002";
constexpr int notices = 45;

const ConversationId class7("class7", CPMessageType::GroupChat);

CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

void start()
{
    folders::setRoot(qEnvironmentVariable("TOVANI_HOME"));
    NetworkState::instance().setKind(NetworkState::Kind::Wired);
    EXPECT_FALSE(Chirpa::sharedInstance().registerSDKWithAppKey(configuration::text("messagingAppKey"), {},
                                                                {{"CHIRPA_CONFIG_ENABLECONSOLELOGGER", false}}));
}

void firstRun()
{
    QObject program;
    std::optional<CPOutcome> login;
    chat().asyncLoginWithUsername(" STU10001", "im-10001", &program, [&](const auto &result) { login = result.error; });
    ASSERT_TRUE(waitFor([&] { return login.has_value(); }));
    ASSERT_FALSE(*login) << qPrintable((*login)->description);

    for (const CPMessageBody &body : sevenKinds()) {
        const auto message = std::make_shared<CPMessage>(ming, CPMessageBodies{body});
        message->isRead = true;
        message->requireEncryption = messageBodyType(body) == CPMessageBodyType::Text;
        EXPECT_TRUE(chat().conversations.insertMessageToDB(message, true));
    }
    for (int i = 0; i < notices; ++i) {
        const QString payload =
            QString(R"({"from":"wang","to":"class7","bodies":[{"type":"txt","msg":"notice %1"}]})").arg(i);
        const WireMessage wire{.id = QString::number(i),
                               .from = class7.name,
                               .type = CPMessageType::GroupChat,
                               .timestamp = 1000 + i / 3,
                               .payload = payload};
        EXPECT_TRUE(chat().conversations.insertMessageToDB(deserializeChat(wire, *chat().chatCryptor()), true));
    }
    EXPECT_TRUE(chat().conversations.conversationForChatter(class7)->markMessageWithId("0", true));
}

void pageThrough(CPConversation &group)
{
    QStringList ids, expected;
    for (auto page = group.loadNumbersOfMessages(20, QString()); !page.isEmpty();
         page = group.loadNumbersOfMessages(20, ids.first()))
        for (; !page.isEmpty(); page.removeLast())
            ids.prepend(page.last()->messageId());
    for (int i = 0; i < notices; ++i)
        expected << QString::number(i);
    EXPECT_EQ(ids, expected);
}

// As the link will take them: once their files have a place on the file server.
QList<WireMessage> send(const QList<CPMessagePtr> &messages)
{
    QList<WireMessage> sent;
    for (const CPMessagePtr &message : messages) {
        message->messageBodies.change([&](CPMessageBodies &bodies) {
            for (CPChatFile *file : filesOf(bodies[0])) {
                EXPECT_GT(folders::readFile(file->localPath).size(), 0) << qPrintable(message->messageId());
                file->remotePath = "https://files.example.com/" + QFileInfo(file->localPath).baseName();
            }
        });
        sent << serializeChat(*message, rain, *chat().chatCryptor()).value();
    }
    return sent;
}

void receive(const QList<WireMessage> &sent)
{
    for (const WireMessage &wire : sent)
        EXPECT_TRUE(chat().conversations.insertMessageToDB(deserializeChat(wire, *chat().chatCryptor()), true));
    CPMessageBodies bodies;
    for (const CPMessagePtr &message : chat().conversations.conversationForChatter(rain)->loadAllMessages())
        bodies << message->messageBodies();
    ASSERT_EQ(bodies.size(), 7);
    EXPECT_EQ(std::get<0>(bodies[0]).text, "明天带 Homework");
    EXPECT_EQ(std::get<1>(bodies[1]).size, QSizeF(640, 540));
    EXPECT_EQ(std::get<2>(bodies[2]).duration, 2);
    EXPECT_EQ(std::get<3>(bodies[3]).longitude, 121.5);
    EXPECT_EQ(std::get<4>(bodies[4]).duration, 4);
    EXPECT_TRUE(std::get<5>(bodies[5]).localPath.contains("/appdata/stu10002/chat/stu10001/messages/"));
    EXPECT_EQ(std::get<6>(bodies[6]).action, "typing");
}

void secondRun()
{
    Conversations &all = chat().conversations;
    const CPLoginInfo last = settingsfile::loadSDKLoginInfo();
    ASSERT_TRUE(chat().loginWithUsername(last.username, last.password).info);
    EXPECT_FALSE(XDHttpManager::httpWithApiAfterAppkey({.path = "users/" + rain}).error);
    EXPECT_NE(settingsfile::loadSDKLoginInfo().token, last.token);

    ASSERT_EQ(all.conversations().size(), 2);
    const CPConversationPtr group = all.conversationForChatter(class7);
    EXPECT_TRUE(group->isGroup());
    EXPECT_EQ(group->latestMessage()->groupSenderName(), "wang");
    EXPECT_EQ(group->unreadMessagesCount(), notices - 1);
    EXPECT_EQ(all.loadTotalUnreadMessagesCountFromDatabase(), notices - 1);
    pageThrough(*group);
    EXPECT_EQ(all.searchMessagesWithCriteria("HOMEWORK").size(), 2);
    EXPECT_EQ(all.searchMessagesWithCriteria("notice 4", class7).size(), 6);
    EXPECT_TRUE(all.removeConversationByChatter(class7, true, true));
    const QList<WireMessage> sent = send(all.conversationForChatter(ming)->loadAllMessages());
    EXPECT_TRUE(sent.value(0).isEncrypted);

    ASSERT_FALSE(chat().logoffWithError());
    EXPECT_EQ(chat().loginWithUsername(ming, "wrong").error.value().errorCode, 1005);
    ASSERT_TRUE(chat().loginWithUsername(ming, "im-10002").info);
    EXPECT_TRUE(all.conversations().isEmpty());
    EXPECT_TRUE(all.searchMessagesWithCriteria("homework").isEmpty());
    receive(sent);
}

void thirdRun()
{
    Conversations &all = chat().conversations;
    ASSERT_TRUE(chat().loginWithUsername(ming, "im-10002").info);
    EXPECT_EQ(all.unreadMessagesCountForConversation(rain), 7);
    ASSERT_FALSE(chat().logoffWithError());

    ASSERT_TRUE(chat().loginWithUsername(rain, "im-10001").info);
    ASSERT_EQ(all.conversations().size(), 1);
    EXPECT_EQ(all.loadTotalUnreadMessagesCountFromDatabase(), 0);
    const CPConversationPtr conversation = all.conversationForChatter(ming);
    for (const CPMessagePtr &message : conversation->loadAllMessages())
        EXPECT_TRUE(conversation->removeMessage(message));
    EXPECT_FALSE(conversation->latestMessage());
}

void runProgram(const QString &home, const QString &run)
{
    OtherProgram program(home, run);
    EXPECT_TRUE(program.succeeds()) << qPrintable(run) << " run";
}

QStringList filesBelow(const QString &folder)
{
    QStringList paths;
    for (QDirIterator file(folder, QDir::Files, QDirIterator::Subdirectories); file.hasNext();)
        paths << file.next();
    return paths;
}

}

TEST(Story, OfAProgramWithoutAWindowOverRestarts)
{
    const QMap<QString, void (*)()> runs{{"first", firstRun}, {"second", secondRun}, {"third", thirdRun}};
    if (const auto run = runs.value(OtherProgram::role())) {
        start();
        return run();
    }

    LocalService service;
    const QTemporaryDir home;
    const QString root = "/" + configuration::text("messagingAppKey").replace('#', '/') + "/";
    ASSERT_EQ(service.startChat(), std::nullopt);
    QJsonObject resolverOnly = service.clientConfiguration();
    resolverOnly["CHIRPA_API_ADDRESS"] = "";
    saved(home.filePath("configuration.json"), QJsonDocument(resolverOnly).toJson());

    runProgram(home.path(), "first");
    EXPECT_EQ(filesBelow(home.filePath("Library/appdata")).size(), 6);
    EXPECT_EQ(service.requests(root + "token").size(), 1);

    // The token is known from the first run, and has run out since.
    service.failOnce(root + "users/" + rain, service::Failure::status(401));
    runProgram(home.path(), "second");
    EXPECT_EQ(service.requests(root + "token").size(), 4);

    runProgram(home.path(), "third");
    EXPECT_EQ(filesBelow(home.filePath("Library/appdata")), QStringList());

    const QByteArray token = service.requests(root + "users/" + rain).value(0).headers["authorization"].mid(7).toUtf8();
    for (const QString &path : filesBelow(home.path()))
        EXPECT_FALSE(folders::readFile(path).contains("im-1000") || folders::readFile(path).contains(token))
            << qPrintable(path);
    for (const QString &path : filesBelow(home.filePath("Library/ChirpaLog")))
        EXPECT_FALSE(folders::readFile(path).contains("Homework")) << qPrintable(path);
}
