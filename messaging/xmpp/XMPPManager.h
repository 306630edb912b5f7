#pragma once

#include "messaging/base/CPDeviceManager.h"
#include "messaging/base/CPError.h"
#include "messaging/base/Clock.h"
#include "messaging/base/Shared.h"
#include "messaging/config/CPHostModel.h"
#include "messaging/config/SettingsFile.h"
#include "messaging/xmpp/XMPPChatdata.h"
#include "platform/base/WorkQueue.h"

#include <optional>

/// The one connection to the chat server: it logs in, stays logged in, and carries stanzas. Any thread may call; no
/// call waits for the network. Its signals are sent from "xmpp_queue", where nothing may block.
///
/// Groups, contacts and calls speak their own stanzas through send(), request() and handleIQs(), and listen to the
/// stream... signals. They never see the stream itself.
class XMPPManager : public QObject
{
    Q_OBJECT

public:
    enum class LoginState { LoggedOut, LoggingIn, LoggedIn, Reconnecting };

    static XMPPManager &sharedInstance();
    XMPPManager();
    ~XMPPManager() override;

    /// From now on the link follows the network that this one reports; until then it takes a network for granted.
    void observe(const CPDeviceManager &deviceManager);

    /// Only starts the login, which ends with didLoginWithInfo. Without a host it goes to the one of server discovery,
    /// which may take a fetch. An error of that lookup is only answered; any other is also reported by the signal.
    [[nodiscard]] std::optional<CPError> loginWithJid(const QString &jid, const QString &password);
    [[nodiscard]] std::optional<CPError> loginWithJid(const QString &jid, const QString &password,
                                                      const QString &hostName, int hostPort);
    /// Begins the login that is under way once more if the server is silent: on a dead path it would wait for a minute.
    void loginAnew();
    /// In any state; ends with xmppDidLogoff.
    void logoff();

    /// Who is asked before the account comes back by itself, as it may have signed in elsewhere meanwhile. After a no
    /// the link asks again later. Without anybody to ask it just comes back.
    Shared<std::function<void(const std::function<void(bool mayReturn)> &answer)>> asked;
    void askToReturn(const QObject *asker, const std::function<void(bool mayReturn)> &answered) const;

    /// Only "jid", "password", "resource" and the time of the login; nothing unless all four are there.
    std::optional<CPLoginInfo> loginInfo() const;
    /// With its resource; empty before the first login.
    XMPPJID myJID() const;
    LoginState loginState() const;
    bool isLoggedIn() const { return loginState() == LoginState::LoggedIn; }
    bool isReconnecting() const { return loginState() == LoginState::Reconnecting; }
    /// Whether stanzas can be sent.
    bool isConnected() const;
    bool isConnecting() const;
    bool isDisconnected() const;
    /// As they were on the wire of the present stream.
    quint64 numberOfBytesSent() const;
    quint64 numberOfBytesReceived() const;

    /// Gives up the connection of a link that is logged in, until tryReconnect() or the network's return.
    void scheduleReconnect();
    /// Connects at once if the link is reconnecting and there is a network.
    void tryReconnect() { tryReconnectWithHost({}); }
    void tryReconnectWithHost(const std::optional<CPHostModel> &host);

    /// False when it did not go out. Without a connection it waits for the next reconnection of the same account,
    /// unless it is withdrawn.
    bool sendMessage(const XMPPChatdata &chat);
    void withdrawMessage(const QString &chatId);
    /// That a message was read, and that it has arrived. False, and dropped, without a connection.
    bool sendAck(const XMPPReceiptResp &receipt);
    bool sendDelivered(const XMPPReceiptResp &receipt);
    /// Lets the server forget a message of didReceiveMessage, so call it when that is stored or refused for good.
    void sendReceipt(const XMPPChatdata &chat);
    /// For one that could not be stored: it comes again at the next login, and is then not taken for a duplicate.
    void withholdReceipt(const XMPPChatdata &chat);
    bool isSentFromMyself(const XMPPChatdata &chat) const;

    /// Whether a push comes from the server or in the name of the account itself; nobody else may send one.
    bool isFromOwnServer(const XMPPElement &iq) const;
    /// The "code" and the "text" of a stanza of type "error".
    static std::optional<CPError> errorWithXMPPMessage(const XMPPElement &stanza);
    static XMPPChatState remoteChatStateFromMessage(const XMPPElement &message);

    /// Stanzas go out in the order given. False, and dropped, without a connection.
    bool send(const XMPPElement &stanza);
    static QString generateUUID();

    /// Sends an IQ, with a fresh id if it has none. The answer is the "result" or "error" of the one who was asked, or
    /// an element without a name when the time is over or the stream has ended. It is given once, later, on the thread
    /// of the asker and if the asker still lives.
    using Answer = std::function<void(const XMPPElement &answer)>;
    void request(XMPPElement iq, const QObject *asker, Answer answered,
                 Clock::Duration timeout = std::chrono::seconds(60));

    /// For as long as the owner lives, the handler is offered on the queue every IQ that no request() waits for, and
    /// says whether it took it. A "get" or "set" that nobody takes is answered with an error. The owner lives on
    /// the queue, or outlives the link's last stream.
    using IQHandler = std::function<bool(const XMPPElement &iq)>;
    void handleIQs(const QObject *owner, IQHandler handler);

    /// For objects that want to live where the stanzas arrive.
    WorkQueue &queue() const { return xmppQueue; }

signals:
    void didLoginWithInfo(const CPLoginInfo &info, const std::optional<CPError> &error);
    void xmppDidLogoff();
    void xmppDidLoginFromOtherDevice();
    void xmppDidRemovedFromServer();

    void xmppDidDisconnect();
    void xmppWillReconnect();
    void xmppDidReconnect();

    void didReceiveMessage(const XMPPChatdata &chat);
    void didMessageSendSuccess(const XMPPReceiptResp &receipt);
    void didMessageSendFailure(const XMPPElement &message);
    void didReceiveHasReadResponse(const XMPPReceiptResp &receipt);
    void didReceiveHasDeliveredResponse(const XMPPReceiptResp &receipt);
    void chatStateDidChanged(const QString &chatterJid, XMPPChatState state);

    /// A stream can carry stanzas from now on: before didLoginWithInfo or xmppDidReconnect.
    void streamDidAuthenticate();
    /// It can do so no longer, for whatever reason; also at a logoff. What the server knew of it is gone.
    void streamDidClose();
    /// Every message stanza, also those of type "notify" and the invitations.
    void streamDidReceiveMessage(const XMPPElement &message);
    void streamDidReceivePresence(const XMPPElement &presence);
    void streamDidSendPresence(const XMPPElement &presence);

private:
    struct Parts;
    mutable WorkQueue xmppQueue{"xmpp_queue"};
    std::unique_ptr<Parts> parts;
};
