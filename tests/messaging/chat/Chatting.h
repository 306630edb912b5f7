#pragma once

#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/LocalService.h"
#include "tests/messaging/Samples.h"
#include "tests/support/ScriptedPeer.h"

#include <gmock/gmock.h>

#include <QSignalSpy>

using namespace std::chrono_literals;
using service::Failure;

inline const QString rain = "stu10001", ming = "stu10002";

inline qint64 codeOf(const CPOutcome &error) { return error ? error->errorCode : 0; }

inline CPMessagePtr messageTo(const QString &chatter, const CPMessageBody &body = CPTextMessageBody("hi"))
{
    return std::make_shared<CPMessage>(chatter, CPMessageBodies{body});
}

template <typename Body>
Body bodyOf(const CPMessagePtr &message)
{
    return std::get<Body>(message->messageBodies().value(0));
}

/// The engine with folders of its own, and what it has told.
class Chatting : public testing::Test
{
protected:
    Chatting()
    {
        folders::setRoot(qEnvironmentVariable("TOVANI_HOME", home.path()));
        NetworkState::instance().setKind(NetworkState::Kind::Wired);
        chat.options.loadSDKOptionsFromDatabase();
        QObject::connect(
            &chat, &CPChatManager::didSendMessage, &listener,
            [this](const CPMessagePtr &message, const CPOutcome &error) { sent[message] = codeOf(error); });
        QObject::connect(&chat, &CPChatManager::didReceiveMessage, &listener,
                         [this](const CPMessagePtr &message) { received << message; });
    }

    ~Chatting() override
    {
        chat.logoffWithUnbindDeviceToken(false);
        chat.options.disableDeliveryNotification();
        settle();
        folders::setRoot({});
    }

    /// What is told late must not reach a fixture whose members are half gone.
    void TearDown() override { ears.reset(); }

    void registerEngine()
    {
        config.sdkConfig = CPSDKConfigModel::load();
        EXPECT_FALSE(engine.registerSDKWithAppKey(configuration::text("messagingAppKey")));
    }

    CPLoginResult logIn(const QString &account = rain)
    {
        return chat.loginWithUsername(account, "im-" + account.mid(3));
    }

    /// What the link has handed over is done, and told.
    void settle()
    {
        chat.link.queue().sync([] {});
        chat.queue.sync([] {});
        QCoreApplication::processEvents();
    }

    /// The code with which the send ends.
    qint64 outcomeOf(const CPMessagePtr &message)
    {
        return waitFor([&] { return sent.contains(message); }) ? sent.extract(message).mapped() : -1;
    }

    QTemporaryDir home;
    Chirpa &engine = Chirpa::sharedInstance();
    CPChatManager &chat = engine.chatManager;
    CPConfigManager &config = CPConfigManager::shareManager();
    DXDBManager &store = DXDBManager::sharedInstance();
    std::unique_ptr<QObject> ears = std::make_unique<QObject>();
    QObject &listener = *ears;
    std::map<CPMessagePtr, qint64> sent;
    QList<CPMessagePtr> received;
};

/// Rain's engine at the local service, with a scripted peer for a chat server.
class AtAScriptedServer : public Chatting
{
protected:
    AtAScriptedServer()
    {
        service.configureClient();
        registerEngine();
        peer.configure();
    }

    ~AtAScriptedServer() override { chat.logoffWithUnbindDeviceToken(false); }

    QString restPath(const QString &below) const { return "/" + config.urlAppkey() + "/" + below; }
    static QString address(const QString &name) { return CPUsernameConverter::username2Key(name); }

    /// For server discovery: the peer, and the service for all else.
    void serveServers()
    {
        const QByteArray servers = QString("<ebs><im><hosts><host><ip>127.0.0.1</ip><port>%1</port></host></hosts></im>"
                                           "<rest><hosts><host><ip>%2</ip></host></hosts></rest></ebs>")
                                       .arg(peer.port())
                                       .arg(service.address().section("//", 1))
                                       .toUtf8();
        service.serve("/tovani/server.xml", [=](const auto &) { return service::Response{200, servers, "text/xml"}; });
    }

    void say(const XMPPElement &stanza) { peer.say(stanza.toXml()); }

    void confirm(const QString &id, const QString &mid, const QString &from = "localhost")
    {
        say(XMPPElement::message({})
                .set("from", from)
                .addText("body", id)
                .add(XMPPElement("received", "urn:xmpp:receipts").set("mid", mid).setText(id)));
    }

    static XMPPElement stanzaFrom(const QString &from, const QString &id, const QString &type = "chat",
                                  const QString &body = R"({"type":"txt","msg":"hi"})")
    {
        return XMPPElement::message(type, address(rain), id)
            .set("from", from)
            .addText("body", QString(R"({"from":"x","to":"%1","bodies":[%2]})").arg(rain, body));
    }

    /// Whatever the peer has said so far is dealt with, and it has heard the answers.
    void catchUp()
    {
        const QString id = XMPPManager::generateUUID();
        say(stanzaFrom(address("nobody"), id, "chat", "not JSON"));
        EXPECT_TRUE(waitFor([&] { return peer.heard().contains(id.toUtf8()); }));
        settle();
    }

    void cutLink()
    {
        peer.refuse(true);
        peer.cut();
        ASSERT_TRUE(waitFor([&] { return !chat.isConnected(); }));
        settle();
    }

    void restoreLink()
    {
        QSignalSpy reconnections(&chat, &CPChatManager::didAutoReconnectFinishedWithError);
        peer.refuse(false);
        ASSERT_TRUE(waitFor([&] {
            chat.link.queue().sync([this] { // each attempt would break off the one before
                if (chat.link.isDisconnected())
                    chat.link.tryReconnect();
            });
            return !reconnections.isEmpty();
        }));
    }

    LocalService service;
    ScriptedPeer peer;
};
