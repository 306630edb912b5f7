/*
 * Tracks each message handed to the link until a receipt, a refusal, a deadline or the end of its
 * session settles it through its `done`. The link's signals are connected to the queue's context,
 * so the list of waits is touched in one place and has no lock. `failIf` takes out the lost ones
 * and sets the single alarm for the earliest deadline left. After a reconnection a message goes
 * out a second time, one for a chat room only once the extensions have been told of the room.
 */
#include "messaging/chat/Confirmations.h"

#include "messaging/chat/Addressing.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"

using namespace std::chrono_literals;

namespace {

constexpr auto patience = 120s;

// A code that is not listed keeps the general failure and is shown in its text: 503 ends it with
// "[503]." and a missing attribute, which `toInt` turns into 0, with "[0]."
CPError errorOf(int code)
{
    switch (code) {
    case 408: return errors::MessageContainSensitiveWords;
    case 406: return errors::InsufficientPrivilege;
    case 404: return errors::MessageReceiverNotFound;
    case 500: return errors::MessageFailedBeLimited;
    case 506: return errors::MessageFailedInBlacklist;
    }
    return {errors::MessageSendFailed.code, QString("%1 [%2].").arg(text(errors::MessageSendFailed.key)).arg(code)};
}

// Only the server and the receiver have a say about a message; anybody could guess its id.
bool hasASay(const XMPPJID &sender, const QString &toJid)
{
    const XMPPJID receiver(toJid);
    // A person's devices share an address, but so do the members of a group.
    const bool isMember =
        sender.isFull() && sender != receiver && !CPUsernameConverter::key2GroupId(receiver.bare()).isEmpty();
    // For a group, "room@host/anna" shares the bare address of "room@host" but differs as a whole,
    // so it is a member's and has no say; "room@host" itself has one.
    return sender.user().isEmpty() || (sender.bare() == receiver.bare() && !isMember);
}

QString receiverOf(const CPMessage &message)
{
    return chatdataOf({.to = message.to(), .type = message.messageType(), .isAnonymous = message.isAnonymous()}).toJid;
}

}

Confirmations::Confirmations(ChatCore &chat) : chat(chat)
{
    const QObject *queue = chat.queue.context();
    alarm.moveToThread(queue->thread());
    QObject::connect(&chat.link, &XMPPManager::didMessageSendSuccess, queue,
                     [this](const XMPPReceiptResp &receipt) { didMessageSendSuccess(receipt); });
    QObject::connect(&chat.link, &XMPPManager::didMessageSendFailure, queue,
                     [this](const XMPPElement &stanza) { didMessageSendFailure(stanza); });
    QObject::connect(&chat.link, &XMPPManager::streamDidClose, queue,
                     [this] { failIf(errors::ServerTimeout, [](const Wait &wait) { return wait.isSecondAttempt; }); });
}

void Confirmations::send(const XMPPChatdata &data, const std::stop_token &session, bool hadLink, Done done)
{
    if (data.isChatroom)
        sayAgainIn(data.toJid); // comes before what is new
    Wait wait{data, session, std::move(done)};
    const bool isSent = transmit(wait);
    if (session.stop_requested() && !isSent)
        return wait.done(errors::ServerNotReachable, {});
    if (!isSent && !(hadLink && chat.link.isReconnecting()))
        return wait.done(errors::ServerTimeout, {});
    waits << std::move(wait);
    // Every wait gets the same patience, so a new one is due last and an alarm that is already set
    // comes early enough.
    if (!alarm.isSet())
        setAlarm();
}

bool Confirmations::transmit(Wait &wait)
{
    // Set even when nothing goes out, since `send` may keep the message for the next link and the
    // alarm needs its deadline.
    wait.due = Clock::now() + patience;
    const bool isDeleted = !CPMessagePool::messageWithMessageId(wait.data.chatId);
    if (!isDeleted && !wait.session.stop_requested() && chat.link.sendMessage(wait.data))
        return true;
    // What is reported as failed must not arrive later.
    chat.link.withdrawMessage(wait.data.chatId);
    return false;
}

void Confirmations::resendMessagesIfNecessary()
{
    QSet<QString> rooms;
    failIf(errors::ServerTimeout, [&](Wait &wait) {
        // The first reconnection marks the message and sends it again; one already marked has had
        // both attempts and fails.
        if (std::exchange(wait.isSecondAttempt, true))
            return true;
        if (!wait.data.isChatroom)
            return !transmit(wait);
        wait.isOutside = true;
        wait.due = Clock::now() + patience;
        rooms << wait.data.toJid;
        return false;
    });
    for (const QString &room : rooms)
        workerPool()->start([=, this] {
            for (ChatExtension *extension : chat.extensions())
                extension->willSendTo({CPUsernameConverter::key2GroupId(room), CPMessageType::ChatRoom});
            // Back to the queue, where the waits belong. If `send` was faster, the flags are
            // cleared and this finds nothing to do.
            chat.queue.async([=, this] { sayAgainIn(room); });
        });
}

void Confirmations::sayAgainIn(const QString &room)
{
    failIf(errors::ServerTimeout, [&](Wait &wait) {
        // The order matters: the flag is cleared only for this room, and a message goes out only
        // if it was set, so a second call sends nothing twice.
        return wait.data.toJid == room && std::exchange(wait.isOutside, false) && !transmit(wait);
    });
}

void Confirmations::abandon()
{
    failIf(errors::ServerNotReachable, [](const Wait &wait) { return wait.session.stop_requested(); });
}

void Confirmations::didMessageSendSuccess(const XMPPReceiptResp &receipt)
{
    const auto found = std::ranges::find(waits, receipt.chatId, [](const Wait &wait) { return wait.data.chatId; });
    if (found == waits.end())
        return;
    // A server may confirm in the name of the account itself.
    if (const XMPPJID sender(receipt.fromJid);
        !hasASay(sender, found->data.toJid) && !hasASay(sender, found->data.fromJid))
        return;
    const Wait wait = waits.takeAt(found - waits.begin());
    const auto refusal = early.constFind(receipt.mid);
    const bool isRefused = refusal != early.cend() && hasASay(refusal->sender, wait.data.toJid);
    wait.done(isRefused ? CPOutcome(refusal->error) : CPOutcome(), receipt.mid);
    // While others wait the alarm stays, even if it was set for the one just taken: it then finds
    // nobody due, and `failIf` sets it for the next.
    if (waits.isEmpty())
        setAlarm();
}

void Confirmations::didMessageSendFailure(const XMPPElement &stanza)
{
    const QString id = stanza.id().count('_') == 1 ? stanza.id().section('_', 0, 0) : stanza.id();
    if (id.isEmpty() || !stanza.has("error"))
        return;
    const Refusal refusal{stanza.from(), errorOf(stanza.child("error").attribute("code").toInt())};
    const CPMessagePtr message = chat.conversations.loadMessageWithId(id);
    // The id may be the server's, unknown here until a receipt tells it as `mid`; the refusal is
    // kept for that moment.
    if (!message && !waits.isEmpty())
        early.insert(id, refusal);
    if (!message || message->from() != message->account() || !hasASay(refusal.sender, receiverOf(*message)))
        return;
    message->deliveryState = CPMessageDeliveryState::Failed;
    message->updateMessageDeliveryStateToDB();
    emitLater(&chat, &ChatCore::didReceiveMessageId, id, message->conversationId(), refusal.error);
    failIf(refusal.error, [&](const Wait &wait) { return wait.data.chatId == id; });
}

void Confirmations::failIf(const CPError &error, const std::function<bool(Wait &)> &isLost)
{
    // The list is emptied first, so a `done` that sends again adds to the new list and not to the
    // one being walked.
    for (Wait &wait : std::exchange(waits, {}))
        if (isLost(wait))
            wait.done(error, {});
        else
            waits << std::move(wait);
    setAlarm();
}

void Confirmations::setAlarm()
{
    if (waits.isEmpty()) {
        early.clear();
        return alarm.cancel();
    }
    alarm.set(std::ranges::min_element(waits, {}, &Wait::due)->due - Clock::now(),
              [this] { failIf(errors::ServerTimeout, [](const Wait &wait) { return wait.due <= Clock::now(); }); });
}
