#pragma once

#include "messaging/chat/CPChatManager.h"
#include "messaging/contacts/BlockList.h"
#include "messaging/contacts/XMPPRoster.h"

#include <mutex>

using CPBuddiesResult = CPResult<QList<CPBuddy>>;

/// Contacts and the block list as the application uses them. Any thread may call. What has further forms below it
/// blocks; events come later, on the listener's thread. Lists of contacts hold only the valid ones.
class CPBuddyManager final : public QObject, private ChatExtension
{
    Q_OBJECT
    using Self = CPBuddyManager;

public:
    explicit CPBuddyManager(CPChatManager &chat);

    QList<CPBuddy> buddyList() const;
    /// Whether a request of the account's to somebody who is no contact waits for their answer.
    bool hasSendBuddyRequest(const QString &username) const;
    /// While one is under way, a second gives what is known.
    CPBuddiesResult fetchBuddyList();
    const Async<&Self::fetchBuddyList> asyncFetchBuddyList{this, &Self::didFetchedBuddyList};

    // These only send: the events tell what came of it.
    CPOutcome addBuddy(const QString &username, const QString &message, const QStringList &groups = {});
    /// Unless it is removed at the other end too, the account only stops following.
    CPOutcome removeBuddy(const QString &username, bool removeFromRemote);
    CPOutcome acceptBuddyRequest(const QString &username);
    CPOutcome rejectBuddyRequest(const QString &username);

    QStringList blockedList() const { return blocked.blockedList(); }
    CPResult<QStringList> fetchBlockedList();
    const Async<&Self::fetchBlockedList> asyncFetchBlockedList{this, &Self::didFetchBlockedList};
    CPOutcome blockBuddy(const QString &username, CPRelationship relationship);
    const Async<&Self::blockBuddy> asyncBlockBuddy{this, &Self::didBlockBuddy};
    CPOutcome unblockBuddy(const QString &username);
    const Async<&Self::unblockBuddy> asyncUnblockBuddy{this, &Self::didUnblockBuddy};

    // Older forms. The service has neither nicknames for contacts nor groups of them to show.
    CPOutcome addBuddyWithNickname(const QString &username, const QString & /*nickname*/, const QString &message,
                                   const QStringList &groups = {})
    {
        return addBuddy(username, message, groups);
    }
    const Async<&Self::fetchBlockedList> &asyncFetchBlockList = asyncFetchBlockedList;
    XMPPRoster::Groups buddyGroupList() const { return {}; }

signals:
    void didReceiveBuddyRequest(const QString &username, const QString &message);
    void didAcceptedByBuddy(const QString &username);
    void didRejectedByBuddy(const QString &username);
    /// The contact is mutual now.
    void didAcceptBuddySucceed(const QString &username);
    void didRemovedByBuddy(const QString &username);
    void didUpdateBuddyList(const QList<CPBuddy> &all, const QList<CPBuddy> &changed, bool isAdd);
    void didFetchedBuddyList(const CPBuddiesResult &all);

    void didUpdateBlockedList(const QStringList &usernames);
    void didBlockBuddy(const CPOutcome &error, const QString &username, CPRelationship relationship);
    void didUnblockBuddy(const CPOutcome &error, const QString &username);

private:
    void willConnect() override { loadAllBuddiesFromDatabase(); }
    void loadFromStore() override { loadAllBuddiesFromDatabase(); }
    void didLogin() override;
    void didReconnect() override { didLogin(); }
    void clearMemory() override;

    void loadAllBuddiesFromDatabase();
    /// Also when it could not be fetched: then nobody is told that it is empty.
    void didFetchBlockedList(const CPResult<QStringList> &) { emit didUpdateBlockedList(blockedList()); }
    CPOutcome send(const QString &username, const std::function<bool()> &stanzas);

    // On "chat_queue", with the lock held.
    void didPopulate(const QList<XMPPBuddyData> &entries, const QString &version);
    void isUpToDate(bool isConfirmed);
    void didReceivePush(const XMPPBuddyData &entry, bool isRemoved, const QString &version);
    void didChange(const CPBuddy &before, const CPBuddy &now);
    void didReceiveRequest(const QString &username, const QString &message, bool hasMarker);
    void didLose(const QString &username);
    std::optional<CPBuddy> known(const QString &username) const;
    void keep(const CPBuddy &buddy);
    void drop(const CPBuddy &buddy);

    CPChatManager &chat;
    XMPPRoster roster{chat.link};
    BlockList blocked{chat};
    /// Held while memory and store change together.
    std::mutex changing;
    /// In every state.
    Shared<QList<CPBuddy>> buddies;
    /// Whether the store holds all that the server has had on this stream; only then is a push's version true of it.
    bool isCurrent = false;
};
