#pragma once

#include "messaging/base/Shared.h"
#include "messaging/people/CPBuddy.h"
#include "messaging/xmpp/XMPPManager.h"

/// One entry of the roster, as the server has it.
struct XMPPBuddyData {
    /// Without a user name when its address is of no user of this application.
    CPBuddy buddy;
    QString nickname = {};
    QStringList groups = {};

    /// Whether the contact was heard of since the login: the service does not say when somebody has gone. Of several
    /// devices the one of the highest priority counts. The time is in milliseconds since 1970.
    bool isOnline = false;
    QString resource = {};
    int priority = 0;
    qint64 lastResourceUpdateTime = 0;
};

/// The roster and presence subscriptions on the link (RFC 6121, with the versions of XEP-0237), in user names. Its
/// signals are sent from "xmpp_queue".
///
/// Who accepts a request asks back with a marker, which the first asker approves without being asked.
class XMPPRoster : public QObject
{
    Q_OBJECT

public:
    explicit XMPPRoster(XMPPManager &link);
    ~XMPPRoster() override;

    /// 1031 while one is under way. With the empty version the server sends all.
    CPOutcome fetchRoster(const QString &version);

    /// User names by group. "default" has those whom the last full roster had in none.
    using Groups = QMap<QString, QStringList>;
    Groups buddyGroupList() const { return groups(); }
    /// Nothing for somebody who is neither in the roster nor was heard of.
    std::optional<XMPPBuddyData> buddyData(const QString &username) const;
    void clear();

    // Each is false without a connection. None is answered but by the events below.
    bool addUser(const QString &username, const QStringList &groups, const QString &reason);
    bool removeUser(const QString &username);
    bool unsubscribePresenceFromUser(const QString &username) { return sendPresence("unsubscribe", username); }
    bool acceptPresenceSubscriptionRequestFrom(const QString &username, bool addToRoster);
    bool rejectPresenceSubscriptionRequestFrom(const QString &username)
    {
        return sendPresence("unsubscribed", username);
    }

signals:
    // A fetch ends with one of these. One that is refused or not answered counts as up to date after 60 seconds.
    void didPopulate(const QList<XMPPBuddyData> &entries, const QString &version);
    void isUpToDate(bool isConfirmed);
    void didLoseFetch();

    /// The version is null when the push names none.
    void didReceivePush(const XMPPBuddyData &entry, bool isRemoved, const QString &version);
    void didReceivePresenceSubscriptionRequest(const QString &username, const QString &message, bool hasMarker);
    void didRemovedByBuddy(const QString &username);
    /// A push has named a new group.
    void didUpdateGroupList(const XMPPRoster::Groups &groups);
    /// The entry is the contact's last.
    void didChangedOnlineStatus(bool isOnline, const XMPPBuddyData &entry);

private:
    void inTurn(std::function<void()> work);
    bool isOwn(const QString &username) const;
    bool sendItem(const XMPPElement &item);
    bool sendPresence(const QString &type, const QString &username, const std::optional<QString> &status = {});
    void didAnswerFetch(const XMPPElement &answer);
    bool takesPush(const XMPPElement &iq);
    void takePushed(const XMPPBuddyData &entry, bool isRemoved, const QString &version);
    void regroup(const QList<XMPPBuddyData> &entries);
    XMPPBuddyData keep(XMPPBuddyData entry);
    XMPPBuddyData heardOf(const QString &username, const QString &resource, int priority);
    void didReceivePresence(const XMPPElement &presence);

    XMPPManager &link;
    /// Lives on the link's queue, and is set for as long as a fetch is under way.
    Alarm *fetching;
    Shared<Groups> groups;
    Shared<QHash<QString, XMPPBuddyData>> known;
};
