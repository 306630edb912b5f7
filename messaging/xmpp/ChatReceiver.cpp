#include "messaging/xmpp/ChatReceiver.h"

#include "messaging/xmpp/ChatStanzas.h"
#include "messaging/xmpp/XMPPManager.h"

#include <QDateTime>

using namespace stanzas;

namespace {

constexpr qsizetype mostRecentIds = 10;

qint64 timestampFromXMPPMessage(const XMPPElement &message)
{
    QDateTime stamp = QDateTime::fromString(message.child("delay", delay).attribute("stamp"), Qt::ISODateWithMs);
    if (!stamp.isValid())
        return QDateTime::currentMSecsSinceEpoch();
    if (stamp.timeSpec() == Qt::LocalTime)
        stamp.setTimeSpec(Qt::UTC);
    return stamp.toMSecsSinceEpoch();
}

XMPPChatdata chatdata(const XMPPElement &message)
{
    return {.fromJid = message.from().bare(),
            .toJid = message.to().bare(),
            .timestamp = timestampFromXMPPMessage(message),
            .chatId = message.id(),
            .rawMessage = message.child("body").text,
            .isEncrypted = isEncryptMessage(message),
            .isOfflineMessage = isOfflineMessage(message)};
}

}

void ChatReceiver::receive(const XMPPElement &message)
{
    XMPPElement receipt = automaticReceipt(message);
    if (auto chat = route(message)) {
        if (!chat->chatId.isEmpty())
            underWay[chat->chatId]; // until it is settled
        chat->receipt = std::move(receipt);
        emit link.didReceiveMessage(*chat);
    } else if (const auto first = underWay.find(message.id()); receipt && first != underWay.end()) {
        first->append(receipt);
    } else if (receipt) {
        link.send(receipt);
    }
    emit link.streamDidReceiveMessage(message);
}

std::optional<XMPPChatdata> ChatReceiver::route(const XMPPElement &message)
{
    using Receipt = XMPPReceiptResp;
    if (isNotifyStateMessage(message))
        return {};
    // An error may quote what it refuses: our own acknowledgement coming back is not the peer's.
    if (message.type() == u"error")
        emit link.didMessageSendFailure(message);
    else if (Receipt::isXMPPReceiptHasReadResp(message))
        emit link.didReceiveHasReadResponse(Receipt::createFromXMPPMessage(message));
    else if (Receipt::isXMPPMessageSendSuccessResp(message))
        emit link.didMessageSendSuccess(Receipt::createFromXMPPMessage(message));
    else if (Receipt::isXMPPReceiptHasDeliveredResp(message))
        emit link.didReceiveHasDeliveredResponse(Receipt::createFromXMPPMessage(message));
    else
        return message.type() == u"chat" ? fromPerson(message) : fromGroup(message);
    return {};
}

std::optional<XMPPChatdata> ChatReceiver::fromPerson(const XMPPElement &message)
{
    if (isChatStateMessage(message))
        emit link.chatStateDidChanged(message.from().bare(), XMPPManager::remoteChatStateFromMessage(message));
    if (!message.has("body") || isDuplicatedMessage(message))
        return {};
    XMPPChatdata chat = chatdata(message);
    chat.timestamp = madeDistinct(chat.timestamp);
    chat.isAnonymous = isAnonymousChat(message);
    if (chat.isAnonymous)
        chat.anonymousNick = message.from().resource();
    return chat;
}

std::optional<XMPPChatdata> ChatReceiver::fromGroup(const XMPPElement &message)
{
    if (!isGroupchatMessage(message) || !message.child("subject").text.isEmpty())
        return {};
    const XMPPJID from = message.from();
    if (message.child("body").text.isEmpty()) {
        if (from.isFull() && isChatStateMessage(message))
            emit link.chatStateDidChanged(from.resource() + '@' + link.myJID().domain(),
                                          XMPPManager::remoteChatStateFromMessage(message));
        return {};
    }
    const bool isChatroom = message.child("roomtype").type() == u"chatroom";
    const bool isHistory = isChatroom && message.has("delay");
    if (!isHistory && isDuplicatedMessage(message))
        return {};
    XMPPChatdata chat = chatdata(message);
    chat.isGroup = true;
    chat.isChatroom = isChatroom;
    chat.anonymousNick = from.resource();
    return chat;
}

bool ChatReceiver::isDuplicatedMessage(const XMPPElement &message)
{
    const QString id = message.id();
    if (id.isEmpty())
        return false;
    if (recentIds.contains(id))
        return true;
    if (recentIds.size() == mostRecentIds)
        recentIds.removeFirst();
    recentIds.append(id);
    return false;
}

// Messages are shown by their times, and many may have the same, or one that was just given to the message before.
qint64 ChatReceiver::madeDistinct(qint64 timestamp)
{
    if (timestamp >= lastTimestamp && timestamp <= lastTimestamp + sameTimestampCount)
        return lastTimestamp + ++sameTimestampCount;
    sameTimestampCount = 0;
    lastTimestamp = timestamp;
    return timestamp;
}
