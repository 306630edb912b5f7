#include "messaging/group/CPGroupManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/TextUtils.h"
#include "messaging/chat/Asking.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/group/CPGroupInternal.h"
#include "messaging/xmpp/XMPPManager.h"

#include <QDateTime>
#include <QMetaMethod>
#include <QRandomGenerator>
#include <QUrl>

namespace {

QString account() { return CPConfigManager::shareManager().loginAccount(); }

// Addresses know no capitals, so "Bob" would be the account bob too.
QStringList others(const QStringList &names)
{
    QStringList kept;
    for (const QString &name : names)
        kept << name.toLower();
    kept.removeAll(account());
    kept.removeDuplicates();
    return kept;
}

// The time in milliseconds, and never the same twice.
QString newGroupId()
{
    static Shared<qint64> last;
    return QString::number(last.change([](qint64 &id) {
        id = std::max(id + 1, QDateTime::currentMSecsSinceEpoch());
        return id;
    }));
}

CPOutcome checkRoomFor(const CPGroup &group, qsizetype newcomers)
{
    const CPGroupInfo info = group.info();
    const bool fits = info.groupOccupantsCount + newcomers <= info.groupSetting.groupMaxUsersCount;
    return fits ? CPOutcome() : errors::ServerMaxCountExceeded;
}

template <typename Result>
Result logged(const char *what, const QString &groupId, const Result &result)
{
    if (result.error)
        qCWarning(chirpa, "%s:%s, error:%lli.", what, qPrintable(groupId), result.error->errorCode);
    return result;
}

}

CPGroupManager::CPGroupManager(CPChatManager &chat, XMPPMUC &rooms, const CPPushManager &push)
    : chat(chat), rooms(rooms), push(push)
{
    chat.addExtension(this);
}

void CPGroupManager::clearMemory()
{
    mine.clear();
    hasFetchedMyGroupsFromServer = false;
}

bool CPGroupManager::isJoined(Text id, CPMessageType type)
{
    return type == CPMessageType::GroupChat && mine.loginGroupById(id);
}

bool CPGroupManager::holdsBack(Text groupId, const std::function<void(bool)> &goOn)
{
    return memberships.holdsBack(groupId, goOn);
}

QString CPGroupManager::nickForAccount(Text account, Text groupId)
{
    const CPGroupPtr group = mine.loginGroupById(groupId);
    return group ? group->info().occupants.value(account) : QString();
}

QString CPGroupManager::generateNick()
{
    constexpr QLatin1String alphabet("abcdefghijklmnopqrstuvwxyz1234567890<>!");
    QString nick;
    while (nick.size() < 6)
        nick += alphabet[QRandomGenerator::system()->bounded(int(alphabet.size()))];
    return nick;
}

QString CPGroupManager::nickFromDelegateForAccount(Text account, const CPGroupPtr &group)
{
    if (!isSignalConnected(QMetaMethod::fromSignal(&GroupEvents::nicknameForAccount)))
        return generateNick();
    QString nickname;
    emit nicknameForAccount(account, group, &nickname);
    return nickname;
}

CPGroupResult CPGroupManager::findAnyGroup(Text groupId) const
{
    if (!chat.isConnected())
        return {.error = errors::ServerNotReachable};
    const CPGroupPtr group = CPGroup::groupWithId(groupId);
    return {group, group ? CPOutcome() : errors::GroupInvalidIDNULL};
}

CPGroupResult CPGroupManager::find(Text groupId) const
{
    return chat.isLoggedIn() ? findAnyGroup(groupId) : CPGroupResult{.error = errors::NotLogin};
}

CPGroupResult CPGroupManager::findLoginGroup(Text groupId) const
{
    const CPGroupResult found = find(groupId);
    return found.error || mine.loginGroupById(groupId) ? found : CPGroupResult{.error = errors::InsufficientPrivilege};
}

// Members are not in a group's room until they want something of it. If it refuses, so it will the request.
CPGroupInternal CPGroupManager::entered(const CPGroupPtr &group)
{
    CPGroupInternal internal(rooms, group);
    internal.joinWithNick();
    return internal;
}

QList<CPGroupPtr> CPGroupManager::loadAllMyGroupsFromDatabaseWithAppend2Chat(bool append2Chat)
{
    const QList<CPGroupPtr> stored = mine.load();
    if (append2Chat)
        mine.announce();
    return stored;
}

CPGroupsResult CPGroupManager::fetchMyGroupsList()
{
    const std::stop_token session = chat.session();
    const QList<CPGroupPtr> before = mine.keptGroups();
    if (const CPOutcome error = asking::checkLink(chat))
        return {chat.isLoggedIn() ? groupList() : QList<CPGroupPtr>(), error};
    const RestReply reply = XDHttpManager::httpWithApiAfterAppkey(
        {.path = "users/" + QUrl::toPercentEncoding(account()) + "/joined_chatgroups"});
    if (session.stop_requested())
        return {.error = errors::TooManyOperationsCancelled};
    if (!reply.error) {
        hasFetchedMyGroupsFromServer = true;
        if (const QJsonValue data = reply.body["data"]; data.isArray())
            mine.update(groupRoughInfoListFromDictionaries(data.toArray()), before, session);
    }
    return {groupList(), reply.error};
}

void CPGroupManager::asyncJoinMyGroups(const QList<CPGroupPtr> &groups)
{
    if (asking::checkLink(chat))
        return;
    workerPool()->start([=, this] {
        for (const CPGroupPtr &group : groups)
            if (mine.loginGroupById(group->groupId) == group)
                entered(group);
    });
}

CPGroupResult CPGroupManager::createGroupWithSubject(Text subject, Text description, Names invitees, Text welcome,
                                                     CPGroupStyleSetting setting)
{
    return create(subject, description, invitees, welcome, setting, {});
}

CPGroupResult CPGroupManager::createAnonymousGroupWithSubject(Text subject, Text nickname, CPGroupStyleSetting setting)
{
    return create(subject, "true", {}, {}, {CPGroupStyle::Anonymous, setting.groupMaxUsersCount}, nickname);
}

CPGroupResult CPGroupManager::createPrivateGroupWithSubject(Text subject, Text description, Names invitees,
                                                            Text welcome)
{
    return create(subject, description, invitees, welcome, {CPGroupStyle::OwnerInvites}, {});
}

CPGroupResult CPGroupManager::createPublicGroupWithSubject(Text subject, Text description, Names invitees, Text welcome)
{
    return create(subject, description, invitees, welcome, {CPGroupStyle::FreeJoin}, {});
}

CPGroupResult CPGroupManager::create(Text subject, Text description, Names invitees, Text welcome,
                                     CPGroupStyleSetting setting, Text nickname)
{
    const std::stop_token session = chat.session();
    const auto [group, refusal] = find(newGroupId());
    const QStringList names = others(invitees);
    if (refusal || setting.groupMaxUsersCount < names.size() + 1)
        return {.error = refusal ? refusal : errors::ServerMaxCountExceeded};
    CPGroupInternal internal(rooms, group);
    if (const CPOutcome error = internal.createGroup(subject, description, setting, nickname))
        return logged("can't create the group", group->groupId, CPGroupResult{group, error});
    if (!names.isEmpty()) {
        asking::awaitLink(chat, session);
        internal.joinWithNick();
        internal.invite(names, welcome); // the group stands, whoever could be added; its members tell
    }
    mine.keep(group);
    mine.announce();
    return {group};
}

CPGroupResult CPGroupManager::leaveGroup(Text groupId)
{
    return logged("can't leave the group", groupId, end(groupId, &CPGroupInternal::exitGroup));
}

CPGroupResult CPGroupManager::destroyGroup(Text groupId)
{
    return logged("can't leave the group", groupId, end(groupId, &CPGroupInternal::destroyGroup));
}

CPGroupResult CPGroupManager::end(Text groupId, CPOutcome (CPGroupInternal::*operation)())
{
    if (chat.isLoggedIn() && !isValidGroupId(groupId))
        return {.error = errors::GroupInvalidIDNULL};
    const auto [group, refusal] = find(groupId);
    if (refusal || !mine.loginGroupById(groupId))
        return {.error = refusal ? refusal : errors::NotFound};
    const CPOutcome error = (entered(group).*operation)();
    if (!error)
        mine.remove(group);
    return {group, error};
}

CPGroupResult CPGroupManager::addOccupants(Names names, Text groupId, Text welcome)
{
    const auto [group, refusal] = find(groupId);
    QStringList newcomers = others(names);
    if (refusal || newcomers.isEmpty())
        return {.error = refusal};
    CPGroupInternal internal(rooms, group);
    CPOutcome error = internal.fetchGroupInfoWithOccupants(false);
    if (!error)
        error = checkRoomFor(*group, newcomers.size());
    if (error)
        return {group, error};
    mine.save(group, &GroupTable::updateGroupInfo);
    internal.joinWithNick();
    // Only the owner lets in who is banned.
    if (group->owner() != account()) {
        if (const CPOutcome refused = internal.fetchGroupBans())
            return {group, refused};
        newcomers.removeIf([bans = group->info().bans](const QString &name) { return bans.contains(name); });
    }
    error = newcomers.isEmpty() ? errors::GroupAddOccupantFailure : internal.invite(newcomers, welcome);
    mine.save(group); // some may be in although others are not
    return {group, error};
}

CPGroupResult CPGroupManager::changeOccupants(Names names, Text groupId, CPOutcome (CPGroupInternal::*operation)(Names))
{
    const CPGroupResult found = findLoginGroup(groupId);
    if (found.error || others(names).isEmpty())
        return found;
    const CPOutcome error = (entered(found.value).*operation)(others(names));
    if (!error)
        mine.save(found.value);
    return {found.value, error};
}

CPGroupResult CPGroupManager::removeOccupants(Names names, Text groupId)
{
    return logged("remove occupants failed", groupId,
                  changeOccupants(names, groupId, &CPGroupInternal::removeOccupants));
}

CPGroupResult CPGroupManager::blockOccupants(Names names, Text groupId)
{
    return changeOccupants(names, groupId, &CPGroupInternal::blockOccupants);
}

CPGroupResult CPGroupManager::unblockOccupants(Names names, Text groupId)
{
    return changeOccupants(names, groupId, &CPGroupInternal::unblockOccupants);
}

CPGroupResult CPGroupManager::changeText(Text text, Text groupId, QString CPGroupInfo::*field,
                                         CPOutcome (CPGroupInternal::*operation)(Text))
{
    const CPGroupResult found = findLoginGroup(groupId);
    // Until a change is answered, nobody knows what the text is.
    if (found.error || (found.value->unansweredChanges == 0 && found.value->info().*field == text))
        return found;
    ++found.value->unansweredChanges;
    const CPOutcome error = (entered(found.value).*operation)(text);
    if (!asking::isUnanswered(error))
        --found.value->unansweredChanges;
    if (!error)
        mine.save(found.value, &GroupTable::updateGroupInfo);
    return {found.value, error};
}

CPGroupResult CPGroupManager::changeGroupSubject(Text subject, Text groupId)
{
    return changeText(subject, groupId, &CPGroupInfo::groupSubject, &CPGroupInternal::changeSubject);
}

CPGroupResult CPGroupManager::changeDescription(Text description, Text groupId)
{
    return changeText(description, groupId, &CPGroupInfo::groupDescription, &CPGroupInternal::changeDescription);
}

CPOutcome CPGroupManager::acceptApplyJoinGroup(Text groupId, Text groupname, Text applicant)
{
    const std::stop_token session = chat.session();
    const auto [group, refusal] = find(groupId);
    if (refusal || applicant.isEmpty())
        return refusal ? refusal : errors::InvalidUsernameNULL;
    if (others({applicant}).isEmpty())
        return errors::GroupInvalidRequired;
    CPGroupInternal internal = entered(group);
    CPOutcome error = internal.fetchGroupInfoWithOccupants(true);
    // Who was let in by an earlier answer may not have heard of it.
    const bool isIn = group->occupants().contains(applicant.toLower());
    if (!error && !isIn)
        error = checkRoomFor(*group, 1);
    if (!error && !isIn)
        error = internal.letIn(applicant.toLower());
    if (!error)
        error = asking::awaitLink(chat, session);
    if (!error && !chat.link.send(MembershipMessage::acceptance(chat.link.myJID(), groupId, groupname, applicant)))
        error = errors::ServerNotReachable;
    return logged("failed to accept applyJoinGroup", groupId, CPGroupResult{group, error}).error;
}

CPOutcome CPGroupManager::rejectApplyJoinGroup(Text groupId, Text groupname, Text applicant, Text reason)
{
    const auto [group, refusal] = find(groupId);
    if (refusal || applicant.isEmpty() || others({applicant}).isEmpty())
        return refusal ? refusal : errors::InvalidUsernameNULL;
    const CPOutcome unknown = CPGroupInternal(rooms, group).fetchOccupantsList();
    if (unknown && !isNoGroup(unknown))
        return unknown;
    if (!unknown && group->occupants().contains(applicant.toLower()))
        return errors::GroupJoined;
    const XMPPElement rejection =
        MembershipMessage::rejection(chat.link.myJID(), groupId, groupname, applicant, reason);
    return chat.link.send(rejection) ? CPOutcome() : errors::ServerNotReachable;
}

CPGroupResult CPGroupManager::shield(Text groupId, bool isShielded)
{
    const auto [group, refusal] = find(groupId);
    if (refusal)
        return {.error = refusal};
    CPGroupInternal internal = entered(group);
    auto [isOwner, error] = internal.isOwner();
    if (!error)
        error = isOwner ? errors::InsufficientPrivilege : internal.setShieldGroup(isShielded);
    return {error ? nullptr : group, error};
}

// Two operations then have nothing to give, and take that for no error.
bool CPGroupManager::isOfNoGroup(Text groupId) const
{
    return chat.isConnected() && !groupId.isEmpty() && !isValidGroupId(groupId);
}

CPGroupResult CPGroupManager::fetchGroupInfo(Text groupId)
{
    return isOfNoGroup(groupId) ? CPGroupResult() : fetchGroupInfoIncludesOccupantList(groupId, true);
}

CPGroupResult CPGroupManager::fetchGroupInfoIncludesOccupantList(Text groupId, bool includes)
{
    const auto [group, refusal] = findAnyGroup(groupId);
    if (refusal)
        return {.error = refusal};
    const QString before = group->groupSubject();
    if (const CPOutcome error = CPGroupInternal(rooms, group).fetchGroupInfoWithOccupants(includes))
        return {.error = error};
    mine.save(group);
    // The service tells members of no new name.
    if (group->groupSubject() != before)
        emitLater(this, &Self::groupDidUpdateInfo, CPGroupResult{group});
    return {group};
}

CPNamesResult CPGroupManager::fetchOccupantList(Text groupId)
{
    const auto [group, refusal] = findAnyGroup(groupId);
    if (refusal)
        return {.error = isOfNoGroup(groupId) ? CPOutcome() : refusal};
    if (const CPOutcome error = CPGroupInternal(rooms, group).fetchOccupantsList())
        return {.error = error};
    mine.save(group, &GroupTable::updateGroupOccupants);
    return {group->owner().isEmpty() ? group->members() : QStringList{group->owner()} + group->members()};
}

CPNamesResult CPGroupManager::fetchGroupBansList(Text groupId)
{
    const auto [group, refusal] = findAnyGroup(groupId);
    if (refusal)
        return {.error = refusal};
    CPGroupInternal internal(rooms, group);
    if (const CPOutcome error = internal.isOwner().value ? internal.fetchGroupBans() : errors::InsufficientPrivilege)
        return {.error = error};
    mine.save(group, &GroupTable::updateGroupBans);
    return {group->info().bans};
}

CPGroupsPage CPGroupManager::fetchPublicGroupsFromServerWithCursor(Text cursor, qint64 pageSize)
{
    return publicgroups::fetchPage(chat, cursor, pageSize);
}

CPGroupsResult CPGroupManager::fetchAllPublicGroups() { return publicgroups::fetchAll(chat); }

CPGroupResult CPGroupManager::searchPublicGroupWithGroupId(Text groupId)
{
    const auto [group, refusal] = find(groupId);
    if (refusal)
        return {.error = refusal};
    const CPOutcome error = CPGroupInternal(rooms, group).fetchGroupInfoWithOccupants(false);
    return group->isPublic() ? CPGroupResult{group, error} : CPGroupResult{.error = errors::NotFound};
}

CPGroupResult CPGroupManager::joinAnonymousPublicGroup(Text groupId, Text nickname)
{
    const auto [group, refusal] = find(groupId);
    // Its first messages may come before the room's answer.
    if (refusal || !mine.hold(group))
        return {.error = refusal ? refusal : errors::GroupJoined};
    CPGroupInternal internal(rooms, group);
    const CPOutcome unknown = internal.fetchGroupInfoWithOccupants(false);
    if (const CPOutcome error = internal.joinAsNewMember(nickname)) {
        mine.release(group);
        mine.announce(); // who has looked meanwhile took the account for a member
        return {.error = error};
    }
    mine.keep(group);
    mine.announce();
    return {group, unknown};
}

CPGroupResult CPGroupManager::applyJoinPublicGroup(Text groupId, Text groupname, Text message)
{
    const auto [group, refusal] = find(groupId);
    if (refusal)
        return {.error = refusal};
    CPGroupInternal internal(rooms, group);
    CPOutcome error = mine.loginGroupById(groupId) ? errors::GroupJoined : internal.fetchGroupInfoWithOccupants(false);
    if (!error)
        error = internal.fetchGroupBans();
    if (!error)
        error = group->info().bans.contains(account()) ? errors::InsufficientPrivilege : checkRoomFor(*group, 1);
    if (!error)
        error = internal.applyJoinGroupWithGroupSubject(groupname, message);
    return logged("can't apply to the group", groupId, CPGroupResult{group, error});
}
