#include "messaging/xmpp/XMPPChatdata.h"

#include "messaging/xmpp/ChatStanzas.h"

using stanzas::receipts;

namespace {

XMPPReceipt addressedLike(const XMPPElement &message)
{
    return {.fromJid = message.from().bare(), .toJid = message.to().bare(), .chatId = message.id()};
}

XMPPElement written(const XMPPReceipt &receipt, const QString &kind)
{
    return XMPPElement("message")
        .set("from", receipt.fromJid)
        .set("to", receipt.toJid)
        .set("id", receipt.chatId)
        .add(XMPPElement(kind, receipts).set("id", receipt.chatId));
}

}

QString XMPPChatdata::description() const
{
    return QString("{xmpp chatdata--fromjid:%1, tojid:%2, raw message:(%3 characters), chatid:%4, isGroup:%5, "
                   "groupSenderJid:%6, isEncrypted:%7, isOfflineMessage:%8}")
        .arg(fromJid, toJid, QString::number(rawMessage.size()), chatId, QString::number(isGroup), groupSenderJid,
             QString::number(isEncrypted), QString::number(isOfflineMessage));
}

XMPPReceiptReq XMPPReceiptReq::createFromXMPPMessage(const XMPPElement &message) { return {addressedLike(message)}; }

bool XMPPReceiptReq::isXMPPReceiptReq(const XMPPElement &message) { return message.has("received", receipts); }

XMPPElement XMPPReceiptReq::toXMPPMessage() const { return written(*this, "received"); }

XMPPReceiptResp XMPPReceiptResp::createFromXMPPMessage(const XMPPElement &message)
{
    XMPPReceiptResp receipt{addressedLike(message)};
    receipt.isAnonymous = stanzas::isAnonymousChat(message);
    const auto takeFromPeer = [&](const XMPPElement &child) {
        receipt.chatId = child.attribute("id");
        if (receipt.isAnonymous)
            receipt.anonymousNick = message.from().resource();
    };
    if (const XMPPElement &acked = message.child("acked", receipts)) {
        takeFromPeer(acked);
    } else if (const XMPPElement &received = message.child("received", receipts)) {
        receipt.fromJid = message.from().full(); // a group's member is not the group
        receipt.chatId = received.text;
        receipt.mid = received.attribute("mid");
    } else if (const XMPPElement &delivery = message.child("delivery", receipts)) {
        takeFromPeer(delivery);
    }
    return receipt;
}

bool XMPPReceiptResp::isXMPPReceiptHasReadResp(const XMPPElement &message) { return message.has("acked", receipts); }

bool XMPPReceiptResp::isXMPPReceiptHasDeliveredResp(const XMPPElement &message)
{
    return message.has("delivery", receipts);
}

bool XMPPReceiptResp::isXMPPMessageSendSuccessResp(const XMPPElement &message)
{
    return message.has("received", receipts) && message.has("body");
}

XMPPElement XMPPReceiptResp::toXMPPMessage() const { return written(*this, "acked"); }
