/*
 * Keeps the unread count and the latest message of a conversation in step with the store and the
 * message pool. Loaded pages pass from the store through the pool in show, and new messages are
 * stored first and then appended; both ways can advance the latest message. Inserting, marking as
 * read and removing hold the shared lock while rows and memory change, and tell of the unread
 * count after releasing it. Writes to the store pass account(), which is empty once somebody other
 * than the owner is signed in.
 */
#include "messaging/conversation/CPConversation.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/conversation/Conversations.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/store/DXDBManager.h"

using CPMessagePool::pooled;

namespace {

DXDBManager &store() { return DXDBManager::sharedInstance(); }
QString signedIn() { return CPConfigManager::shareManager().loginAccount(); }

// No message counts as time 0, so that a first message can take the place of none.
qint64 timeOf(const CPMessagePtr &message) { return message ? message->timestamp() : 0; }

void removeFiles(const CPMessagePtr &message)
{
    CPMessageBodies bodies = message->messageBodies();
    for (CPMessageBody &body : bodies) {
        for (const CPChatFile *file : filesOf(body))
            std::ranges::for_each(file->places(), DirectoryUtils::removeAttachment);
        // The played path of a voice message is removed in addition to the places of its files.
        if (const auto *voice = std::get_if<CPVoiceMessageBody>(&body))
            DirectoryUtils::removeAttachment(voice->playedPath());
    }
}

}

CPConversationPtr CPMessage::conversation() const
{
    const auto row = store().conversations.fetchConversationForChatter(conversationId(), account());
    // This is a new object made from the stored row, not the one in the list of conversations, so
    // later changes to either do not show in the other.
    return row ? std::make_shared<CPConversation>(*row) : nullptr;
}

// The owner is fixed here, while the chatter is put in lower case so that "Bob" and "bob" give the
// same key.
CPConversation::CPConversation(const QString &chatter, CPConversationType type, const CPConversationState &state)
    : owner(signedIn()), key(chatter.toLower(), type), tellsUnread(state.enableUnreadMessagesCountEvent),
      unread(state.unreadMessagesCount), fields(state.ext), latest(state.latestMessage)
{
}

QString CPConversation::account() const
{
    const QString current = signedIn();
    // With the owner "ann" and "bob" signed in this is empty; with no owner it is "bob".
    return owner.isEmpty() || owner == current ? current : QString();
}

void CPConversation::setExt(const QJsonObject &ext)
{
    fields = ext;
    store().conversations.updateConversationForChatter(key, ext, account());
}

void CPConversation::setEnableUnreadMessagesCountEvent(bool enable)
{
    // The exchange gives the former value, so the store is written only when the setting really
    // changes.
    if (tellsUnread.exchange(enable) != enable)
        store().conversations.updateConversationForChatter(key, enable, account());
}

CPMessagePtr CPConversation::loadMessageWithId(const QString &id)
{
    // The lookup by id is not told the account, so the owner is checked first. Nor is it told the
    // chatter: callers that change a message compare its conversation themselves.
    return account().isEmpty() ? nullptr : Conversations::sharedInstance().loadMessageWithId(id);
}

QList<CPMessagePtr> CPConversation::loadMessagesWithIds(const QStringList &ids)
{
    QList<CPMessagePtr> messages;
    for (const QString &id : ids)
        if (const CPMessagePtr message = loadMessageWithId(id))
            messages << message;
    return messages;
}

QList<CPMessagePtr> CPConversation::loadAllMessages()
{
    // The flag is raised before the lock is taken, so a second caller returns at once with nothing
    // instead of waiting to load the same messages again.
    if (loadsAll.exchange(true))
        return {};
    const std::lock_guard lock(changing);
    const QList<CPMessagePtr> messages = show(store().messages.fetchAllMessagesForChatter(key, account()));
    loadsAll = false;
    return messages;
}

QList<CPMessagePtr> CPConversation::loadNumbersOfMessages(qint64 count, qint64 before)
{
    const std::lock_guard lock(changing);
    return show(store().messages.fetchMessagesForChatter(key, before, count, account()));
}

QList<CPMessagePtr> CPConversation::loadNumbersOfMessages(qint64 count, const QString &beforeId)
{
    const std::lock_guard lock(changing);
    // The time limit is exclusive, so with the latest message at 5000 the page is asked for before
    // 5001 and includes it. The overload takes the lock again, which the recursive mutex allows.
    if (beforeId.isEmpty())
        return loadNumbersOfMessages(count, timeOf(latest()) + 1);
    const CPMessagePtr next = loadMessageWithId(beforeId);
    return next ? show(store().messages.fetchMessagesForChatter(key, *next, count, account())) : QList<CPMessagePtr>();
}

QList<CPMessagePtr> CPConversation::loadNumbersOfMessages(qint64 count, CPMessageBodyType kind, qint64 before)
{
    const std::lock_guard lock(changing);
    return show(store().messages.fetchMessagesForChatter(key, before, count, kind, account()));
}

QList<CPMessagePtr> CPConversation::show(const QList<CPMessagePtr> &loaded)
{
    const QList<CPMessagePtr> messages = CPMessagePool::handleMessagesFromDB(loaded);
    // Pages are oldest first, so the last message is the only candidate for the latest; a page of
    // old history leaves the latest as it is.
    if (!messages.isEmpty())
        takeAsLatest(messages.last());
    return messages;
}

void CPConversation::takeAsLatest(const CPMessagePtr &message)
{
    latest.change([&](CPMessagePtr &newest) {
        // At equal times the message that came later wins, so of two at 1000 the second becomes
        // the latest.
        if (timeOf(message) >= timeOf(newest))
            newest = message;
    });
}

CPMessagePtr CPConversation::latestMessageFromOthers()
{
    const std::lock_guard lock(changing);
    return pooled(store().messages.fetchLatestReceiveMessageForChatter(key, account()));
}

bool CPConversation::insertMessage(const CPMessagePtr &message, bool append2Chat, bool sendEvent)
{
    // A message of another conversation is refused here, whereas insertMessages assigns its
    // messages to this one.
    if (!message || message->conversationId() != key)
        return false;
    const QString user = account(), id = message->messageId();
    qCDebug(chirpaTrace, "begin insert message to chatter::%s, messageId::%s", qPrintable(key.name), qPrintable(id));
    std::unique_lock lock(changing);
    const auto insert = [&] { return store().messages.insertMessage(message, key.name, user); };
    // A disk that was busy or full may not be so a moment later.
    const bool stored = insert() || insert();
    if (stored && append2Chat)
        append(message);
    // Released before the list of conversations and the listeners are reached, so that neither
    // runs under the lock.
    lock.unlock();
    qCDebug(chirpaTrace, "end insert message with account::%s, to chatter::%s, messageId::%s, result::%s",
            qPrintable(user), qPrintable(key.name), qPrintable(id), stored ? "YES" : "NO");
    if (stored)
        makeKnown(append2Chat);
    if (stored && append2Chat && sendEvent)
        tellUnread();
    return stored;
}

bool CPConversation::insertMessages(const QList<CPMessagePtr> &messages, bool append2Chat, bool sendEvent)
{
    for (const CPMessagePtr &message : messages) {
        message->conversationChatter = key.name;
        message->messageType = key.type;
    }
    // The new ones have to be picked out before the insert, after which all of them would be in
    // the store.
    std::unique_lock lock(changing);
    // A copy of a stored message is neither counted again nor takes the place of the one that people hold.
    const QList<CPMessagePtr> shown = append2Chat ? store().messages.newAmong(messages) : QList<CPMessagePtr>();
    if (!store().messages.insertMessages(messages, key.name, account()))
        return false;
    const qint64 before = unread;
    for (const CPMessagePtr &message : shown)
        append(message);
    // With 3 unread, two new messages of which one is read give 4, and that is told; if both are
    // read, nothing is.
    const bool hasMoreUnread = unread != before;
    lock.unlock();
    makeKnown(append2Chat);
    if (hasMoreUnread && sendEvent)
        tellUnread();
    return true;
}

// This object may have been removed from the list while a message was on its way to it.
void CPConversation::makeKnown(bool append2Chat)
{
    Conversations &all = Conversations::sharedInstance();
    // Nothing is to be done while the list still holds this very object, or when the owner is not
    // signed in.
    if (all.conversationForChatter(key).get() == this || account().isEmpty())
        return;
    // Appending changed only this object, so its successor takes its count and latest message from
    // the store, where the message already is.
    if (const CPConversationPtr successor = all.conversationForChatter(key.name, key.type, append2Chat))
        successor->refresh();
}

// The caller holds the lock and has stored the message, so that memory never shows one that the
// store refused.
void CPConversation::append(const CPMessagePtr &message)
{
    CPMessagePool::addMessageToPool(message);
    takeAsLatest(message);
    if (!message->isRead())
        ++unread;
}

bool CPConversation::markAllMessagesAsRead(bool read)
{
    // Only marking as read can be skipped by the count; with 0 unread there may still be messages
    // to mark as unread.
    if (read && unread < 1)
        return false;
    {
        const std::lock_guard lock(changing);
        if (!store().messages.updateAllMessagesForChatter(key, read, account()))
            return false;
        // Marking as unread makes the count that of all stored messages of the chatter, so 12
        // messages give 12.
        unread = read ? 0 : store().messages.allMessagesCountForChatter(key);
        CPMessagePool::markAllMessagesForChatter(key, read);
    }
    tellUnread();
    return true;
}

bool CPConversation::markMessageWithId(const QString &id, bool read)
{
    {
        const std::lock_guard lock(changing);
        const CPMessagePtr message = loadMessageWithId(id);
        // The store is written last, after the checks have passed. A message already in the wanted
        // state answers false, and nothing is told.
        if (!message || message->conversationId() != key || message->isRead() == read
            || !store().messages.updateMessageForID(id, CPMessageFlag::Read, read, account()))
            return false;
        message->isRead = read;
        unread = store().messages.unreadMessagesCountForChatter(key);
    }
    tellUnread();
    return true;
}

bool CPConversation::updateMessageWithId(const QString &id, CPMessageFlag flag, bool on)
{
    // The read flag takes the way that also renews the unread count; the other flags do not affect
    // it.
    if (flag == CPMessageFlag::Read)
        return markMessageWithId(id, on);
    if (account().isEmpty())
        return false;
    if (const CPMessagePtr message = CPMessagePool::messageWithMessageId(id))
        message->tick(flag, on);
    return store().messages.updateMessageForID(id, flag, on, account());
}

bool CPConversation::removeMessage(const CPMessagePtr &message)
{
    // The message's own account is compared too, as a caller may still hold one from another
    // account.
    if (!message || message->conversationId() != key || account().isEmpty() || message->account() != account())
        return false;
    const QString id = message->messageId();
    bool isChanged = false;
    {
        const std::lock_guard lock(changing);
        if (!store().messages.deleteMessageForID(id, account()))
            return false;
        CPMessagePool::removeMessageWithMessageId(id);
        // The store is asked, since the message may be gone already or an outdated copy.
        const auto before = std::pair(unreadMessagesCount(), latestMessage());
        recount();
        // Removing an older message that was read leaves both values as they were, so listeners
        // are not told.
        isChanged = before != std::pair(unreadMessagesCount(), latestMessage());
    }
    // Last, so that a message that could not be removed keeps its files.
    removeFiles(message);
    if (isChanged)
        tellUnread();
    return true;
}

bool CPConversation::removeMessageWithId(const QString &id) { return removeMessage(loadMessageWithId(id)); }

int CPConversation::removeMessagesWithIds(const QStringList &ids)
{
    return int(std::count_if(ids.begin(), ids.end(), [this](const QString &id) { return removeMessageWithId(id); }));
}

bool CPConversation::removeAllMessages()
{
    const QString user = account();
    {
        const std::lock_guard lock(changing);
        // When the owner is not signed in, only the count in memory is cleared; the store is left
        // alone and the answer is false.
        if (!user.isEmpty()) {
            if (!store().messages.deleteAllMessagesForChatter(key, user))
                return false;
            CPMessagePool::removeAllMessagesForChatter(key);
            latest = nullptr;
        }
        unread = 0;
    }
    tellUnread();
    return !user.isEmpty();
}

qint64 CPConversation::loadUnreadMessagesCount()
{
    refresh();
    return unread;
}

void CPConversation::refresh()
{
    const std::lock_guard lock(changing);
    if (!account().isEmpty())
        recount();
}

// The caller holds the lock and has made sure of the account. Unlike takeAsLatest this can go back
// to an older message, as it must after the newest was removed.
void CPConversation::recount()
{
    latest = pooled(store().messages.fetchLatestMessageForChatter(key, account()));
    unread = store().messages.unreadMessagesCountForChatter(key);
}

void CPConversation::tellUnread() const
{
    if (tellsUnread)
        emit Conversations::sharedInstance().didUnreadMessagesCountChanged();
}
