#pragma once

#include "messaging/base/Clock.h"
#include "messaging/chat/ChatCore.h"
#include "messaging/xmpp/XMPPChatdata.h"

/// Hands messages to the link and waits, without a thread, until the server confirms or refuses each. One that is
/// unconfirmed goes out once more after a reconnection. Everything here happens on "chat_queue".
class Confirmations
{
public:
    /// With the server's id for the message, if it gave one.
    using Done = std::function<void(const CPOutcome &error, const QString &serverId)>;

    explicit Confirmations(ChatCore &chat);

    /// With `hadLink` a link that has gone since then is waited for, as if the message had been on its way.
    void send(const XMPPChatdata &data, const std::stop_token &session, bool hadLink, Done done);
    void resendMessagesIfNecessary();
    /// Fails those whose account was left.
    void abandon();

private:
    struct Wait {
        XMPPChatdata data;
        std::stop_token session;
        Done done;
        Clock::Duration due{};
        bool isSecondAttempt = false;
        /// A new stream is in no room yet, and a room takes nothing from outside.
        bool isOutside = false;
    };
    struct Refusal {
        XMPPJID sender;
        CPError error;
    };

    bool transmit(Wait &wait);
    void sayAgainIn(const QString &room);
    void didMessageSendSuccess(const XMPPReceiptResp &receipt);
    void didMessageSendFailure(const XMPPElement &stanza);
    void failIf(const CPError &error, const std::function<bool(Wait &)> &isLost);
    void setAlarm();

    ChatCore &chat;
    /// In the order in which they were given.
    QList<Wait> waits;
    /// Those that came, under the server's id, before the confirmation that tells it.
    QHash<QString, Refusal> early;
    Alarm alarm;
};
