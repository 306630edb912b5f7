/*
 * Keeps the account's contacts in memory and in the store in step with the server, and sends the
 * user's wishes about them. Signals of the roster are passed to the chat queue, where one handler
 * at a time, holding the lock, changes memory and table and then announces the result. Requests go
 * out through send() and return without waiting for the other side; fetchBuddyList() instead waits
 * under fetchKey until a handler signals it. A roster version is saved while isCurrent says that
 * the store has kept up.
 */
#include "messaging/contacts/CPBuddyManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/chat/Asking.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/xmpp/Addresses.h"

#include <QMetaMethod>

using enum CPBuddyFollowState;

namespace {

const QString fetchKey = "fetch_buddyList_action";

CPConfigManager &config() { return CPConfigManager::shareManager(); }
BuddyTable &table() { return DXDBManager::sharedInstance().buddies; }

// Without an address, a presence would be for everybody.
CPOutcome checkName(const QString &username)
{
    if (username.isEmpty())
        return errors::InvalidUsernameNULL;
    return addresses::ofUser(username).isEmpty() ? errors::InvalidUsername : CPOutcome();
}

}

CPBuddyManager::CPBuddyManager(CPChatManager &chat) : chat(chat)
{
    // What was said to one account is not for the next.
    const auto on = [this]<typename Sender, typename... Values>(Sender *sender, void (Sender::*signal)(Values...),
                                                                auto handler) {
        const auto pass = [=, this](Values... values) {
            // The session is taken while the signal is being sent and tested when the work runs.
            // The direct connection matters here: a queued one could take the session of the next
            // account.
            this->chat.queue.async([=, this, session = this->chat.session()] {
                const std::lock_guard lock(changing);
                if (!session.stop_requested())
                    std::invoke(handler, this, values...);
            });
        };
        connect(sender, signal, this, pass, Qt::DirectConnection);
    };
    on(&roster, &XMPPRoster::didPopulate, &Self::didPopulate);
    on(&roster, &XMPPRoster::isUpToDate, &Self::isUpToDate);
    on(&roster, &XMPPRoster::didReceivePush, &Self::didReceivePush);
    on(&roster, &XMPPRoster::didReceivePresenceSubscriptionRequest, &Self::didReceiveRequest);
    on(&roster, &XMPPRoster::didRemovedByBuddy, &Self::didLose);
    // Nobody will answer a fetch of a closed stream, so its waiter is woken with an error.
    on(&roster, &XMPPRoster::didLoseFetch,
       [](Self *self) { self->chat.semaphoreTracker.signal(fetchKey, asking::failure(errors::ServerNotReachable)); });
    // Until a fetch succeeds on the next stream, pushes are applied without saving their version.
    on(&chat.link, &XMPPManager::streamDidClose, [](Self *self) { self->isCurrent = false; });
    connect(&blocked, &BlockList::didUpdate, this, &Self::didUpdateBlockedList, Qt::QueuedConnection);
    chat.addExtension(this);
}

void CPBuddyManager::loadAllBuddiesFromDatabase()
{
    const std::lock_guard lock(changing);
    buddies = table().fetchBuddiesForLoginAccount(config().loginAccount());
}

void CPBuddyManager::didLogin()
{
    if (chat.options.isAutoFetchBuddyList())
        asyncFetchBuddyList();
}

void CPBuddyManager::clearMemory()
{
    // The table is left as it is, so loadAllBuddiesFromDatabase() can fill the memory again.
    const std::lock_guard lock(changing);
    buddies = QList<CPBuddy>();
    isCurrent = false;
    roster.clear();
    blocked.clear();
}

QList<CPBuddy> CPBuddyManager::buddyList() const
{
    QList<CPBuddy> valid = buddies();
    valid.removeIf([](const CPBuddy &buddy) { return !buddy.isValid(); });
    return valid;
}

bool CPBuddyManager::hasSendBuddyRequest(const QString &username) const
{
    const std::optional<CPBuddy> buddy = known(username);
    return buddy && buddy->followState == None && buddy->isPendingApproval;
}

CPBuddiesResult CPBuddyManager::fetchBuddyList()
{
    if (!chat.isLoggedIn())
        return {.error = errors::NotLogin};
    // The version lies in the settings file, and may have outlived the store.
    const QString version = buddies().isEmpty() ? QString() : config().rosterVersion();
    bool isSent = false;
    const auto send = [&] {
        const CPOutcome refusal = roster.fetchRoster(version);
        // Stays false when another fetch is under way, and the caller then gets the known list
        // instead of an error. A link that is down counts as sent, so ServerNotReachable reaches
        // the caller.
        isSent = !refusal || refusal->errorCode != errors::HasFetchedBuddyList.code;
        if (refusal)
            chat.semaphoreTracker.signal(fetchKey, asking::failure(*refusal));
    };
    const CPOutcome error = chat.semaphoreTracker.wait(fetchKey, asking::patience, send).error();
    if (!error || !isSent)
        return {buddyList()};
    qCWarning(chirpa, "--获取好友列表失败, error:%lli", error->errorCode);
    return {.error = error};
}

CPOutcome CPBuddyManager::send(const QString &username, const std::function<bool()> &stanzas)
{
    if (!chat.isLoggedIn())
        return errors::NotLogin;
    if (const CPOutcome refusal = checkName(username))
        return refusal;
    return stanzas() ? CPOutcome() : errors::ServerNotReachable;
}

CPOutcome CPBuddyManager::addBuddy(const QString &username, const QString &message, const QStringList &groups)
{
    return send(username, [&] { return roster.addUser(username, groups, message); });
}

CPOutcome CPBuddyManager::removeBuddy(const QString &username, bool removeFromRemote)
{
    return send(username, [&] {
        return removeFromRemote ? roster.removeUser(username) : roster.unsubscribePresenceFromUser(username);
    });
}

CPOutcome CPBuddyManager::acceptBuddyRequest(const QString &username)
{
    // True also asks for the other's presence, with a marker by which their didReceiveRequest()
    // can approve without asking them.
    return send(username, [&] { return roster.acceptPresenceSubscriptionRequestFrom(username, true); });
}

CPOutcome CPBuddyManager::rejectBuddyRequest(const QString &username)
{
    return send(username, [&] { return roster.rejectPresenceSubscriptionRequestFrom(username); });
}

CPResult<QStringList> CPBuddyManager::fetchBlockedList()
{
    return chat.isLoggedIn() ? blocked.fetch() : CPResult<QStringList>{.error = errors::NotLogin};
}

CPOutcome CPBuddyManager::blockBuddy(const QString &username, CPRelationship relationship)
{
    const QString name = username.toLower();
    if (const CPOutcome refusal = asking::checkLink(chat))
        return refusal;
    if (const CPOutcome refusal = checkName(name))
        return refusal;
    if (name == config().loginAccount())
        return errors::InsufficientPrivilege;
    // Names from an earlier stream do not count as existing; block() then reads the list first.
    return blocked.isKnown() && blockedList().contains(name) ? errors::Existed : blocked.block(name, relationship);
}

CPOutcome CPBuddyManager::unblockBuddy(const QString &username)
{
    if (const CPOutcome refusal = asking::checkLink(chat))
        return refusal;
    return username.isEmpty() ? errors::InvalidUsernameNULL : blocked.unblock(username.toLower());
}

std::optional<CPBuddy> CPBuddyManager::known(const QString &username) const
{
    const QList<CPBuddy> all = buddies();
    // Relies on contacts being equal when their usernames are, whatever their state; keep() and
    // drop() do so too.
    const qsizetype index = all.indexOf(CPBuddy{username});
    return index < 0 ? std::nullopt : std::optional(all[index]);
}

void CPBuddyManager::keep(const CPBuddy &buddy)
{
    buddies.change([&](QList<CPBuddy> &all) {
        if (const qsizetype index = all.indexOf(buddy); index < 0)
            all << buddy;
        else
            all[index] = buddy;
    });
    // With &= the row is written even if isCurrent is already false. One failed write turns it
    // false, and pushes save no version until a fetch restores it, so the next fetch asks from the
    // older version and can get the missed changes again.
    isCurrent &= table().replaceBuddy(buddy);
}

void CPBuddyManager::drop(const CPBuddy &buddy)
{
    if (buddies.change([&](QList<CPBuddy> &all) { return all.removeAll(buddy); }))
        isCurrent &= table().deleteBuddy(buddy);
}

void CPBuddyManager::didPopulate(const QList<XMPPBuddyData> &entries, const QString &version)
{
    QList<CPBuddy> all;
    for (const XMPPBuddyData &entry : entries)
        all << entry.buddy;
    buddies = all;
    // The version is saved after the rows are stored: the other way round, a failed write would
    // leave a version that claims contacts the store lacks. An empty roster saves none and
    // announces nothing.
    isCurrent = table().replaceAllBuddies(all, config().loginAccount());
    if (isCurrent && !all.isEmpty()) {
        config().setRosterVersion(version);
        emitLater(this, &Self::didUpdateBuddyList, buddyList(), buddyList(), true);
    }
    chat.semaphoreTracker.signal(fetchKey);
}

void CPBuddyManager::isUpToDate(bool isConfirmed)
{
    // False when the fetch ran out of time: isCurrent keeps its value, and the waiter still
    // succeeds with the known list.
    isCurrent |= isConfirmed;
    emitLater(this, &Self::didUpdateBuddyList, buddyList(), buddyList(), true);
    chat.semaphoreTracker.signal(fetchKey);
}

void CPBuddyManager::didReceivePush(const XMPPBuddyData &entry, bool isRemoved, const QString &version)
{
    const CPBuddy &now = entry.buddy;
    const std::optional<CPBuddy> before = known(now.username);
    if (isRemoved && before) {
        drop(now);
        // The event carries the contact as it was, since the pushed entry no longer shows its
        // state.
        emitLater(this, &Self::didUpdateBuddyList, buddyList(), QList{*before}, false);
    } else if (before) {
        didChange(*before, now);
    } else if (!isRemoved) {
        // Kept even when not valid, so that a later push has something to compare with.
        keep(now);
        if (now.isValid())
            emitLater(this, &Self::didUpdateBuddyList, buddyList(), QList{now}, true);
    }
    // Tested after the change, as a failed write in keep() or drop() may just have cleared the
    // flag.
    if (isCurrent && !version.isEmpty())
        config().setRosterVersion(version);
}

void CPBuddyManager::didChange(const CPBuddy &before, const CPBuddy &now)
{
    // Once the account has accepted, the other's approval follows by itself; the server tells each step.
    if (now.isValid()) {
        if (before.followState == Both)
            return;
        keep({now.username, Both});
        return emitLater(this, &Self::didAcceptBuddySucceed, now.username);
    }
    keep(now);
    // Pending before, neither pending nor subscribed now: a push of subscription "none" without
    // "ask" ends an open request, which is a rejection.
    if (before.isPendingApproval && !now.isPendingApproval && now.followState == None)
        emitLater(this, &Self::didRejectedByBuddy, now.username);
}

void CPBuddyManager::didReceiveRequest(const QString &username, const QString &message, bool hasMarker)
{
    // The marker is believed only of somebody whom the account has asked.
    const std::optional<CPBuddy> buddy = known(username);
    // Say bob was asked and accepts: his own request comes back with the marker while he is
    // pending or already To, so it is approved at once.
    if (hasMarker && buddy && (buddy->isPendingApproval || buddy->followState == To)) {
        keep({username, To});
        // False, because adding him again would send another marked request.
        roster.acceptPresenceSubscriptionRequestFrom(username, false);
        emitLater(this, &Self::didAcceptedByBuddy, username);
    } else if (isSignalConnected(QMetaMethod::fromSignal(&Self::didReceiveBuddyRequest))) {
        emitLater(this, &Self::didReceiveBuddyRequest, username, message);
    } else {
        chat.sendPromptKey("BUDDY_REQUEST_UNRECEIVED");
    }
}

void CPBuddyManager::didLose(const QString &username)
{
    if (!known(username)) // a stranger has nothing to end
        return;
    drop({username});
    emitLater(this, &Self::didRemovedByBuddy, username);
}
