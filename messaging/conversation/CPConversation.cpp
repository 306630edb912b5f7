#include "messaging/conversation/CPConversation.h"

#include "messaging/conversation/CPMessagePool.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/core/CPConfigManager.h"
#include "messaging/core/CPLogServer.h"
#include "messaging/store/DXDBManager.h"

#include <QFile>
#include <QFileInfo>

namespace {

DXDBManager &store() { return DXDBManager::sharedInstance(); }
QString account() { return CPConfigManager::shareManager().loginAccount(); }

qint64 timeOf(const CPMessagePtr &message) { return message ? message->timestamp() : 0; }

void removeFile(const QString &path)
{
    // A path that names a folder or a link is no attachment of ours.
    const QFileInfo file(path);
    if (path.isEmpty() || !file.exists())
        return;
    if (!file.isFile() || file.isSymLink() || !QFile::remove(path))
        qCWarning(chirpa, "remove file failed:%s.", qPrintable(path));
}

void removeFiles(const CPMessagePtr &message)
{
    CPMessageBodies bodies = message->messageBodies();
    for (CPMessageBody &body : bodies) {
        for (const CPChatFile *file : filesOf(body))
            removeFile(file->localPath);
    }
}

}

CPConversation::CPConversation(const QString &chatter, CPMessageType type, const CPConversationState &state)
    : name(chatter.toLower()), type(type), tellsUnread(state.enableUnreadMessagesCountEvent),
      unread(state.unreadMessagesCount), fields(state.ext), latest(state.latestMessage)
{
}

void CPConversation::setExt(const QJsonObject &ext)
{
    fields = ext;
    store().conversations.updateConversationForChatter(name, ext, account());
}

void CPConversation::setEnableUnreadMessagesCountEvent(bool enable)
{
    if (tellsUnread.exchange(enable) != enable)
        store().conversations.updateConversationForChatter(name, enable, account());
}

CPMessagePtr CPConversation::loadMessageWithId(const QString &id)
{
    if (id.isEmpty() || account().isEmpty())
        return nullptr;
    if (CPMessagePtr pooled = CPMessagePool::messageWithMessageId(id))
        return pooled;
    const CPMessagePtr stored = store().messages.fetchMessageForID(id);
    return stored ? CPMessagePool::handleMessagesFromDB({stored}).first() : nullptr;
}

QList<CPMessagePtr> CPConversation::loadMessagesWithIds(const QStringList &ids)
{
    QList<CPMessagePtr> messages;
    for (const QString &id : ids) {
        if (const CPMessagePtr message = loadMessageWithId(id))
            messages << message;
    }
    return messages;
}

QList<CPMessagePtr> CPConversation::loadAllMessages()
{
    if (loadsAll.exchange(true))
        return {};
    const QList<CPMessagePtr> messages = show(store().messages.fetchAllMessagesForChatter(name, account()));
    loadsAll = false;
    return messages;
}

QList<CPMessagePtr> CPConversation::loadNumbersOfMessages(qint64 count, qint64 before)
{
    return show(store().messages.fetchMessagesForChatter(name, before, count, account()));
}

QList<CPMessagePtr> CPConversation::loadNumbersOfMessages(qint64 count, const QString &beforeId)
{
    return loadNumbersOfMessages(count,
                                 beforeId.isNull() ? timeOf(latest()) + 1 : timeOf(loadMessageWithId(beforeId)));
}

QList<CPMessagePtr> CPConversation::loadNumbersOfMessages(qint64 count, CPMessageBodyType kind, qint64 before)
{
    return show(store().messages.fetchMessagesForChatter(name, before, count, kind, account()));
}

QList<CPMessagePtr> CPConversation::show(const QList<CPMessagePtr> &loaded)
{
    const QList<CPMessagePtr> messages = CPMessagePool::handleMessagesFromDB(loaded);
    if (!messages.isEmpty()) {
        latest.change([&](CPMessagePtr &newest) {
            if (timeOf(messages.last()) >= timeOf(newest))
                newest = messages.last();
        });
    }
    return messages;
}

CPMessagePtr CPConversation::latestMessageFromOthers()
{
    const CPMessagePtr message = store().messages.fetchLatestReceiveMessageForChatter(name, account());
    return message ? CPMessagePool::handleMessagesFromDB({message}).first() : nullptr;
}

bool CPConversation::insertMessage(const CPMessagePtr &message, bool append2Chat, bool sendEvent)
{
    if (!message || message->conversationChatter() != name)
        return false;
    {
        const std::lock_guard lock(changing);
        if (!store().messages.insertMessage(message, name, account()))
            return false;
        if (!append2Chat)
            return true;
        append(message);
    }
    if (sendEvent)
        tellUnread();
    return true;
}

bool CPConversation::insertMessages(const QList<CPMessagePtr> &messages, bool append2Chat)
{
    const qint64 before = unread;
    {
        const std::lock_guard lock(changing);
        for (const CPMessagePtr &message : messages)
            message->conversationChatter = name;
        if (!store().messages.insertMessages(messages, name, account()))
            return false;
        if (!append2Chat)
            return true;
        for (const CPMessagePtr &message : messages)
            append(message);
        // Some may have been there already.
        unread = store().messages.unreadMessagesCountForChatter(name);
    }
    if (unread != before)
        tellUnread();
    return true;
}

void CPConversation::append(const CPMessagePtr &message)
{
    CPMessagePool::addMessageToPool(message);
    latest.change([&](CPMessagePtr &newest) {
        if (timeOf(message) >= timeOf(newest))
            newest = message;
    });
    if (!message->isRead())
        ++unread;
}

bool CPConversation::markAllMessagesAsRead(bool read)
{
    if (read && unread < 1)
        return false;
    {
        const std::lock_guard lock(changing);
        if (!store().messages.updateAllMessagesForChatterToRead(name, read, account()))
            return false;
        unread = read ? 0 : store().messages.allMessagesCountForChatter(name);
        CPMessagePool::markAllMessagesForChatter(name, read);
    }
    tellUnread();
    return true;
}

bool CPConversation::markMessageWithId(const QString &id, bool read)
{
    {
        const std::lock_guard lock(changing);
        const CPMessagePtr message = loadMessageWithId(id);
        if (!message || message->conversationChatter() != name || message->isRead() == read
            || !store().messages.updateMessageForID(id, CPMessageFlag::Read, read))
            return false;
        message->isRead = read;
        unread = std::max<qint64>(unread + (read ? -1 : 1), 0);
    }
    tellUnread();
    return true;
}

bool CPConversation::updateMessageWithIdReadAcked(const QString &id, bool acked)
{
    if (account().isEmpty())
        return false;
    if (const CPMessagePtr message = CPMessagePool::messageWithMessageId(id))
        message->isReadAcked = acked;
    return store().messages.updateMessageForID(id, CPMessageFlag::ReadAcked, acked);
}

bool CPConversation::updateMessageWithIdDeliveredAcked(const QString &id, bool acked)
{
    if (account().isEmpty())
        return false;
    if (const CPMessagePtr message = CPMessagePool::messageWithMessageId(id))
        message->isDeliveredAcked = acked;
    return store().messages.updateMessageForID(id, CPMessageFlag::DeliveredAcked, acked);
}

bool CPConversation::removeMessage(const CPMessagePtr &message)
{
    if (!message || message->conversationChatter() != name || account().isEmpty())
        return false;
    const QString id = message->messageId();
    const bool wasRead = message->isRead();
    bool wasLatest = false;
    {
        const std::lock_guard lock(changing);
        if (!store().messages.deleteMessageForID(id))
            return false;
        CPMessagePool::removeMessageWithMessageId(id);
        if (!wasRead)
            unread = std::max<qint64>(unread - 1, 0);
        const CPMessagePtr newest = latest();
        wasLatest = newest && newest->messageId() == id;
        if (wasLatest)
            latest = store().messages.fetchLatestMessageForChatter(name, account());
    }
    // Last, so that a message that could not be removed keeps its files.
    removeFiles(message);
    if (wasLatest || !wasRead)
        tellUnread();
    return true;
}

bool CPConversation::removeMessageWithId(const QString &id)
{
    return removeMessage(loadMessageWithId(id));
}

int CPConversation::removeMessagesWithIds(const QStringList &ids)
{
    return int(std::count_if(ids.begin(), ids.end(), [this](const QString &id) { return removeMessageWithId(id); }));
}

bool CPConversation::removeAllMessages()
{
    const QString user = account();
    {
        const std::lock_guard lock(changing);
        if (!user.isEmpty()) {
            if (!store().messages.deleteAllMessagesForChatter(name, user))
                return false;
            CPMessagePool::removeAllMessagesForChatter(name);
            latest = nullptr;
        }
        unread = 0;
    }
    tellUnread();
    return !user.isEmpty();
}

void CPConversation::refresh()
{
    const std::lock_guard lock(changing);
    const CPMessagePtr newest = store().messages.fetchLatestMessageForChatter(name, account());
    latest = newest ? CPMessagePool::handleMessagesFromDB({newest}).first() : nullptr;
    unread = store().messages.unreadMessagesCountForChatter(name);
}

void CPConversation::tellUnread() const
{
    if (tellsUnread)
        emit Conversations::sharedInstance().didUnreadMessagesCountChanged();
}
