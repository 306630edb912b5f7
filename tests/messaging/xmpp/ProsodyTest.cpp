#include "service/LocalService.h"
#include "service/messaging/ChatServer.h"
#include "tests/messaging/xmpp/ObservedLink.h"

#include <QNetworkAccessManager>
#include <QWebSocket>

namespace {

const QString alice = "tovanijiaoyu#students_stu10001@localhost", bob = "tovanijiaoyu#students_stu10002@localhost";

class ThroughProsody : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_EQ(service.startChat(), std::nullopt);
        service.configureClient();
        config.sdkConfig = CPSDKConfigModel::load();
    }

    static XMPPChatdata chat(const QString &id, const QString &to = bob)
    {
        return {.fromJid = alice, .toJid = to, .chatId = id, .rawMessage = "你好 <&> " + id};
    }

    LocalService service;
    CPConfigManager &config = CPConfigManager::shareManager();
    ObservedLink sender, receiver;
};

TEST_F(ThroughProsody, CarriesAMessageAndItsAcknowledgementsAlsoCompressed)
{
    config.sdkConfig.change([](auto &sdk) { sdk.enableXMPPCompression = true; });
    ASSERT_EQ(sender.logIn(alice, "im-10001"), 0);
    config.sdkConfig.change([](auto &sdk) { sdk.enableXMPPCompression = false; });
    ASSERT_EQ(receiver.logIn(bob, "im-10002"), 0);

    XMPPChatdata sent = chat("1");
    sent.rawMessage += QString(100'000, 'a');
    EXPECT_TRUE(sender.sendMessage(sent));
    ASSERT_TRUE(reaches(sender.confirmations, 1) && reaches(receiver.chats, 1));
    const XMPPChatdata got = receiver.chats[0];
    EXPECT_EQ(sender.confirmations[0].chatId, "1");
    EXPECT_EQ(got.chatId, sender.confirmations[0].mid);
    EXPECT_EQ(std::tie(got.fromJid, got.toJid, got.rawMessage), std::tie(alice, bob, sent.rawMessage));
    EXPECT_FALSE(got.isOfflineMessage);
    EXPECT_LT(sender.numberOfBytesSent(), 5000);
    EXPECT_GT(receiver.numberOfBytesReceived(), 100'000);

    receiver.sendReceipt(got);
    EXPECT_TRUE(receiver.sendDelivered({{.toJid = alice, .chatId = got.chatId}}));
    EXPECT_TRUE(receiver.sendAck({{.toJid = alice, .chatId = got.chatId}}));
    ASSERT_TRUE(reaches(sender.reads, 1));
    EXPECT_EQ(sender.reads[0].chatId, got.chatId);
    EXPECT_EQ(sender.deliveries.size(), 1);
    EXPECT_EQ(sender.confirmations.size(), 1);
    EXPECT_TRUE(sender.failures.isEmpty());
}

TEST_F(ThroughProsody, KeepsWhatWasConfirmedUntilItsReceiptAlsoOverACrash)
{
    ASSERT_EQ(sender.logIn(alice, "im-10001"), 0);
    for (const char *id : {"1", "2", "3", "1"})
        sender.sendMessage(chat(id));
    ASSERT_TRUE(reaches(sender.confirmations, 4));
    EXPECT_EQ(sender.confirmations[3].mid, sender.confirmations[0].mid);
    sender.logoff();
    ASSERT_TRUE(sender.tells("logoff"));
    service.chatServer().kill();
    ASSERT_EQ(service.startChat(), std::nullopt);

    ASSERT_EQ(receiver.logIn(bob, "im-10002"), 0);
    ASSERT_TRUE(reaches(receiver.chats, 3));
    for (int i : {0, 1, 2}) {
        EXPECT_EQ(receiver.chats[i].chatId, sender.confirmations[i].mid);
        EXPECT_TRUE(receiver.chats[i].isOfflineMessage);
    }
    receiver.sendReceipt(receiver.chats[0]);
    receiver.sendReceipt(receiver.chats[2]);
    receiver.logoff();
    ASSERT_TRUE(receiver.tells("logoff"));

    receiver.chats.clear();
    ASSERT_EQ(receiver.logIn(bob, "im-10002"), 0);
    receiver.sendMessage({.toJid = "bot@echo.localhost", .chatId = "9", .rawMessage = R"({"from":"b","to":"bot"})"});
    ASSERT_TRUE(reaches(receiver.chats, 2));
    EXPECT_EQ(receiver.chats[0].chatId, sender.confirmations[1].mid);
    EXPECT_EQ(receiver.chats[1].fromJid, "bot@echo.localhost");
    EXPECT_TRUE(receiver.chats[1].rawMessage.contains(R"("from":"bot")"));
}

// What waits for an account comes at every login, so a letter that ended its stream would lock it out for good.
TEST_F(ThroughProsody, LetsNoSenderLockAnAccountOut)
{
    XMPPElement deep("a");
    for (int i = 0; i < 300; ++i)
        deep = XMPPElement("a").add(deep);
    // The server writes the namespace out for each element.
    XMPPElement swelling = XMPPElement("a").set("xmlns:n", QString(50'000, 'n'));
    swelling.children.fill(XMPPElement("n:b"), 100);

    ASSERT_EQ(sender.logIn(alice, "im-10001"), 0);
    for (const XMPPElement &poison : {deep, swelling, XMPPElement("xml:a")})
        sender.send(XMPPElement::message("chat", bob, XMPPManager::generateUUID()).addText("body", "?").add(poison));
    // Newer Expat puts off a tag that came in many pieces until as much again has followed.
    XMPPChatdata last = chat("last");
    last.rawMessage += QString(100'000, 'a');
    sender.sendMessage(last);
    ASSERT_TRUE(reaches(sender.confirmations, 4));

    ASSERT_EQ(receiver.logIn(bob, "im-10002"), 0);
    ASSERT_TRUE(waitFor([&] { return !receiver.chats.isEmpty() && receiver.chats.last().rawMessage != "?"; }));
    EXPECT_EQ(receiver.chats.size() + sender.failures.size(), 4);
    EXPECT_FALSE(receiver.events.contains("disconnect"));
}

TEST_F(ThroughProsody, TellsAWrongPasswordFromAServiceThatIsDown)
{
    EXPECT_EQ(sender.logIn(alice, "wrong"), 1005);
    EXPECT_EQ(sender.logIn("probe@localhost", "wrong"), 1005);
    service.fail("/chat-server/account", service::Failure::status(503));
    EXPECT_EQ(sender.logIn(alice, "im-10001"), 1003);
}

TEST_F(ThroughProsody, ComesBackAfterAShutdownButNotAfterALoginElsewhere)
{
    ASSERT_EQ(sender.logIn(alice, "im-10001"), 0);
    service.chatServer().stop();
    ASSERT_TRUE(sender.tells("disconnect"));
    ASSERT_EQ(service.startChat(), std::nullopt);
    ASSERT_TRUE(runClockUntil([&] { return !sender.isDisconnected(); }, 1s));
    ASSERT_TRUE(sender.tells("reconnect"));

    ASSERT_EQ(receiver.logIn(alice, "im-10001"), 0);
    ASSERT_TRUE(sender.tells("elsewhere"));
    EXPECT_EQ(sender.loginState(), XMPPManager::LoginState::LoggedOut);
}

TEST_F(ThroughProsody, RefusesWithNumbersAndForwardsIQsWithoutId)
{
    ASSERT_EQ(sender.logIn(alice, "im-10001"), 0);
    sender.sendMessage(chat("1", "tovanijiaoyu#students_nobody@localhost"));
    ASSERT_TRUE(reaches(sender.confirmations, 1));
    ASSERT_EQ(sender.failures.size(), 1);
    EXPECT_EQ(sender.failures[0].id(), sender.confirmations[0].mid);
    EXPECT_EQ(XMPPManager::errorWithXMPPMessage(sender.failures[0])->errorCode, 404);

    QList<XMPPElement> iqs;
    const XMPPElement call = XMPPElement::iq("set", bob + "/mobile").add(XMPPElement("jingle", "urn:xmpp:jingle:1"));
    sender.request(call, &sender.listener, [&](const XMPPElement &answer) { iqs << answer; });
    ASSERT_TRUE(reaches(iqs, 1));
    EXPECT_EQ(iqs[0].child("error").attribute("code"), "503");
    EXPECT_TRUE(iqs[0].has("jingle"));

    ASSERT_EQ(receiver.logIn(bob, "im-10002"), 0);
    receiver.handleIQs(&receiver, [&](const XMPPElement &iq) {
        return QMetaObject::invokeMethod(&receiver.listener, [&, iq] { iqs << iq; });
    });
    sender.send(call);
    ASSERT_TRUE(reaches(iqs, 2));
    EXPECT_TRUE(iqs[1].has("jingle") && !iqs[1].hasAttribute("id"));
}

TEST_F(ThroughProsody, TellsOfEachFriendRequestOnceAlsoWhenTheServicesLinkHasEnded)
{
    ASSERT_EQ(receiver.logIn(bob, "im-10002"), 0);
    QNetworkAccessManager network;
    const auto askBob = [&](const QString &student) {
        QNetworkRequest request(service.address() + "/v1/student/personal/addfriends");
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
        network.post(request, "name=stu10002&token=" + service.signIn(student).toUtf8());
    };
    askBob("13800000003");
    ASSERT_TRUE(reaches(receiver.chats, 1));

    // Whoever opens the link takes it from the chat server, and what he is told gets lost with him.
    QWebSocket other;
    QObject::connect(&other, &QWebSocket::connected, [&] {
        other.sendTextMessage("0");
        askBob("13800000004");
    });
    other.open(service.address().replace("http", "ws") + "/chat-server/news");
    ASSERT_TRUE(reaches(receiver.chats, 2));
    receiver.sendMessage({.toJid = "bot@echo.localhost", .chatId = "9", .rawMessage = "?"});
    ASSERT_TRUE(reaches(receiver.chats, 3));
    EXPECT_EQ(receiver.chats[2].rawMessage, "?");
}

}
