/*
 * Takes an incoming message from the link to the store, the application and the receipt. The
 * link's signal only piles up arrivals; one task on the queue for each arrival then reads, orders,
 * stores and tells its messages. A receipt goes out only after a message was stored or otherwise
 * dealt with, and is withheld on failure so that the server hands the message out again. Offline
 * messages that come before the offline buffer has finished go to that buffer instead of being
 * signalled one by one.
 */
#include "messaging/chat/Inbox.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/chat/Addressing.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/xmpp/XMPPManager.h"

#include <QDateTime>

namespace {

// Of all that has waited at the server, once there is a link.
constexpr std::chrono::seconds longestDelivery(60);

MessageTable &table() { return DXDBManager::sharedInstance().messages; }

bool isCommand(const CPMessage &message) { return message.contains(CPMessageBodyType::Command); }

// Whether a group's message is shown may depend on the events between two of them.
bool mayJoinOthers(const XMPPChatdata &data) { return data.isOfflineMessage && !data.isGroup; }

}

Inbox::Inbox(ChatCore &chat, ChatOptions &options, Acknowledgements &acknowledgements, Downloads &downloads)
    : chat(chat), options(options), acknowledgements(acknowledgements), downloads(downloads)
{
    QObject::connect(
        &chat.link, &XMPPManager::didReceiveMessage, &chat,
        [this](const XMPPChatdata &data) { didReceiveMessage(data); }, Qt::DirectConnection);
    QObject::connect(
        &chat.link, &XMPPManager::streamDidAuthenticate, &chat,
        [this] {
            linked = QDateTime::currentMSecsSinceEpoch();
            linkedSince = Clock::now();
        },
        Qt::DirectConnection);
}

void Inbox::didReceiveMessage(const XMPPChatdata &data)
{
    constexpr int mostTogether = 500;
    const std::stop_token session = chat.session();
    arrivals.change([&](QList<Arrival> &all) {
        // If 1200 messages from persons have waited at the server and come while the queue is
        // busy, they make arrivals of 500, 500 and 200; a group's message gets one of its own.
        // Each arrival has exactly one task, and its first message is added within the same change
        // of the list, so `takeFirst` finds an arrival and `chats` is never empty.
        if (all.isEmpty() || !mayJoinOthers(data) || !mayJoinOthers(all.last().chats.first())
            || all.last().session != session || all.last().chats.size() == mostTogether) {
            all << Arrival{{}, session};
            chat.queue.async([this] { receiveInTurn(arrivals.change([](auto &due) { return due.takeFirst(); })); });
        }
        all.last().chats << data;
    });
}

void Inbox::receiveInTurn(const Arrival &arrival)
{
    const XMPPChatdata &first = arrival.chats.first();
    const auto holdsBack = [&](ChatExtension *extension) {
        // An extension that holds the message back can have it received later through this
        // function, which owns a copy of the arrival.
        return extension->holdsBack(CPUsernameConverter::key2GroupId(first.fromJid),
                                    [=, this](bool isCertain) { receive(arrival, isCertain); });
    };
    if (!first.isGroup || first.isChatroom || std::ranges::none_of(chat.extensions(), holdsBack))
        receive(arrival);
}

// Whether the account is in the group of a message may be open; then the message is to come again.
void Inbox::receive(const Arrival &arrival, bool isCertain)
{
    QList<CPMessagePtr> messages;
    for (const XMPPChatdata &data : arrival.chats)
        messages << read(data);
    // The first speaks for all: a group's message is alone in its arrival, and messages from
    // persons are always shown.
    const bool isShown = !messages.first() || isJoined(*messages.first());
    if (arrival.session.stop_requested())
        return;
    const bool isBuffered = arrival.chats.first().isOfflineMessage
        && chat.offlineMessageBuffer.offlineMessageStatus() != CPOfflineMessageBuffer::Finished;
    const QSet<CPMessage *> stored = messages.size() > 1 ? storeTogether(messages, isBuffered) : QSet<CPMessage *>();
    for (int i = 0; i < messages.size() && !arrival.session.stop_requested(); ++i) {
        const CPMessagePtr &message = messages[i];
        const bool isKept = stored.contains(message.get());
        if (isKept)
            tell(message, isBuffered);
        // An unreadable message is confirmed too, or it would come again and again. For a group
        // the account is not in, `isCertain` decides: if false, the receipt is withheld and
        // nothing is stored.
        if (isKept || !message || (isShown ? take(message, isBuffered) : isCertain && keepUnseen(message)))
            chat.link.sendReceipt(arrival.chats[i]);
        else
            chat.link.withholdReceipt(arrival.chats[i]);
    }
}

CPMessagePtr Inbox::read(const XMPPChatdata &data) const
{
    const CPMessagePtr message = deserializeChat(wireMessageOf(data), *chat.chatCryptor());
    if (!message) {
        qCCritical(chirpa, "deseiralize chatdata failed:%s.", qPrintable(data.description()));
        return nullptr;
    }
    if (message->messageId().isEmpty())
        message->messageId = DirectoryUtils::generateTrimmedUUID();
    message->deliveryState = CPMessageDeliveryState::Delivered;
    // The time may be the sender's word.
    message->timestamp = std::min(message->timestamp(), QDateTime::currentMSecsSinceEpoch());
    return message;
}

// A message that waited at the server was written after what the account had sent before this link, and before what it
// has said since. It comes with the link: who claims later to have waited may want to have asked before the answer.
// What a chat room tells of its past may be older than anything.
void Inbox::keepOrder(CPMessage &message, CPConversation &conversation) const
{
    const CPMessagePtr latest = conversation.latestMessage();
    if (!latest || latest->timestamp() <= message.timestamp()
        || (message.isOfflineMessage() && message.messageType() == CPMessageType::ChatRoom))
        return;
    // Say the link was made at 10:00:00 and a waiting message is dated 9:50. If the latest is the
    // account's own from 10:00:05, the message is placed after the last one from others. If the
    // latest was delivered at 9:55, it is placed after that one.
    const bool hasWaited = message.isOfflineMessage() && Clock::now() - linkedSince.load() < longestDelivery;
    const qint64 said = latest->timestamp();
    const bool wasSentBefore = latest->deliveryState() == CPMessageDeliveryState::Delivered && said < linked;
    // Nothing was said in the future: then the clock has been set right.
    const bool isEarlier = !hasWaited || wasSentBefore || said > QDateTime::currentMSecsSinceEpoch();
    message.keepAfter(isEarlier ? latest : conversation.latestMessageFromOthers());
}

QSet<CPMessage *> Inbox::storeTogether(const QList<CPMessagePtr> &messages, bool isBuffered)
{
    QList<CPMessagePtr> kept = messages;
    kept.removeIf([](const CPMessagePtr &message) { return !message || isCommand(*message); });
    QHash<ConversationId, QList<CPMessagePtr>> byChatter;
    for (const CPMessagePtr &message : table().newAmong(kept))
        byChatter[message->conversationId()] << message;

    QSet<CPMessage *> stored;
    for (const auto &[chatter, fresh] : byChatter.asKeyValueRange()) {
        const CPConversationPtr conversation = chat.conversations.conversationForChatter(chatter.name, chatter.type);
        if (!conversation)
            continue;
        // Only the first is compared with the conversation; the others are not stored yet, so each
        // is placed after the one before it.
        keepOrder(*fresh.first(), *conversation);
        for (int i = 1; i < fresh.size(); ++i)
            fresh[i]->keepAfter(fresh[i - 1]);
        // What fails here is left out of the answer, and `receive` then tries those messages
        // singly with `take`.
        if (!conversation->insertMessages(fresh, true, !isBuffered))
            continue;
        for (const CPMessagePtr &message : fresh)
            stored << message.get();
    }
    return stored;
}

// Stores without a conversation and tells nobody. Commands and chat room messages are dropped but
// count as done, and so does a message that the table already holds, or its receipt would be
// withheld each time.
bool Inbox::keepUnseen(const CPMessagePtr &message)
{
    return message->messageType() == CPMessageType::ChatRoom || isCommand(*message)
        || table().insertMessage(message, message->conversationChatter(), message->account())
        || table().contains(*message);
}

bool Inbox::isJoined(const CPMessage &message) const
{
    return !message.isGroup() || std::ranges::any_of(chat.extensions(), [&](ChatExtension *extension) {
        return extension->isJoined(message.conversationChatter(), message.messageType());
    });
}

bool Inbox::take(const CPMessagePtr &message, bool isBuffered)
{
    if (isCommand(*message)) {
        // A command that an extension takes ends its way here: it is confirmed, but the
        // application is not told.
        if (std::ranges::any_of(chat.extensions(), [&](ChatExtension *it) { return it->takesCommand(message); }))
            return true;
    } else {
        const CPConversationPtr conversation =
            chat.conversations.conversationForChatter(message->conversationChatter(), message->messageType());
        if (!conversation)
            return false;
        keepOrder(*message, *conversation);
        // A failed insert has two meanings: if the table holds the message, it came twice and is
        // confirmed without being told again; if not, storing failed and it must come again.
        if (!conversation->insertMessage(message, true, !isBuffered))
            return table().contains(*message);
    }
    tell(message, isBuffered);
    return true;
}

void Inbox::tell(const CPMessagePtr &message, bool isBuffered)
{
    CPOfflineMessageBuffer &buffer = chat.offlineMessageBuffer;
    // A message that is not buffered while the buffer is still open did not wait at the server, so
    // it ends the offline phase.
    if (isBuffered)
        buffer.startReceiveOfflineMessage(message, isCommand(*message));
    else if (buffer.offlineMessageStatus() != CPOfflineMessageBuffer::Finished)
        buffer.manualFinishedReceiveOfflineMessage();

    // A group's message gets no such answer, nor does one that the account wrote itself.
    if (options.shouldSendDeliveryNotification() && !message->isGroup() && message->from() != message->account())
        acknowledgements.sendHasDeliveredResponseForMessage(message);
    if (!isBuffered)
        emitLater(&chat, isCommand(*message) ? &ChatCore::didReceiveCmdMessage : &ChatCore::didReceiveMessage, message);
    using enum CPMessageBodyType;
    if (message->contains(Image) || message->contains(Video) || message->contains(Voice))
        downloads.addMessageToDownloadQueue(message);
}
