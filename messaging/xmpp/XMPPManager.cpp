#include "messaging/xmpp/XMPPManager.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/xmpp/ChatReceiver.h"
#include "messaging/xmpp/ChatStanzas.h"
#include "messaging/xmpp/IQRouter.h"
#include "messaging/xmpp/LinkKeeper.h"
#include "platform/base/Relay.h"

#include <QCoreApplication>
#include <QUuid>

// Made, used and ended on the queue.
struct XMPPManager::Parts {
    explicit Parts(XMPPManager &link);

    void receive(const XMPPElement &stanza);
    void handleBufferedChats();

    XMPPManager &link;
    LinkKeeper keeper{link};
    ChatReceiver chats{link};
    IQRouter iqs{link};
    QList<XMPPChatdata> pendingChats;
};

XMPPManager::Parts::Parts(XMPPManager &link) : link(link)
{
    connect(&keeper.stream, &XMPPStream::didReceiveStanza, &keeper, [this](const auto &stanza) { receive(stanza); });
    connect(&keeper, &LinkKeeper::reconnected, &keeper, [this] { handleBufferedChats(); });
    connect(&keeper, &LinkKeeper::loggedOff, &keeper, [this] { chats.forgetAll(); });
    connect(&link, &XMPPManager::streamDidClose, &keeper, [this] { iqs.abandonRequests(); });
}

void XMPPManager::Parts::receive(const XMPPElement &stanza)
{
    if (stanza.is("message"))
        chats.receive(stanza);
    else if (stanza.is("presence"))
        emit link.streamDidReceivePresence(stanza);
    else if (stanza.is("iq"))
        iqs.receive(stanza);
}

// What another account left behind waits for that account.
void XMPPManager::Parts::handleBufferedChats()
{
    pendingChats.removeIf([this](const XMPPChatdata &chat) {
        return XMPPJID(chat.fromJid).bare() == link.myJID().bare() && link.send(stanzas::chat(chat));
    });
}

XMPPManager &XMPPManager::sharedInstance()
{
    // Never deleted: a queue cannot be ended once the application has. Its stream ends with the application.
    static XMPPManager &shared = []() -> XMPPManager & {
        qAddPostRoutine([] {
            shared.xmppQueue.sync([] { shared.parts->keeper.stop(); });
            // A socket that is still saying goodbye would reach for what ends with the application.
            shared.xmppQueue.end();
        });
        return *new XMPPManager;
    }();
    return shared;
}

XMPPManager::XMPPManager()
{
    xmppQueue.sync([this] { parts = std::make_unique<Parts>(*this); });
}

XMPPManager::~XMPPManager()
{
    xmppQueue.sync([this] { parts.reset(); });
}

void XMPPManager::observe(const CPDeviceManager &deviceManager)
{
    connect(&deviceManager, &CPDeviceManager::didConnectionChanged, &parts->keeper, &LinkKeeper::didConnectionChanged);
    xmppQueue.async([this, type = deviceManager.currentConnectionType()] { parts->keeper.connectionType = type; });
}

std::optional<CPError> XMPPManager::loginWithJid(const QString &jid, const QString &password)
{
    const auto found = CPConfigManager::shareManager().servers.getHostWithType(ServerType::IM);
    if (const auto *host = std::get_if<CPHostModel>(&found))
        return loginWithJid(jid, password, host->hostName(), host->chatPort());
    return std::get<CPError>(found);
}

std::optional<CPError> XMPPManager::loginWithJid(const QString &jid, const QString &password, const QString &hostName,
                                                 int hostPort)
{
    return xmppQueue.sync([&] { return parts->keeper.login(jid, password, hostName, hostPort); });
}

void XMPPManager::loginAnew()
{
    xmppQueue.async([this] { parts->keeper.loginAnew(); });
}

void XMPPManager::logoff()
{
    xmppQueue.async([this] { parts->keeper.logoff(); });
}

void XMPPManager::askToReturn(const QObject *asker, const std::function<void(bool)> &answered) const
{
    if (const auto ask = asked())
        ask(relayed(asker, answered));
    else
        answered(true);
}

std::optional<CPLoginInfo> XMPPManager::loginInfo() const
{
    CPLoginInfo info = CPConfigManager::shareManager().loginInfo();
    if (info.jid.isEmpty() || info.password.isEmpty() || info.resource.isEmpty() || !info.lastLoginTime)
        return {};
    info.username = info.token = {};
    return info;
}

XMPPJID XMPPManager::myJID() const { return parts->keeper.myJID(); }

XMPPManager::LoginState XMPPManager::loginState() const { return parts->keeper.loginState; }

bool XMPPManager::isConnected() const
{
    return parts->keeper.streamState == XMPPStream::State::Authenticated && loginState() != LoginState::LoggedOut;
}

bool XMPPManager::isConnecting() const { return parts->keeper.streamState == XMPPStream::State::Connecting; }

bool XMPPManager::isDisconnected() const { return parts->keeper.streamState == XMPPStream::State::Disconnected; }

quint64 XMPPManager::numberOfBytesSent() const
{
    return xmppQueue.sync([this] { return parts->keeper.stream.numberOfBytesSent(); });
}

quint64 XMPPManager::numberOfBytesReceived() const
{
    return xmppQueue.sync([this] { return parts->keeper.stream.numberOfBytesReceived(); });
}

void XMPPManager::scheduleReconnect()
{
    xmppQueue.async([this] { parts->keeper.scheduleReconnect(); });
}

void XMPPManager::tryReconnectWithHost(const std::optional<CPHostModel> &host)
{
    xmppQueue.async([this, host] { parts->keeper.tryReconnectWithHost(host); });
}

bool XMPPManager::sendMessage(const XMPPChatdata &chat)
{
    if (chat.rawMessage.isEmpty())
        return false;
    return xmppQueue.sync([&] {
        if (parts->keeper.stream.send(stanzas::chat(chat)))
            return true;
        parts->pendingChats.append(chat);
        return false;
    });
}

void XMPPManager::withdrawMessage(const QString &chatId)
{
    xmppQueue.sync([&] { parts->pendingChats.removeIf([&](const auto &chat) { return chat.chatId == chatId; }); });
}

bool XMPPManager::sendAck(const XMPPReceiptResp &receipt) { return send(stanzas::acknowledgement("acked", receipt)); }

bool XMPPManager::sendDelivered(const XMPPReceiptResp &receipt)
{
    return send(stanzas::acknowledgement("delivery", receipt));
}

// A receipt that is late must not go out for the next account, which may have a message of the same id waiting.
void XMPPManager::sendReceipt(const XMPPChatdata &chat)
{
    xmppQueue.async([this, receipt = chat.receipt, receiver = chat.toJid, id = chat.chatId] {
        if (!receiver.isEmpty() && receiver != myJID().bare())
            return;
        for (const XMPPElement &due : QList{receipt} + parts->chats.settle(id))
            if (due)
                send(due);
    });
}

void XMPPManager::withholdReceipt(const XMPPChatdata &chat)
{
    xmppQueue.async([this, id = chat.chatId] { parts->chats.forget(id); });
}

bool XMPPManager::isSentFromMyself(const XMPPChatdata &chat) const
{
    const XMPPJID me = myJID();
    return !me.isEmpty() && (chat.isGroup ? chat.groupSenderJid : chat.fromJid) == me.bare();
}

bool XMPPManager::isFromOwnServer(const XMPPElement &iq) const
{
    const XMPPJID me = myJID();
    return !iq.hasAttribute("from") || iq.from().bare() == me.bare() || iq.from().bare() == me.domain();
}

std::optional<CPError> XMPPManager::errorWithXMPPMessage(const XMPPElement &stanza)
{
    const XMPPElement &error = stanza.child("error");
    if (stanza.type() != u"error" || !error)
        return {};
    return CPError(error.attribute("code").toInt(), error.child("text").text);
}

XMPPChatState XMPPManager::remoteChatStateFromMessage(const XMPPElement &message)
{
    if (message.has("composing", stanzas::chatStates))
        return XMPPChatState::Composing;
    return message.has("paused", stanzas::chatStates) ? XMPPChatState::Paused : XMPPChatState::None;
}

bool XMPPManager::send(const XMPPElement &stanza)
{
    return xmppQueue.sync([&] {
        const bool isSent = parts->keeper.stream.send(stanza);
        if (isSent && stanza.is("presence"))
            emit streamDidSendPresence(stanza);
        return isSent;
    });
}

QString XMPPManager::generateUUID() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }

void XMPPManager::request(XMPPElement iq, const QObject *asker, Answer answered, Clock::Duration timeout)
{
    if (iq.id().isEmpty())
        iq.set("id", generateUUID());
    xmppQueue.async([this, iq, timeout, tell = relayed(asker, answered)] { parts->iqs.request(iq, timeout, tell); });
}

void XMPPManager::handleIQs(const QObject *owner, IQHandler handler)
{
    xmppQueue.async([this, owner = QPointer(owner), handler] { parts->iqs.addHandler(owner, handler); });
}
