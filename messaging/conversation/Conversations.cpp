/*
 * Keeps one shared object for each listed chatter in a table beside the store. A change usually
 * takes CPConversation::changing, writes the store, follows in the table and the message pool if
 * that worked, and unlocks before it emits its signals. Methods call one another while they hold
 * the lock, so the same thread must be able to take it again. Such inner calls pass append2Chat as
 * false, which keeps slots from running under the lock.
 */
#include "messaging/conversation/Conversations.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/message/CPMessagePool.h"
#include "messaging/store/DXDBManager.h"

namespace {

DXDBManager &store() { return DXDBManager::sharedInstance(); }
QString account() { return CPConfigManager::shareManager().loginAccount(); }

// Writes the row under the account signed in at this moment; false means that the store did not
// take it.
bool insertRow(const CPConversation &conversation)
{
    const CPConversationState state{conversation.enableUnreadMessagesCountEvent(), conversation.ext(), {}, 0};
    return store().conversations.insertConversation({conversation.chatter(), conversation.conversationType(), state},
                                                    account());
}

// Makes a new object at each call and does not list it. Look in the table first, under the lock,
// or one chatter ends up with two objects.
CPConversationPtr fetch(const ConversationId &chatter)
{
    const auto row = store().conversations.fetchConversationForChatter(chatter, account());
    return row ? std::make_shared<CPConversation>(*row) : nullptr;
}

// Whether the application is waiting to hear that this conversation's unread messages are gone.
bool hasUnreadToTell(const CPConversationPtr &conversation)
{
    return conversation && conversation->enableUnreadMessagesCountEvent() && conversation->unreadMessagesCount() > 0;
}

}

Conversations &Conversations::sharedInstance()
{
    static Conversations conversations;
    return conversations;
}

Conversations::Conversations()
{
    // Direct, so that the table is empty before the emit in the store returns. A queued call would
    // leave the conversations of the closed store visible until the event loop came round.
    connect(&store(), &DXDBManager::didClose, this, &Conversations::clear, Qt::DirectConnection);
}

void Conversations::clear()
{
    const std::lock_guard lock(CPConversation::changing);
    // Conversations that are still held elsewhere live on through their shared pointers; they are
    // just no longer found here.
    table = QHash<ConversationId, CPConversationPtr>();
}

CPConversationPtr Conversations::conversationForChatter(const QString &name, CPConversationType type, bool append2Chat)
{
    // The key is in lower case, while a new conversation below is made with the name as it was
    // given. "Bob" and "bob" therefore find the same entry.
    const ConversationId chatter(name.toLower(), type);
    if (name.isEmpty() || account().isEmpty())
        return nullptr;

    // Two threads that meet a new chatter at once get the same conversation.
    std::unique_lock lock(CPConversation::changing);
    if (CPConversationPtr known = conversationForChatter(chatter))
        return known;
    CPConversationPtr conversation = fetch(chatter);
    // Stays false for a conversation that was merely read back from the store. That one is listed
    // without didUpdateConversationList.
    const bool isNew = !conversation;
    if (isNew) {
        conversation = std::make_shared<CPConversation>(name, type);
        // One that could not be stored is not listed, so that the next message tries again: without its row it would
        // be gone after a restart, and its messages with it.
        if (!insertRow(*conversation))
            return conversation;
        // There may be messages of an earlier conversation with the chatter.
        conversation->refresh();
    }
    // The row may exist by now, but the table does not know the conversation. A later call with
    // append2Chat finds it through fetch() and lists it.
    if (!append2Chat)
        return conversation;
    table.change([&](auto &known) { known.insert(chatter, conversation); });
    // Unlocked before the signal, because a directly connected slot runs right here and may wait
    // for another thread that needs the lock.
    lock.unlock();
    if (isNew)
        emit didUpdateConversationList(conversations());
    return conversation;
}

QList<CPConversationPtr> Conversations::loadAllConversationsFromDatabaseWithAppend2Chat(bool append2Chat)
{
    // The store may still be open for a different account than the one signed in; its rows must
    // not get into the table.
    if (account().isEmpty() || store().loginAccount() != account())
        return {};
    std::unique_lock lock(CPConversation::changing);
    QList<CPConversationPtr> loaded;
    QHash<ConversationId, CPConversationPtr> next;
    for (const ConversationRow &row : store().conversations.fetchAllConversationsForAccount(account())) {
        // Whoever holds a conversation goes on with it.
        const CPConversationPtr known = conversationForChatter({row.chatter.toLower(), row.type});
        // The object in memory is kept and brought up to date, rather than replaced by a second
        // one for the same chatter.
        if (known)
            known->refresh();
        loaded << (known ? known : std::make_shared<CPConversation>(row));
        // A row without a chatter is still returned to the caller, but cannot be looked up and so
        // is not listed.
        if (!row.chatter.isEmpty())
            next.insert(loaded.last()->conversationId(), loaded.last());
    }
    // Replaces the table whatever append2Chat says; the flag decides about the signal alone.
    // Conversations without a row drop out here.
    table = next;
    lock.unlock();
    if (append2Chat)
        emit didUpdateConversationList(conversations());
    return loaded;
}

bool Conversations::insertConversationToDB(const CPConversationPtr &conversation, bool append2Chat)
{
    if (!conversation || conversation->chatter().isEmpty())
        return false;
    // One that is already listed counts as success, though nothing is written and the listed
    // object may be another than the one passed in.
    return conversationForChatter(conversation->conversationId())
        || insertConversationsToDB({conversation}, append2Chat) == 1;
}

int Conversations::insertConversationsToDB(const QList<CPConversationPtr> &conversations, bool append2Chat)
{
    std::unique_lock lock(CPConversation::changing);
    int added = 0;
    for (const CPConversationPtr &conversation : conversations) {
        const ConversationId &chatter = conversation->conversationId();
        // Looking in the table on each turn also catches repeats within the list: for A, A, B the
        // second A is skipped and the result is 2. A row that the store refuses is skipped too,
        // and the rest go on.
        if (chatter.isEmpty() || conversationForChatter(chatter) || !insertRow(*conversation))
            continue;
        // The caller's own object is listed, not a copy, so both sides see later changes.
        table.change([&](auto &known) { known.insert(chatter, conversation); });
        ++added;
    }
    lock.unlock();
    if (added > 0 && append2Chat)
        emit didUpdateConversationList(this->conversations());
    return added;
}

bool Conversations::removeConversationByChatter(const ConversationId &chatter, bool deleteMessages, bool append2Chat)
{
    // Asked before remove(), which takes the conversation out of the table. Without this, removing
    // an unlisted one would announce a list that has not changed.
    const bool isListed = bool(conversationForChatter(chatter));
    if (chatter.isEmpty() || !remove({chatter}, deleteMessages, append2Chat))
        return false;
    if (isListed && append2Chat)
        emit didUpdateConversationList(conversations());
    return true;
}

int Conversations::removeConversationsByChatters(const QList<ConversationId> &chatters, bool deleteMessages,
                                                 bool append2Chat)
{
    if (!remove(chatters, deleteMessages, append2Chat))
        return 0;
    if (append2Chat)
        emit didUpdateConversationList(conversations());
    // The number of chatters asked for, including those that had no conversation.
    return int(chatters.size());
}

// Shared by the removals of named chatters. It tells of the unread count itself but leaves the
// change of the list to its callers. If the store refuses, table and pool stay as they were.
bool Conversations::remove(const QList<ConversationId> &chatters, bool deleteMessages, bool append2Chat)
{
    std::unique_lock lock(CPConversation::changing);
    if (!store().conversations.deleteConversationForChatters(chatters, deleteMessages, account()))
        return false;
    bool hadUnread = false;
    for (const ConversationId &chatter : chatters) {
        const CPConversationPtr removed = table.change([&](auto &known) { return known.take(chatter); });
        // The count only changes when the messages go as well. take() gives null for an unlisted
        // chatter, which hasUnreadToTell() accepts.
        hadUnread |= deleteMessages && hasUnreadToTell(removed);
        if (deleteMessages)
            CPMessagePool::removeAllMessagesForChatter(chatter);
    }
    lock.unlock();
    if (append2Chat && hadUnread)
        emit didUnreadMessagesCountChanged();
    return true;
}

bool Conversations::removeConversationIfEmpty(const ConversationId &chatter)
{
    // Held over both the check and the removal, so that a message filed under the same lock cannot
    // arrive between them. remove() takes the lock once more, and with both flags false it emits
    // nothing inside.
    std::unique_lock lock(CPConversation::changing);
    if (store().messages.fetchLatestMessageForChatter(chatter, account()) || !remove({chatter}, false, false))
        return false;
    lock.unlock();
    emit didUpdateConversationList(conversations());
    return true;
}

bool Conversations::removeAllConversationsWithDeleteMessages(bool deleteMessages, bool append2Chat)
{
    std::unique_lock lock(CPConversation::changing);
    if (!store().conversations.deleteAllConversationsForAccount(account(), deleteMessages))
        return false;
    // Locks again on the same thread. It comes after the store has agreed, so a failed deletion
    // leaves the table whole.
    clear();
    if (deleteMessages)
        CPMessagePool::clearPool();
    lock.unlock();
    // Told without looking for unread messages, unlike in remove().
    if (append2Chat && deleteMessages)
        emit didUnreadMessagesCountChanged();
    if (append2Chat)
        emit didUpdateConversationList(conversations());
    return true;
}

bool Conversations::removeAllMessagesByChatter(const ConversationId &chatter, bool append2Chat)
{
    std::unique_lock lock(CPConversation::changing);
    if (!store().messages.deleteAllMessagesForChatter(chatter, account()))
        return false;
    CPMessagePool::removeAllMessagesForChatter(chatter);
    const CPConversationPtr conversation = conversationForChatter(chatter);
    // Read before refresh(), which counts anew and would find the messages already deleted.
    const bool hadUnread = hasUnreadToTell(conversation);
    if (conversation)
        conversation->refresh();
    lock.unlock();
    if (append2Chat && hadUnread)
        emit didUnreadMessagesCountChanged();
    return true;
}

bool Conversations::insertMessageToDB(const CPMessagePtr &message, bool append2Chat)
{
    if (!message || message->isOfAnotherAccount())
        return false;
    message->groupSenderName.change([](QString &name) { name = name.toLower(); });
    // For a message to the signed-in account the other end is the sender, otherwise the receiver.
    // Signed in as ann, a message from bob to ann and one from ann to bob are both filed under
    // bob; one from bob to the group g1 goes under g1.
    message->conversationChatter = message->to() == account() ? message->from() : message->to();
    const CPConversationPtr conversation =
        conversationForChatter(message->conversationChatter(), message->messageType(), append2Chat);
    // There is no conversation when its name is empty or nobody is signed in, and then the message
    // is not stored.
    return conversation && conversation->insertMessage(message, append2Chat);
}

int Conversations::insertMessagesToDB(const QList<CPMessagePtr> &messages)
{
    const std::lock_guard lock(CPConversation::changing);
    QList<CPMessagePtr> filed;
    QSet<ConversationId> fresh;
    for (const CPMessagePtr &message : messages) {
        message->conversationChatter.change([](QString &name) { name = name.toLower(); });
        const ConversationId chatter = message->conversationId();
        // Left out of the count as well: of five messages, one of them without a chatter, four are
        // reported.
        if (chatter.isEmpty())
            continue;
        filed << message;
        // The conversation is stored first: without one a message would never be seen.
        if (!fresh.contains(chatter) && !conversationForChatter(chatter)) {
            // Passing false keeps the conversation out of the table until its messages are stored,
            // and keeps the signal from going out under the lock. The set spares further lookups
            // for the same chatter.
            conversationForChatter(chatter.name, chatter.type, false);
            fresh << chatter;
        }
    }
    // When this fails, the rows made above stay, but nothing new is listed.
    if (!store().messages.insertMessages(filed, account()))
        return 0;
    for (const ConversationId &chatter : fresh) {
        // Read again only now, so that the object starts from a store that already holds the new
        // messages. One whose row could not be written comes back as null and stays unlisted.
        const CPConversationPtr stored = fetch(chatter);
        if (stored && !conversationForChatter(chatter))
            table.change([&](auto &known) { known.insert(chatter, stored); });
    }
    return int(filed.size());
}

bool Conversations::insertMessagesToDB(const QList<CPMessagePtr> &messages, const QString &chatter, bool append2Chat)
{
    if (messages.isEmpty())
        return false;
    // The type of the first message decides for the whole list, so the messages must belong to one
    // conversation.
    const CPConversationPtr conversation =
        conversationForChatter(chatter, messages.first()->messageType(), append2Chat);
    return conversation && conversation->insertMessages(messages, append2Chat);
}

bool Conversations::updateMessageToDB(const CPMessagePtr &message)
{
    if (!message || !store().messages.replaceMessage(message, message->conversationChatter().toLower()))
        return false;
    CPMessagePool::addMessageToPool(message);
    const CPConversationPtr conversation =
        conversationForChatter(message->conversationChatter(), message->messageType());
    // The message itself has been written, so this is still a success.
    if (!conversation)
        return true;
    // Counted anew, since the message may have been there before.
    conversation->refresh();
    if (!message->isRead() && conversation->enableUnreadMessagesCountEvent())
        emit didUnreadMessagesCountChanged();
    return true;
}

CPMessagePtr Conversations::loadMessageWithId(const QString &id)
{
    // One lock over the pool and the store, so that a message removed in between is not put back
    // into the pool.
    const std::lock_guard lock(CPConversation::changing);
    const CPMessagePtr known = CPMessagePool::messageWithMessageId(id);
    return known ? known : CPMessagePool::pooled(store().messages.fetchMessageForID(id));
}

void Conversations::changeMessageId(const CPMessagePtr &message, const QString &id)
{
    // A chat room that is entered again tells of its past, perhaps also of this message before that was confirmed.
    const CPMessagePtr echo = message->messageType() == CPMessageType::ChatRoom ? loadMessageWithId(id) : nullptr;
    // The same object means that the message has this id already. Another sender's message is left
    // alone, and the update below then settles whether the id is free.
    if (echo && echo != message && echo->groupSenderName() == message->groupSenderName())
        if (const CPConversationPtr room = conversationForChatter(message->conversationId()))
            room->removeMessage(echo);

    const std::lock_guard lock(CPConversation::changing);
    const QString old = message->messageId();
    // The row goes first: if it cannot take the new id, object and pool keep the old one.
    if (!store().messages.updateMessageForIDToNewID(old, id, message->account()))
        return;
    message->messageId = id;
    // The pool finds messages by id, so a pooled one is taken out under the old id and added under
    // the new. The object must carry the new id before that, as addMessageToPool() is given
    // nothing else. One that was not pooled stays out.
    if (CPMessagePool::messageWithMessageId(old)) {
        CPMessagePool::removeMessageWithMessageId(old);
        CPMessagePool::addMessageToPool(message);
    }
}

qint64 Conversations::loadTotalUnreadMessagesCountFromDatabase() const
{
    // Counted in the store, so conversations that are not in memory are included.
    return store().messages.unreadMessagesCount();
}

qint64 Conversations::unreadMessagesCountForConversation(const ConversationId &chatter) const
{
    return store().messages.unreadMessagesCountForChatter(chatter);
}

QList<CPMessagePtr> Conversations::searchMessagesWithCriteria(const QString &criteria,
                                                              const ConversationId &chatter) const
{
    // Runs without the lock, so that other threads can go on filing messages during a long search.
    QList<CPMessagePtr> found = store().messages.searchMessagesWithCriteria(criteria, chatter);
    QStringList ids;
    for (const CPMessagePtr &message : found)
        ids << message->messageId();
    // What was removed during the search must not come back through the pool.
    const std::lock_guard lock(CPConversation::changing);
    const QSet<QString> left = store().messages.storedAmong(ids);
    found.removeIf([&](const CPMessagePtr &message) { return !left.contains(message->messageId()); });
    return CPMessagePool::handleMessagesFromDB(found);
}

void Conversations::saveMessageDownloadStatus(const CPMessagePtr &message, bool fullDownload,
                                              CPAttachmentDownloadStatus status)
{
    // Else an account that is left between the two finds nothing to settle, and its store closed before it is written.
    const std::lock_guard lock(CPConversation::changing);
    message->messageBodies.change([&](CPMessageBodies &bodies) {
        for (CPMessageBody &body : bodies) {
            // Without a small picture the state goes to the file itself, even when no full
            // download was asked for.
            CPChatFile *thumbnail = fullDownload ? nullptr : thumbnailOf(body);
            if (CPChatFile *file = thumbnail ? thumbnail : fileOf(body))
                file->attachmentDownloadStatus = status;
        }
    });
    if (status != CPAttachmentDownloadStatus::Downloading)
        message->updateMessageBodiesToDB();
}

void Conversations::changeAllDeliveringMessageToFailed()
{
    const std::lock_guard lock(CPConversation::changing);
    // The pool supplies the messages to settle, so it may be emptied only afterwards, and the
    // store must still be open.
    for (const CPMessagePtr &message : CPMessagePool::allCachedMessages())
        message->updateMessageStatusFailedToDB();
    CPMessagePool::clearPool();
}
