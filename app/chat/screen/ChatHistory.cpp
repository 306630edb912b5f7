#include "app/chat/screen/ChatHistory.h"

#include "app/chat/rows/Thumbnails.h"
#include "app/session/Application.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"

namespace {

CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

MessageModelPtr modelOf(const CPMessagePtr &message, bool isSoonSeen = true)
{
    const MessageModelPtr model = MessageModelManager::modelWithMessage(message);
    if (const QString path = model->thumbnail().localPath; isSoonSeen && !path.isEmpty())
        thumbnails::preload(path);
    return model;
}

bool isMissing(const CPChatFile &file) { return file.attachmentDownloadStatus >= CPAttachmentDownloadStatus::Failed; }

}

ChatHistory::ChatHistory(const ChatOpening &opening, ChatTable &table)
    : QObject(&table), queue(opening.chatter, opening.conversationType), table(table), delelgate(opening.delelgate)
{
    queue.run([queue = queue] { chat().conversations.conversationForChatter(queue.chatter, queue.type); });
    loadNewest(pageSize);
    observeEngine();
    connect(&People::shared(), &People::changed, this, &ChatHistory::nameAnew);
    connect(&table, &Scroller::scrolled, this, &ChatHistory::loadOlderIfNear);
    table.pulled = [this] {
        loadOlder();
        this->table.endRefresh();
    };
}

void ChatHistory::observeEngine()
{
    const auto reloadRow = [this](const CPMessagePtr &message) { table.reloadMessage(message); };
    connect(&chat(), &CPChatManager::didSendMessage, this, reloadRow);
    if (queue.type == CPMessageType::ChatRoom)
        connect(&chat(), &CPChatManager::didSendMessage, this, &ChatHistory::removeEcho);
    connect(&chat(), &CPChatManager::didFetchMessage, this, reloadRow);
    connect(&chat(), &CPChatManager::didMessageAttachmentsStatusChanged, this, reloadRow);
    connect(&chat(), &CPChatManager::didReceiveHasReadResponse, this, [this](const CPReceipt &receipt) {
        if (receipt.conversationId() == queue.id())
            table.reload();
    });
    connect(&chat(), &CPChatManager::didReceiveMessageId, this,
            [this](const QString &, const ConversationId &chatter, const CPError &error) {
                if (chatter != queue.id())
                    return;
                table.reload();
                emit refused(error);
            });
    connect(&chat(), &CPChatManager::didReceiveMessage, this, &ChatHistory::didReceiveMessage);
    connect(&chat(), &CPChatManager::didReceiveOfflineMessages, this, &ChatHistory::didReceiveOfflineMessages);
    connect(&chat(), &CPChatManager::didReceiveCmdMessage, this, [this](const CPMessagePtr &message) {
        if (message->conversationId() == queue.id())
            hints::showText(text("receiveCmd"));
    });

    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::insertCallMessage, this, [this](const CPMessagePtr &record) {
        if (record->conversationId() == queue.id())
            addSentMessage([record] { return record; });
    });
    connect(&notifications, &Notifications::EnterForegroundActivateSpeaker, this, &ChatHistory::catchUp);
}

// Loading

void ChatHistory::loadMessages(qint64 count, const CPMessagePtr &before, std::function<void(const Models &)> show)
{
    const auto load = [=, queue = queue] {
        const CPConversationPtr conversation = queue.conversation();
        // Paging by the id keeps messages of the same millisecond.
        const QList<CPMessagePtr> page = !conversation ? QList<CPMessagePtr>()
            : before                                   ? conversation->loadNumbersOfMessages(count, before->messageId())
                     : conversation->loadNumbersOfMessages(count, std::numeric_limits<qint64>::max());
        Models models;
        for (const CPMessagePtr &message : page)
            models << modelOf(message, page.size() - models.size() <= pageSize);
        return models;
    };
    ++loads;
    queue.ask(load, this, [=, this](const Models &models) {
        QList<CPMessagePtr> messages;
        name(models);
        for (const MessageModelPtr &model : models) {
            downloadMessageAttachments(*model);
            messages << model->message;
        }
        hasOlder = models.size() == count;
        show(models);
        --loads;
        sendHasReadResponseForMessages(messages);
        loadOlderIfNear();
    });
}

void ChatHistory::loadNewest(qint64 count)
{
    loadMessages(count, nullptr, [this](const Models &models) {
        table.replace(models);
        emit firstPageShown();
    });
}

void ChatHistory::loadOlder()
{
    if (hasOlder && loads == 0)
        loadMessages(pageSize, table.rows().oldest(), [this](const Models &models) { table.prepend(models); });
}

void ChatHistory::loadOlderIfNear()
{
    if (table.isNearTop())
        loadOlder();
}

QString ChatHistory::nameOf(const QString &username) const
{
    const QString given = delelgate.nickNameWithChatter ? delelgate.nickNameWithChatter(username) : QString();
    return given.isEmpty() || given == username ? People::shared().nameOf(username) : given;
}

void ChatHistory::name(const Models &models)
{
    QStringList usernames;
    for (const MessageModelPtr &model : models)
        usernames << model->username;
    People::shared().want(usernames);
    for (const MessageModelPtr &model : models) {
        const QString picture = People::shared().pictureOf(model->username);
        model->headImageURL =
            picture.isEmpty() && delelgate.avatarWithChatter ? delelgate.avatarWithChatter(model->username) : picture;
        model->nickName = nameOf(model->username);
    }
}

ChatHistory::Models ChatHistory::shownModels() const
{
    Models shown;
    for (int row = 0; row < table.rows().size(); ++row)
        if (const MessageModelPtr &model = table.rows()[row].model)
            shown << model;
    return shown;
}

void ChatHistory::nameAnew()
{
    name(shownModels());
    table.reload();
}

void ChatHistory::downloadMessageAttachments(const MessageModel &model)
{
    if (isMissing(model.thumbnail()))
        fetchThumbnail(model.message);
    else if (model.type == CPMessageBodyType::Voice && isMissing(model.file()))
        fetchVoice(model.message);
}

void ChatHistory::fetchThumbnail(const CPMessagePtr &message, const std::function<void()> &otherwise)
{
    chat().asyncFetchMessageThumbnail(message, {}, this, [=, this](const CPMessagePtr &, const CPOutcome &error) {
        if (error && isSeen() && otherwise)
            otherwise();
        else if (error && isSeen())
            hints::showText(text("message.thumImageFail"));
        table.reloadMessage(message);
    });
}

void ChatHistory::fetchVoice(const CPMessagePtr &message) { chat().asyncFetchMessage(message); }

// Coming and going

void ChatHistory::addSentMessage(std::function<CPMessagePtr()> send)
{
    queue.ask([send] { return modelOf(send()); }, this,
              [this](const MessageModelPtr &model) {
                  add(model);
                  table.scrollViewToBottom(true);
              });
}

void ChatHistory::add(const MessageModelPtr &model)
{
    name({model});
    sendHasReadResponseForMessages({model->message});
    const ChatRows &rows = table.rows();
    const bool isLate = rows.size() > 0 && rows[rows.size() - 1].time > model->message->timestamp();
    if (!isLate || rows.find(model->message) >= 0)
        return table.append(model);
    late << model;
    if (late.size() == 1) // whatever came with it is on the queue already
        queue.ask([] { return true; }, this, [this](bool) { putLateInPlace(); });
}

// What was long on its way may be older than what was said since, and stands where the store has it.
void ChatHistory::putLateInPlace()
{
    const auto timeOf = [](const MessageModelPtr &model) { return model->message->timestamp(); };
    Models all = shownModels();
    if (hasOlder && !all.isEmpty()) // else it comes with its page
        late.removeIf([&](const MessageModelPtr &model) { return timeOf(model) < timeOf(all.first()); });
    all << std::exchange(late, {});
    std::ranges::stable_sort(all, {}, timeOf);
    table.replace(all);
}

void ChatHistory::resendMessage(const CPMessagePtr &message)
{
    // The state is looked at in its turn, so that two taps send once.
    const auto resend = [message] {
        using enum CPMessageDeliveryState;
        if (message->deliveryState() == Failed || message->deliveryState() == Pending)
            chat().asyncResendMessage(message);
        return message;
    };
    queue.ask(resend, this, [this](const CPMessagePtr &message) { table.reloadMessage(message); });
}

// The room may have told of the message before it was confirmed. That row comes by the queue too.
void ChatHistory::removeEcho(const CPMessagePtr &message)
{
    queue.ask([message] { return message->messageId(); }, this,
              [=, this](const QString &id) {
                  const auto isEcho = [&](const CPMessagePtr &other) {
                      return other != message && other->messageId() == id;
                  };
                  late.removeIf([&](const MessageModelPtr &model) { return isEcho(model->message); });
                  for (const CPMessagePtr &other : table.rows().messages())
                      if (isEcho(other))
                          table.remove(other);
              });
}

void ChatHistory::didReceiveMessage(const CPMessagePtr &message)
{
    if (message->conversationId() != queue.id())
        return;
    queue.ask([message] { return modelOf(message); }, this, [this](const MessageModelPtr &model) { add(model); });
    if (isSeen())
        queue.withConversation([message](CPConversation &conversation) { conversation.markMessage(*message, true); });
}

// They may be older than what was said since, so they are read from the store, in its order.
void ChatHistory::didReceiveOfflineMessages(const QList<CPMessagePtr> &messages)
{
    const auto count =
        std::ranges::count(messages, queue.id(), [](const CPMessagePtr &message) { return message->conversationId(); });
    if (count == 0)
        return;
    loadNewest(std::max<qint64>(pageSize, table.rows().messages().size() + count));
    if (isSeen())
        markAllMessagesAsRead();
}

void ChatHistory::removeMessage(const CPMessagePtr &message)
{
    const auto remove = [=, queue = queue] {
        const CPConversationPtr conversation = queue.conversation();
        // One that could not even be stored is only on the screen.
        return !conversation || conversation->removeMessage(message)
            || !conversation->loadMessageWithId(message->messageId());
    };
    ++loads; // the oldest row may be this one, and no page can be asked for from it
    queue.ask(remove, this, [=, this](bool isRemoved) {
        if (isRemoved)
            table.remove(message);
        else
            hints::showError(text("message.deleteFail"));
        --loads;
        loadOlderIfNear();
    });
}

void ChatHistory::removeAllMessages()
{
    const auto remove = [queue = queue] {
        const CPConversationPtr conversation = queue.conversation();
        return !conversation || conversation->removeAllMessages();
    };
    queue.ask(remove, this, [this](bool areRemoved) {
        if (!areRemoved)
            return hints::showError(text("message.deleteFail"));
        hasOlder = false;
        table.replace({});
    });
}

void ChatHistory::close()
{
    queue.run([queue = queue] { chat().conversations.removeConversationIfEmpty(queue.id()); });
}

// Reading

bool ChatHistory::isSeen() const { return !isInvisible && Application::instance().isActive(); }

void ChatHistory::setIsInvisible(bool invisible)
{
    isInvisible = invisible;
    // Later, as a photo that has waited with the chat covers it at once.
    QMetaObject::invokeMethod(this, &ChatHistory::catchUp, Qt::QueuedConnection);
}

void ChatHistory::catchUp()
{
    if (!isSeen())
        return;
    sendHasReadResponseForMessages(table.rows().messages());
    markAllMessagesAsRead();
}

void ChatHistory::markAllMessagesAsRead()
{
    queue.withConversation([](CPConversation &conversation) { conversation.markAllMessagesAsRead(true); });
}

bool ChatHistory::shouldAckMessage(const CPMessage &message, bool opened) const
{
    if (message.isGroup() || message.isReadAcked() || message.from() == message.account())
        return false;
    using enum CPMessageBodyType;
    const CPMessageBodyType type = messageBodyType(message.messageBodies().value(0));
    return opened || (type != Image && type != Video && type != Voice);
}

void ChatHistory::sendHasReadResponseForMessages(QList<CPMessagePtr> messages, bool opened)
{
    if (!isSeen())
        return;
    messages.removeIf([=, this](const CPMessagePtr &message) { return !shouldAckMessage(*message, opened); });
    for (const CPMessagePtr &message : messages)
        queue.run([message] { chat().sendReadAckForMessage(message); });
}
