#include "messaging/chat/Outbox.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/chat/Addressing.h"
#include "messaging/chat/Uploads.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/message/CPAnonymousHelper.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/xmpp/XMPPManager.h"

using namespace std::chrono_literals;

namespace {

// They mostly wait, so the number of cores is no measure.
constexpr int mostLanesAtOnce = 32;

DXDBManager &store() { return DXDBManager::sharedInstance(); }

// What sending and resending begin with.
CPOutcome stamp(const CPMessagePtr &message)
{
    const QString account = CPConfigManager::shareManager().loginAccount();
    if (account.isEmpty() || (message && message->isOfAnotherAccount()))
        return errors::ServerNotLogin;
    if (!message)
        return errors::MessageInvalidNULL;
    message->account = account;
    message->from = account;
    message->isRead = true;
    message->deliveryState = CPMessageDeliveryState::Delivering;
    if (!message->contains(CPMessageBodyType::Command))
        uploads::adjustMessageDirectoryForSendMessage(*message);
    return {};
}

void markFilesAsLocal(CPMessageBodies &bodies)
{
    for (CPMessageBody &body : bodies)
        for (CPChatFile *file : filesOf(body))
            file->attachmentDownloadStatus = CPAttachmentDownloadStatus::Succeeded;
}

}

Outbox::Outbox(ChatCore &chat) : chat(chat), confirmations(chat)
{
    pool.setObjectName("sendMessageQueue");
    pool.setMaxThreadCount(mostLanesAtOnce);
    const auto closed = [this] {
        if (isLinkReady.exchange(false))
            linkLost = Clock::now();
    };
    // At once, and again in its turn: the news of the link's return may still be on the queue before it.
    QObject::connect(&chat.link, &XMPPManager::streamDidClose, &chat, closed, Qt::DirectConnection);
    QObject::connect(&chat.link, &XMPPManager::streamDidClose, chat.queue.context(), closed);
    chat.addExtension(this);
}

CPOutcome Outbox::formatForSending(const CPMessagePtr &message)
{
    if (const CPOutcome error = stamp(message))
        return error;
    message->conversationChatter = message->to();
    message->timestamp = QDateTime::currentMSecsSinceEpoch();
    if (message->isGroup())
        message->groupSenderName = message->from();
    message->messageBodies.change(markFilesAsLocal);
    if (message->contains(CPMessageBodyType::Command))
        return {};

    const CPConversationPtr conversation =
        chat.conversations.conversationForChatter(message->to(), message->messageType());
    if (conversation)
        message->keepAfter(conversation->latestMessage());
    // One that is sent twice has its row already.
    if (conversation && (conversation->insertMessage(message, true) || store().messages.contains(*message)))
        return {};
    message->deliveryState = CPMessageDeliveryState::Failed;
    return conversation ? store().lastError().value_or(errors::OpenDatabaseFailed) : errors::InvalidUsernameNULL;
}

CPOutcome Outbox::formatForResending(const CPMessagePtr &message)
{
    // One that failed before it was stored would be gone when its chat is opened again.
    if (message && !message->contains(CPMessageBodyType::Command) && !store().messages.contains(*message))
        return formatForSending(message);
    if (const CPOutcome error = stamp(message))
        return error;
    message->updateMessageDeliveryStateToDB();
    message->updateMessageBodiesToDB();
    return {};
}

void Outbox::send(const CPMessagePtr &message, const CPChatProgress &progress, Done done)
{
    CPMessagePool::addMessageToPool(message);
    const Send send{message, progress, std::move(done), chat.session(), Clock::now(), networkLosses};
    lanes.run(message->to() + ' ' + QString::number(int(message->messageType())), [this, send] {
        if (const CPOutcome error = handOver(send))
            finish(send, error);
    });
}

CPOutcome Outbox::handOver(const Send &send)
{
    waitForLink(send, std::max(send.begun, linkLost.load()));
    if (!isLinkReady || send.session.stop_requested())
        return errors::ServerNotReachable;
    if (!CPMessagePool::messageWithMessageId(send.message->messageId())) // deleted while it waited
        return errors::TooManyOperationsCancelled;
    const std::shared_ptr<ICPChatCryptor> cryptor = chat.chatCryptor();
    if (const CPOutcome error = uploads::uploadMessage(send.message, send.progress, *cryptor, send.session))
        return error;
    const std::optional<WireMessage> wire = serializeChat(*send.message, fromInMessage(*send.message), *cryptor);
    if (!wire)
        return errors::MessageSendFailed;

    // An upload takes long enough for the link to go.
    waitForLink(send, Clock::now());
    const bool hadLink = isLinkReady;
    for (ChatExtension *extension : chat.extensions())
        extension->willSendTo({send.message->to(), send.message->messageType()});
    chat.queue.async([this, send, hadLink, data = chatdataOf(*wire)] {
        confirmations.send(data, send.session, hadLink, std::bind_front(&Outbox::finish, this, send));
    });
    return {};
}

void Outbox::waitForLink(const Send &send, Clock::Duration since)
{
    buffer.addMessageToBuffer(send.message, since + 60s - Clock::now(), [&] {
        const ChatCore::LoginState state = chat.loginState();
        return !isLinkReady && (state == ChatCore::LoginState::LoggingIn || chat.isLoggedIn())
            && !send.session.stop_requested() && send.networkLosses == networkLosses;
    });
}

QString Outbox::fromInMessage(const CPMessage &message) const
{
    if (!message.isAnonymous() && !message.isGroup())
        return message.from();
    const QString groupId =
        message.isAnonymous() ? CPAnonymousHelper::parseAnonymousChatter(message.to()).groupId : message.to();
    QString nick;
    for (ChatExtension *extension : chat.extensions())
        nick += extension->nickForAccount(message.from(), groupId);
    if (message.isAnonymous())
        return CPAnonymousHelper::generateChatterWithGroupID(groupId, nick);
    return nick.isEmpty() ? message.from() : nick;
}

void Outbox::finish(const Send &send, const CPOutcome &error, const QString &serverId)
{
    const CPMessagePtr &message = send.message;
    if (error)
        qCCritical(chirpa, "send meesage failed-- error: %s", qPrintable(error->description));
    // The state first: a row with the server's id that a crash left as failed would be resent as another message.
    message->deliveryState = error ? CPMessageDeliveryState::Failed : CPMessageDeliveryState::Delivered;
    message->updateMessageDeliveryStateToDB();
    if (!serverId.isEmpty())
        chat.conversations.changeMessageId(message, serverId);
    send.done(error);
}

void Outbox::linkIsBack()
{
    confirmations.resendMessagesIfNecessary();
    isLinkReady = chat.isConnected();
    if (isLinkReady)
        buffer.didAutoReconnectFinishedWithError({});
}

void Outbox::networkIsLost()
{
    ++networkLosses;
    buffer.didConnectionStateChanged(false);
}

void Outbox::didLogin()
{
    chat.queue.async([this] { linkIsBack(); });
}

void Outbox::clearMemory()
{
    buffer.clearAllBuffer();
    chat.queue.async([this] { confirmations.abandon(); });
}
