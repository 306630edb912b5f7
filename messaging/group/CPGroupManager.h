#pragma once

#include "messaging/group/Memberships.h"
#include "messaging/group/PublicGroups.h"
#include "messaging/push/CPPushManager.h"

class CPGroupInternal;

/// Groups as the application uses them. Any thread may call. Each operation blocks, and belongs neither on the window's
/// thread nor on a queue of the engine; the line below it gives its other two forms. Success is the lack of an error:
/// many give the group together with one. The account's own name is left out of every list of names.
class CPGroupManager final : public GroupEvents, private ChatExtension
{
    using Self = CPGroupManager;
    using Text = const QString &;
    using Names = const QStringList &;

public:
    CPGroupManager(CPChatManager &chat, XMPPMUC &rooms, const CPPushManager &push);

    // The groups that the account is in.
    QList<CPGroupPtr> groupList() const { return mine.groupList(); }
    QList<CPGroupPtr> loadAllMyGroupsFromDatabaseWithAppend2Chat(bool append2Chat);
    QList<CPGroupPtr> loadAllMyGroupsFromDatabase() { return loadAllMyGroupsFromDatabaseWithAppend2Chat(false); }
    bool isPushNotificationEnabled(Text groupId) const { return !push.ignoredGroupIds().contains(groupId); }
    /// Gives them also with an error, as they were.
    CPGroupsResult fetchMyGroupsList();
    const Async<&Self::fetchMyGroupsList> asyncFetchMyGroupsList{this, &Self::didUpdateGroupList};
    /// Enters the rooms of those that the account is in, one after the other. Their messages come without that too.
    void asyncJoinMyGroups(const QList<CPGroupPtr> &groups);

    // Founding and ending.
    CPGroupResult createGroupWithSubject(Text subject, Text description, Names invitees, Text welcome,
                                         CPGroupStyleSetting setting);
    const Async<&Self::createGroupWithSubject> asyncCreateGroupWithSubject{this, &Self::didCreateGroup};
    /// Its description is the service's mark for such groups.
    CPGroupResult createAnonymousGroupWithSubject(Text subject, Text nickname, CPGroupStyleSetting setting);
    const Async<&Self::createAnonymousGroupWithSubject> asyncCreateAnonymousGroupWithSubject{this,
                                                                                             &Self::didCreateGroup};
    CPGroupResult createPrivateGroupWithSubject(Text subject, Text description, Names invitees, Text welcome);
    const Async<&Self::createPrivateGroupWithSubject> asyncCreatePrivateGroupWithSubject{this, &Self::didCreateGroup};
    CPGroupResult createPublicGroupWithSubject(Text subject, Text description, Names invitees, Text welcome);
    const Async<&Self::createPublicGroupWithSubject> asyncCreatePublicGroupWithSubject{this, &Self::didCreateGroup};
    /// For all but its owner.
    CPGroupResult leaveGroup(Text groupId);
    const Async<&Self::leaveGroup> asyncLeaveGroup{this, &Self::didLeaveFor<CPGroupLeaveReason::UserLeave>,
                                                   Concerns::Everybody};
    CPGroupResult destroyGroup(Text groupId);
    const Async<&Self::destroyGroup> asyncDestroyGroup{this, &Self::didLeaveFor<CPGroupLeaveReason::Destroyed>,
                                                       Concerns::Everybody};

    // Members and settings.
    CPGroupResult addOccupants(Names names, Text groupId, Text welcome);
    const Async<&Self::addOccupants> asyncAddOccupants{this, &Self::groupDidUpdateInfo};
    CPGroupResult removeOccupants(Names names, Text groupId);
    const Async<&Self::removeOccupants> asyncRemoveOccupants{this, &Self::groupDidUpdateInfo};
    CPGroupResult blockOccupants(Names names, Text groupId);
    const Async<&Self::blockOccupants> asyncBlockOccupants{this, &Self::groupDidUpdateInfo};
    CPGroupResult unblockOccupants(Names names, Text groupId);
    const Async<&Self::unblockOccupants> asyncUnblockOccupants{this, &Self::groupDidUpdateInfo};
    CPGroupResult changeGroupSubject(Text subject, Text groupId);
    const Async<&Self::changeGroupSubject> asyncChangeGroupSubject{this, &Self::groupDidUpdateInfo,
                                                                   Concerns::Everybody};
    CPGroupResult changeDescription(Text description, Text groupId);
    const Async<&Self::changeDescription> asyncChangeDescription{this, &Self::groupDidUpdateInfo};
    CPOutcome acceptApplyJoinGroup(Text groupId, Text groupname, Text applicant);
    const Async<&Self::acceptApplyJoinGroup> asyncAcceptApplyJoinGroup{this, &Self::didAcceptApplyJoinGroup};
    /// 1019, and nothing is sent, to somebody who is in: an acceptance stands also when its answer was lost.
    CPOutcome rejectApplyJoinGroup(Text groupId, Text groupname, Text applicant, Text reason);
    /// A member stays one, and gets none of its messages.
    CPGroupResult blockGroup(Text groupId) { return shield(groupId, true); }
    const Async<&Self::blockGroup> asyncBlockGroup{this};
    CPGroupResult unblockGroup(Text groupId) { return shield(groupId, false); }
    const Async<&Self::unblockGroup> asyncUnblockGroup{this};

    // About any group. A name that has changed is told by groupDidUpdateInfo.
    CPGroupResult fetchGroupInfo(Text groupId);
    const Async<&Self::fetchGroupInfo> asyncFetchGroupInfo{this, &Self::didFetchGroupInfo};
    CPGroupResult fetchGroupInfoIncludesOccupantList(Text groupId, bool includes);
    const Async<&Self::fetchGroupInfoIncludesOccupantList> asyncFetchGroupInfoIncludesOccupantList{
        this, &Self::didFetchGroupInfo};
    CPNamesResult fetchOccupantList(Text groupId);
    const Async<&Self::fetchOccupantList> asyncFetchOccupantList{this, &Self::didFetchGroupOccupantsList};
    /// For its owner.
    CPNamesResult fetchGroupBansList(Text groupId);
    const Async<&Self::fetchGroupBansList> asyncFetchGroupBansList{this, &Self::didFetchGroupBans};

    // Public groups.
    CPGroupsResult fetchAllPublicGroups();
    const Async<&Self::fetchAllPublicGroups> asyncFetchAllPublicGroups{this, &Self::didFetchAllPublicGroups};
    CPGroupsPage fetchPublicGroupsFromServerWithCursor(Text cursor, qint64 pageSize);
    const Async<&Self::fetchPublicGroupsFromServerWithCursor> asyncFetchPublicGroupsFromServerWithCursor{this};
    CPGroupResult searchPublicGroupWithGroupId(Text groupId);
    const Async<&Self::searchPublicGroupWithGroupId> asyncSearchPublicGroupWithGroupId{this};
    CPGroupResult joinPublicGroup(Text groupId) { return joinAnonymousPublicGroup(groupId, {}); }
    const Async<&Self::joinPublicGroup> asyncJoinPublicGroup{this, &Self::didJoinPublicGroup};
    CPGroupResult joinAnonymousPublicGroup(Text groupId, Text nickname);
    const Async<&Self::joinAnonymousPublicGroup> asyncJoinAnonymousPublicGroup{this, &Self::didJoinPublicGroup};
    /// The owner's answer is an event.
    CPGroupResult applyJoinPublicGroup(Text groupId, Text groupname, Text message);
    const Async<&Self::applyJoinPublicGroup> asyncApplyJoinPublicGroup{this, &Self::didApplyJoinPublicGroup};
    /// Six characters by chance, for an anonymous group.
    static QString generateNick();
    /// The last answer to nicknameForAccount; one by chance when nobody listens.
    QString nickFromDelegateForAccount(Text account, const CPGroupPtr &group);

    // The service offers none of these.
    CPGroupResult changePassword(Text, Text) { return {.error = errors::FeatureNotImplemented}; }
    const Async<&Self::changePassword> asyncChangePassword{this, &Self::groupDidUpdateInfo};
    CPGroupResult changeAffiliation(int, Names, Text) { return {.error = errors::FeatureNotImplemented}; }
    const Async<&Self::changeAffiliation> asyncChangeAffiliation{this, &Self::groupDidUpdateInfo};
    CPGroupResult acceptInvitationFromGroup(Text) { return {.error = errors::FeatureNotImplemented}; }
    const Async<&Self::acceptInvitationFromGroup> asyncAcceptInvitationFromGroup{this, &Self::groupDidUpdateInfo};
    void rejectInvitationForGroup(Text, Text, Text) {}

    /// The same under older names.
    CPGroupsResult fetchAllPrivateGroups() { return fetchMyGroupsList(); }
    const Async<&Self::fetchAllPrivateGroups> asyncFetchAllPrivateGroups{this, &Self::didUpdateGroupList};

private:
    void willConnect() override { loadFromStore(); }
    void loadFromStore() override { loadAllMyGroupsFromDatabaseWithAppend2Chat(true); }
    void clearMemory() override;
    void didReconnect() override { asyncFetchMyGroupsList(); }
    bool isJoined(Text id, CPMessageType type) override;
    bool holdsBack(Text groupId, const std::function<void(bool)> &goOn) override;
    QString nickForAccount(Text account, Text groupId) override;
    bool hasFetchedGroups() const override { return hasFetchedMyGroupsFromServer; }

    template <CPGroupLeaveReason reason>
    void didLeaveFor(const CPGroupResult &group)
    {
        emit didLeaveGroup(group, reason);
    }

    // What the operations begin with: the group of that id, or why it cannot be asked for.
    CPGroupResult findAnyGroup(Text groupId) const;
    CPGroupResult find(Text groupId) const; // with an account logged in
    CPGroupResult findLoginGroup(Text groupId) const;
    bool isOfNoGroup(Text groupId) const;
    CPGroupInternal entered(const CPGroupPtr &group);
    CPGroupResult create(Text subject, Text description, Names invitees, Text welcome, CPGroupStyleSetting setting,
                         Text nickname);
    CPGroupResult end(Text groupId, CPOutcome (CPGroupInternal::*operation)());
    CPGroupResult changeOccupants(Names names, Text groupId, CPOutcome (CPGroupInternal::*operation)(Names));
    CPGroupResult changeText(Text text, Text groupId, QString CPGroupInfo::*field,
                             CPOutcome (CPGroupInternal::*operation)(Text));
    CPGroupResult shield(Text groupId, bool isShielded);

    CPChatManager &chat;
    XMPPMUC &rooms;
    const CPPushManager &push;
    MyGroups mine{chat, *this};
    Memberships memberships{chat, rooms, mine, *this};
    std::atomic<bool> hasFetchedMyGroupsFromServer = false;
};
