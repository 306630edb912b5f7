#include "messaging/xmpp/ChatStanzas.h"

namespace stanzas {

XMPPElement chat(const XMPPChatdata &chat)
{
    XMPPElement message = XMPPElement::message(chat.isGroup ? "groupchat" : "chat", chat.toJid, chat.chatId);
    if (chat.isAnonymous)
        message.set("isAnonymous", "true");
    message.addText("body", chat.rawMessage);
    if (chat.isEncrypted)
        message.add(XMPPElement("encrypt"));
    if (chat.isChatroom)
        message.add(XMPPElement("roomtype", "chirpa:x:roomtype").set("type", "chatroom"));
    return message;
}

XMPPElement acknowledgement(const QString &kind, const XMPPReceipt &receipt)
{
    XMPPElement message = XMPPElement::message({}, receipt.toJid, receipt.chatId), child(kind, receipts);
    if (!receipt.chatId.isEmpty()) {
        message.addText("body", receipt.chatId);
        if (receipt.isAnonymous)
            message.set("isAnonymous", "true");
        child.set("id", receipt.chatId);
    }
    return message.add(child);
}

XMPPElement automaticReceipt(const XMPPElement &message)
{
    const bool wantsOne = isChatMessageWithBody(message) || isGroupchatMessage(message) || isNormalStateMessage(message)
        || isNotifyStateMessage(message) || isNoneTypeStateMessage(message);
    if (!wantsOne || XMPPReceiptResp::isXMPPMessageSendSuccessResp(message))
        return {};
    XMPPElement received("received", receipts);
    if (message.hasAttribute("id"))
        received.set("id", message.id());
    return XMPPElement::message({}, message.attribute("from"), message.id()).add(received);
}

}
