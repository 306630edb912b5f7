#pragma once

#include "messaging/xmpp/XMPPChatdata.h"

/// How the service's chat is spelled in message stanzas.
namespace stanzas {

inline const QString receipts = QStringLiteral("urn:xmpp:receipts");
inline const QString delay = QStringLiteral("urn:xmpp:delay");
inline const QString chatStates = QStringLiteral("http://jabber.org/protocol/chatstates");

XMPPElement chat(const XMPPChatdata &chat);
/// The kind is "acked" for a message that was read, "delivery" for one that has arrived.
XMPPElement acknowledgement(const QString &kind, const XMPPReceipt &receipt);
/// What tells the server that the message has come through; without a name for a message that wants none.
XMPPElement automaticReceipt(const XMPPElement &message);

inline bool isGroupchatMessage(const XMPPElement &message) { return message.type() == u"groupchat"; }
inline bool isNormalStateMessage(const XMPPElement &message) { return message.type() == u"normal"; }
inline bool isNotifyStateMessage(const XMPPElement &message) { return message.type() == u"notify"; }
inline bool isNoneTypeStateMessage(const XMPPElement &message) { return !message.hasAttribute("type"); }
inline bool isChatMessageWithBody(const XMPPElement &message)
{
    return message.type() == u"chat" && message.has("body");
}
inline bool isChatStateMessage(const XMPPElement &message)
{
    return !isChatMessageWithBody(message) && message.has("composing", chatStates);
}
inline bool isEncryptMessage(const XMPPElement &message) { return message.has("encrypt"); }
inline bool isAnonymousChat(const XMPPElement &message)
{
    return message.attribute("isAnonymous").toLower() == u"true";
}
inline bool isOfflineMessage(const XMPPElement &message) { return message.has("delay", delay); }

}
