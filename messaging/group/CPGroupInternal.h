#pragma once

#include "messaging/config/XDHttpManager.h"
#include "messaging/group/XMPPMUC.h"
#include "messaging/group/XMPPRoom.h"

/// Whether the service has said that there is no such group; any other error leaves that open.
[[nodiscard]] inline bool isNoGroup(const CPOutcome &error)
{
    return error && error->description == u"service_resource_not_found";
}

/// What is done at the servers for one group or chat room, made for the occasion. Every operation blocks, and changes
/// what the group knows only when it has worked. None writes the store, and none goes on once the account was left. One
/// whose answer is missing has worked when the service shows what it was to bring about.
class CPGroupInternal
{
public:
    CPGroupInternal(XMPPMUC &rooms, CPGroupPtr group, bool isChatroom = false);

    /// Without a nickname, under the one that the account has there, or else its user name.
    CPOutcome joinWithNick(const QString &nickname = {});
    /// The same for an open group that the account is not in yet.
    CPOutcome joinAsNewMember(const QString &nickname);
    CPOutcome createGroup(const QString &subject, const QString &description, const CPGroupStyleSetting &setting,
                          const QString &nickname);
    CPOutcome exitGroup();
    CPOutcome destroyGroup();

    /// Each becomes a member at once; 1024 unless all did.
    CPOutcome invite(const QStringList &names, const QString &message);
    CPOutcome letIn(const QString &applicant);
    CPOutcome applyJoinGroupWithGroupSubject(const QString &groupname, const QString &message);
    CPOutcome removeOccupants(const QStringList &names);
    CPOutcome blockOccupants(const QStringList &names);
    CPOutcome unblockOccupants(const QStringList &names);
    /// For the account itself, which is no owner.
    CPOutcome setShieldGroup(bool isShielded);

    CPOutcome changeSubject(const QString &subject);
    CPOutcome changeDescription(const QString &description);

    // From the REST interface.
    CPOutcome fetchGroupInfoWithOccupants(bool withOccupants);
    CPOutcome fetchOccupantsList();
    // From the room.
    CPOutcome fetchGroupBans() { return fetchList("outcast", true); }
    CPOutcome fetchGroupOwner() { return fetchList("owner", true); }
    CPOutcome fetchRoomInfoWithOccupants(bool withOccupants);
    CPOutcome searchGroup();

    /// Asks the room for its owner if need be.
    CPResult<bool> isOwner();

private:
    CPOutcome ask(const char *action, const XMPPElement &iq, const asking::Terms &terms = {});
    CPOutcome changeAffiliation(const QString &affiliation, const QString &name, const XMPPElement &prelude = {});
    CPOutcome settled(const CPOutcome &error, const std::function<bool(const CPGroupInfo &now)> &isMade);
    CPOutcome addMember(const QString &name, const XMPPElement &invitation = {});
    CPOutcome changeBans(const char *action, bool isBanned, QStringList names);
    CPOutcome configure(const char *action, const QMap<QString, QString> &values, const QString &tag);
    CPOutcome endMembership(bool isDestroy, const std::function<CPOutcome()> &end);
    CPOutcome fetchList(const QString &affiliation, bool isAlone);
    CPResult<QJsonArray> fetchData(const QString &below) const;
    void takeSummary(CPGroupInfo &info, const XMPPRoomRoughInfo &summary) const;
    void markShield(CPGroupInfo &info, bool isShielded) const;
    void updateOccupantMap(CPGroupInfo &info) const;

    XMPPMUC &rooms;
    const CPGroupPtr group;
    const XMPPRoom room;
    const bool isChatroom;
    const QString account;
    const std::stop_token session;
    std::chrono::seconds restTimeout = RestRequest::usualTimeout;
};
