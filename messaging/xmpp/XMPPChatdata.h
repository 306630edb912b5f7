#pragma once

#include "messaging/xmpp/XMPPElement.h"

/// One chat message as the link carries it.
struct XMPPChatdata {
    /// For the log: without the text of the message.
    QString description() const;

    /// Bare; for a message that a group hands out, the group's.
    QString fromJid = {};
    /// A user, a group, or a group with the nickname of an anonymous member as its resource.
    QString toJid = {};
    /// In milliseconds since 1970.
    qint64 timestamp = 0;
    QString chatId = {};
    QString rawMessage = {};
    bool isEncrypted = false;

    /// Of a chat room too.
    bool isGroup = false;
    bool isChatroom = false;
    QString groupSenderJid = {};
    bool isAnonymous = false;
    /// What the writer is called in the group: of every group message, and of an anonymous one.
    QString anonymousNick = {};
    bool isOfflineMessage = false;

    /// Of a message that came in: what XMPPManager::sendReceipt() tells the server.
    XMPPElement receipt = {};
};

/// What is said about a message: that the server has it, that it has arrived, or that it was read.
struct XMPPReceipt {
    QString fromJid = {};
    QString toJid = {};
    QString chatId = {};
    /// The server's own id for a message that it confirms.
    QString mid = {};
    bool isGroup = false;
    qint64 timestamp = 0;
    bool isAnonymous = false;
    QString anonymousNick = {};
};

struct XMPPReceiptReq : XMPPReceipt {
    static XMPPReceiptReq createFromXMPPMessage(const XMPPElement &message);
    static bool isXMPPReceiptReq(const XMPPElement &message);
    XMPPElement toXMPPMessage() const;
};

struct XMPPReceiptResp : XMPPReceipt {
    static XMPPReceiptResp createFromXMPPMessage(const XMPPElement &message);
    static bool isXMPPReceiptHasReadResp(const XMPPElement &message);
    static bool isXMPPReceiptHasDeliveredResp(const XMPPElement &message);
    static bool isXMPPMessageSendSuccessResp(const XMPPElement &message);
    XMPPElement toXMPPMessage() const;
};

enum class XMPPChatState { None, Composing, Paused };
