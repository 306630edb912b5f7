#include "messaging/chat/Inbox.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/chat/Addressing.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/xmpp/XMPPManager.h"

#include <QDateTime>

namespace {

MessageTable &table() { return DXDBManager::sharedInstance().messages; }

bool isStored(const CPMessage &message) { return !table().storedAmong({message.messageId()}).isEmpty(); }

/// A message that waited has the server's time and one that did not has this machine's; that must not swap them.
void keepOrder(CPMessage &message, CPConversation &conversation)
{
    constexpr qint64 mostAhead = 60'000;
    if (const CPMessagePtr latest = conversation.latestMessage();
        message.isGroup() || !latest || latest->timestamp() <= message.timestamp())
        return;
    const CPMessagePtr before = conversation.latestMessageFromOthers();
    if (before && before->timestamp() < QDateTime::currentMSecsSinceEpoch() + mostAhead)
        message.timestamp = std::max(message.timestamp(), before->timestamp());
}

}

Inbox::Inbox(ChatCore &chat, ChatOptions &options, Acknowledgements &acknowledgements, Downloads &downloads)
    : chat(chat), options(options), acknowledgements(acknowledgements), downloads(downloads)
{
    // The account may be left while the message waits for its turn.
    const auto arrived = [this, &chat](const XMPPChatdata &data) {
        chat.queue.async([this, &chat, data, session = chat.session()] {
            if (!session.stop_requested() && didReceiveMessage(data, session))
                chat.link.sendReceipt(data);
        });
    };
    QObject::connect(&chat.link, &XMPPManager::didReceiveMessage, &chat, arrived, Qt::DirectConnection);
}

bool Inbox::didReceiveMessage(const XMPPChatdata &data, const std::stop_token &session)
{
    const CPMessagePtr message = deserializeChat(wireMessageOf(data), *chat.chatCryptor());
    if (!message) {
        qCCritical(chirpa, "deseiralize chatdata failed:%s.", qPrintable(data.description()));
        return true;
    }
    if (message->messageId().isEmpty())
        message->messageId = DirectoryUtils::generateTrimmedUUID();
    message->deliveryState = CPMessageDeliveryState::Delivered;
    const bool isShown = isJoined(*message);
    if (session.stop_requested())
        return false;
    if (isShown)
        return take(message);
    return data.isChatroom || message->contains(CPMessageBodyType::Command)
        || table().insertMessage(message, message->conversationChatter(), message->account()) || isStored(*message);
}

bool Inbox::isJoined(const CPMessage &message) const
{
    return !message.isGroup() || std::ranges::any_of(chat.extensions(), [&](ChatExtension *extension) {
        return extension->isJoined(message.conversationChatter(), message.messageType());
    });
}

bool Inbox::take(const CPMessagePtr &message)
{
    const bool isBuffered = message->isOfflineMessage()
        && chat.offlineMessageBuffer.offlineMessageStatus() != CPOfflineMessageBuffer::Finished;
    const bool isCommand = message->contains(CPMessageBodyType::Command);
    if (isCommand) {
        if (std::ranges::any_of(chat.extensions(), [&](ChatExtension *it) { return it->takesCommand(message); }))
            return true;
    } else {
        const CPConversationPtr conversation =
            chat.conversations.conversationForChatter(message->conversationChatter(), message->messageType());
        if (!conversation)
            return false;
        keepOrder(*message, *conversation);
        if (!conversation->insertMessage(message, true, !isBuffered))
            return isStored(*message);
    }
    tell(message, isCommand, isBuffered);
    return true;
}

void Inbox::tell(const CPMessagePtr &message, bool isCommand, bool isBuffered)
{
    CPOfflineMessageBuffer &buffer = chat.offlineMessageBuffer;
    if (isBuffered)
        buffer.startReceiveOfflineMessage(message, isCommand);
    else if (buffer.offlineMessageStatus() != CPOfflineMessageBuffer::Finished)
        buffer.manualFinishedReceiveOfflineMessage();

    if (options.shouldSendDeliveryNotification() && !message->isGroup() && message->from() != message->account())
        acknowledgements.sendHasDeliveredResponseForMessage(message);
    if (!isBuffered)
        chat.announce(isCommand ? &ChatCore::didReceiveCmdMessage : &ChatCore::didReceiveMessage, message);
    using enum CPMessageBodyType;
    if (message->contains(Image) || message->contains(Video) || message->contains(Voice))
        downloads.addMessageToDownloadQueue(message);
}
