#include "messaging/group/CPGroupInternal.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/Registry.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/group/MembershipGate.h"
#include "messaging/xmpp/Addresses.h"
#include "messaging/xmpp/XMPPManager.h"

#include <QScopeGuard>
#include <QUrl>

#include <mutex>

namespace {

// The REST interface leaves the domain out.
QString nameOf(const QString &address)
{
    return address.contains('@') ? addresses::userOf(XMPPJID(address)) : CPUsernameConverter::key2Username(address);
}

std::shared_ptr<std::mutex> lockFor(const QString &key)
{
    static auto &locks = *new Registry<std::mutex>; // never deleted: workers run until the very end
    return locks.objectWithId(key, [] { return new std::mutex; });
}

// The service's numbers for "you may not" differ from request to request.
CPOutcome asPrivilege(int code, const CPOutcome &error)
{
    return error && error->errorCode == code ? errors::InsufficientPrivilege : error;
}

bool isIn(const CPGroupInfo &info, const QString &name)
{
    return info.owner == name || info.admins.contains(name) || info.members.contains(name);
}

void remove(QStringList &list, const QStringList &names)
{
    list.removeIf([&](const QString &name) { return names.contains(name); });
}

void takeOut(CPGroupInfo &info, const QStringList &names)
{
    for (QStringList *list : {&info.admins, &info.members, &info.bans})
        remove(*list, names);
    info.groupOccupantsCount = info.admins.size() + info.members.size() + 1;
}

XMPPChatroomConfigInfo configurationOf(const QString &subject, const QString &description,
                                       const CPGroupStyleSetting &setting)
{
    const CPGroupStyle style = setting.groupStyle;
    XMPPChatroomConfigInfo form;
    form.muc_roomconfig_roomname = subject;
    form.muc_roomconfig_roomdesc = description;
    form.muc_roomconfig_maxusers = setting.groupMaxUsersCount;
    form.is_muc_roomconfig_membersonly = form.is_muc_roomconfig_moderatedroom = style < CPGroupStyle::FreeJoin;
    form.is_muc_roomconfig_allowinvites = style == CPGroupStyle::MembersInvite;
    form.is_muc_roomconfig_publicroom = setting.isPublic();
    form.is_allow_private_message = style == CPGroupStyle::Anonymous;
    return form;
}

}

CPGroupInternal::CPGroupInternal(XMPPMUC &rooms, CPGroupPtr group, bool isChatroom)
    : rooms(rooms), group(group), room(group->groupId), isChatroom(isChatroom),
      account(CPConfigManager::shareManager().loginAccount()), session(rooms.chat.session())
{
}

CPOutcome CPGroupInternal::ask(const char *action, const XMPPElement &iq, const asking::Terms &terms)
{
    return session.stop_requested() ? errors::TooManyOperationsCancelled
                                    : rooms.ask(action, group->groupId, iq, terms).error;
}

// By the REST interface, which is there also when the link has broken. Of a group that has gone, or is closed to the
// account, nothing is left.
CPOutcome CPGroupInternal::settled(const CPOutcome &error, const std::function<bool(const CPGroupInfo &now)> &isMade)
{
    return asking::settled(error, session, [&]() -> std::optional<bool> {
        restTimeout = std::chrono::seconds(10); // who waits has waited long already
        CPOutcome unknown = fetchGroupInfoWithOccupants(false);
        if (!unknown)
            unknown = fetchOccupantsList();
        if (isNoGroup(unknown))
            return isMade({});
        return unknown ? std::nullopt : std::optional(isMade(group->info()));
    });
}

CPOutcome CPGroupInternal::joinWithNick(const QString &nickname)
{
    if (session.stop_requested())
        return errors::TooManyOperationsCancelled;
    const QString wanted = nickname.isEmpty() ? group->info().occupants.value(account) : nickname;
    const auto [taken, error] = rooms.joinRoom(group->groupId, wanted.isEmpty() ? account : wanted);
    if (error)
        qCWarning(chirpa, "join %s error:%lli", qPrintable(group->groupId), error->errorCode);
    else if (!taken.isEmpty())
        group->info.change([&](CPGroupInfo &info) { info.occupants[account] = taken; });
    return error;
}

CPOutcome CPGroupInternal::joinAsNewMember(const QString &nickname)
{
    const CPOutcome error =
        settled(joinWithNick(nickname), [this](const CPGroupInfo &now) { return isIn(now, account); });
    // Where the room's answer is lost, nothing else tells it, and the account would speak under its own name.
    if (!error && !nickname.isEmpty())
        group->info.change([&](CPGroupInfo &info) {
            if (QString &own = info.occupants[account]; own.isEmpty())
                own = nickname;
        });
    return error;
}

CPOutcome CPGroupInternal::createGroup(const QString &subject, const QString &description,
                                       const CPGroupStyleSetting &setting, const QString &nickname)
{
    const auto [taken, error] = rooms.createRoom(group->groupId, nickname.isEmpty() ? account : nickname);
    const QMap<QString, QString> values = configurationOf(subject, description, setting).formFields();
    const auto stands = [this](const CPGroupInfo &now) { return now.owner == account; };
    if (const CPOutcome failure = error ? error : settled(configure("create_group_action", values, {}), stands)) {
        rooms.leaveRoomWithoutWaiting(group->groupId);
        return failure;
    }
    group->info = {.groupSubject = subject,
                   .groupDescription = description,
                   .groupSetting = setting,
                   .owner = account,
                   .admins = {},
                   .members = {},
                   .bans = {},
                   .occupants = {{account, taken}},
                   .groupOccupantsCount = 1};
    return {};
}

// A form is submitted whole, so the changes of one room take turns: each would undo the other.
CPOutcome CPGroupInternal::configure(const char *action, const QMap<QString, QString> &values, const QString &tag)
{
    const auto ofAction = lockFor(action + group->groupId), ofRoom = lockFor(group->groupId);
    const std::unique_lock alone(*ofAction, std::try_to_lock);
    if (!alone)
        return errors::TooManyOperationsCancelled;
    const std::lock_guard turn(*ofRoom);
    const auto [form, error] =
        rooms.ask(action, group->groupId, room.fetchConfigurationForm(tag), {.hearsRefusals = false});
    if (error)
        return error;
    if (values.size() == 1 && !XMPPRoom::hasField(form, values.firstKey()))
        return errors::RequestRefused;
    return ask(action, room.configureRoomUsingOptions(form, values, tag));
}

CPOutcome CPGroupInternal::changeSubject(const QString &subject)
{
    const CPOutcome error =
        settled(configure("change_subject_action", {{"muc#roomconfig_roomname", subject}}, "chirpa_change_roomname"),
                [&](const CPGroupInfo &now) { return now.groupSubject == subject; });
    if (!error)
        group->info.change([&](CPGroupInfo &info) { info.groupSubject = subject; });
    return asPrivilege(400, error);
}

CPOutcome CPGroupInternal::changeDescription(const QString &description)
{
    const CPOutcome error = settled(
        configure("change_description_action", {{"muc#roomconfig_roomdesc", description}}, "chirpa_change_description"),
        [&](const CPGroupInfo &now) { return now.groupDescription == description; });
    if (!error)
        group->info.change([&](CPGroupInfo &info) { info.groupDescription = description; });
    return error;
}

CPResult<bool> CPGroupInternal::isOwner()
{
    const CPOutcome error = group->owner().isEmpty() ? fetchGroupOwner() : CPOutcome();
    return {!error && group->owner() == account, error};
}

// The owner destroys, everybody else exits; one of the two at a time.
CPOutcome CPGroupInternal::endMembership(bool isDestroy, const std::function<CPOutcome()> &end)
{
    if (group->isDestroyingOrLeavingGroup.exchange(true))
        return errors::TooManyOperationsCancelled;
    const QScopeGuard done([this] { group->isDestroyingOrLeavingGroup = false; });
    const auto [isOwn, error] = isOwner();
    if (error)
        return error;
    return isOwn == isDestroy ? end() : errors::InsufficientPrivilege;
}

CPOutcome CPGroupInternal::exitGroup()
{
    return endMembership(false, [this] {
        CPOutcome error = group->admins().contains(account) ? setShieldGroup(false) : CPOutcome();
        if (!error)
            error = settled(changeAffiliation("none", account),
                            [this](const CPGroupInfo &now) { return !isIn(now, account); });
        if (!error)
            rooms.leaveRoomWithoutWaiting(group->groupId);
        return error;
    });
}

CPOutcome CPGroupInternal::destroyGroup()
{
    return endMembership(true, [this] {
        return settled(ask("leave_group_action", room.destroyRoom()),
                       [](const CPGroupInfo &now) { return now.owner.isEmpty(); });
    });
}

CPOutcome CPGroupInternal::changeAffiliation(const QString &affiliation, const QString &name,
                                             const XMPPElement &prelude)
{
    return ask("change_affiliation_action", room.changeAffiliation(affiliation, {name}), {.prelude = prelude});
}

CPOutcome CPGroupInternal::addMember(const QString &name, const XMPPElement &invitation)
{
    if (const CPOutcome error =
            name.isEmpty() ? errors::InvalidUsernameNULL : changeAffiliation("member", name, invitation))
        return error;
    group->info.change([&](CPGroupInfo &info) {
        info.bans.removeAll(name);
        if (info.members.contains(name) || info.admins.contains(name))
            return;
        info.members << name;
        ++info.groupOccupantsCount;
    });
    return {};
}

CPOutcome CPGroupInternal::invite(const QStringList &names, const QString &message)
{
    CPOutcome failure;
    for (const QString &name : names) {
        MembershipGate::willSend(MembershipMessage::Invitation, group->groupId, name);
        if (const CPOutcome error = addMember(name, room.inviteUser(name, message)))
            failure = error;
    }
    const auto areIn = [&](const CPGroupInfo &now) {
        return std::ranges::all_of(names, [&](const QString &name) { return isIn(now, name); });
    };
    return settled(failure, areIn) ? errors::GroupAddOccupantFailure : CPOutcome();
}

CPOutcome CPGroupInternal::letIn(const QString &applicant)
{
    return settled(addMember(applicant), [&](const CPGroupInfo &now) { return isIn(now, applicant); });
}

CPOutcome CPGroupInternal::applyJoinGroupWithGroupSubject(const QString &groupname, const QString &message)
{
    const auto [isOwn, error] = isOwner();
    if (error)
        return error;
    if (isOwn || group->owner().isEmpty())
        return errors::GroupInvalidRequired;
    MembershipGate::willSend(MembershipMessage::Application, group->groupId, group->owner());
    XMPPManager &link = rooms.chat.link;
    const bool isSent = link.send(room.sendApplyJoinFrom(link.myJID(), group->owner(), groupname, message));
    return isSent ? CPOutcome() : errors::ServerNotReachable;
}

CPOutcome CPGroupInternal::removeOccupants(const QStringList &names)
{
    const auto [prelude, request] = group->groupSetting().groupStyle == CPGroupStyle::FreeJoin
        ? room.kickOccupantsWithUsername(names)
        : std::pair(XMPPElement(), room.kickOccupants(names));
    const CPOutcome error =
        settled(ask("remove_occupant_action", request, {.prelude = prelude}), [&](const CPGroupInfo &now) {
            return std::ranges::none_of(names, [&](const QString &name) { return isIn(now, name); });
        });
    if (constexpr int wasNotPresent = 406; error && error->errorCode != wasNotPresent)
        return error;
    group->info.change([&](CPGroupInfo &info) { takeOut(info, names); });
    return {};
}

CPOutcome CPGroupInternal::changeBans(const char *action, bool isBanned, QStringList names)
{
    names.removeAll(QString());
    if (names.isEmpty())
        return errors::InvalidUsernameNULL;
    // Nobody but the owner is told of them.
    const auto isMade = [&](const CPGroupInfo &now) {
        return now.owner == account
            && std::ranges::all_of(names, [&](const QString &name) { return now.bans.contains(name) == isBanned; });
    };
    const XMPPElement request = isBanned ? room.blockOccupants(names) : room.unblockOccupants(names);
    return asPrivilege(405, settled(ask(action, request), isMade));
}

CPOutcome CPGroupInternal::blockOccupants(const QStringList &names)
{
    if (const CPOutcome error = changeBans("block_occupant_action", true, names))
        return error;
    group->info.change([&](CPGroupInfo &info) {
        takeOut(info, names);
        info.bans << names;
        info.bans.removeAll(QString());
    });
    return {};
}

CPOutcome CPGroupInternal::unblockOccupants(const QStringList &names)
{
    const CPOutcome error = changeBans("unblock_occupant_action", false, names);
    if (!error)
        group->info.change([&](CPGroupInfo &info) { remove(info.bans, names); });
    return error;
}

CPOutcome CPGroupInternal::setShieldGroup(bool isShielded)
{
    if (const CPOutcome error = settled(changeAffiliation(isShielded ? "admin" : "member", account),
                                        [=](const CPGroupInfo &now) { return now.isShieldGroup == isShielded; }))
        return error;
    group->info.change([&](CPGroupInfo &info) {
        if (!info.members.contains(account) && !info.admins.contains(account))
            info.members << account;
        markShield(info, isShielded);
    });
    return {};
}

// The store keeps the mark only as the list that the account stands in: a member who shields the group is an admin.
void CPGroupInternal::markShield(CPGroupInfo &info, bool isShielded) const
{
    info.isShieldGroup = isShielded;
    QStringList &from = isShielded ? info.members : info.admins, &to = isShielded ? info.admins : info.members;
    if (from.removeAll(account) > 0 && !to.contains(account))
        to << account;
}

// No server tells nicknames, so those that are known stay: without its own, the account would lose its cover.
void CPGroupInternal::updateOccupantMap(CPGroupInfo &info) const
{
    const CPGroupOccupantMap known = std::exchange(info.occupants, {});
    for (const QString &name : QStringList{info.owner} + info.admins + info.members + info.bans)
        if (!name.isEmpty())
            info.occupants[name] = known.value(name);
    if (known.contains(account))
        info.occupants[account] = known[account];
}

void CPGroupInternal::takeSummary(CPGroupInfo &info, const XMPPRoomRoughInfo &summary) const
{
    info.groupSubject = summary.roomSubject;
    info.groupDescription = summary.roomDescription;
    info.groupSetting = {summary.groupStyle(), summary.maxUsers};
    info.groupOccupantsCount = summary.occupantsCount;
    info.groupOnlineOccupantsCount = summary.onlineOccupantsCount;
    if (!summary.roomOwner.isEmpty())
        info.owner = nameOf(summary.roomOwner);
    updateOccupantMap(info);
}

CPResult<QJsonArray> CPGroupInternal::fetchData(const QString &below) const
{
    const QString collection = isChatroom ? "chatrooms/" : "chatgroups/";
    const RestReply reply = XDHttpManager::httpWithApiAfterAppkey(
        {.path = collection + QUrl::toPercentEncoding(group->groupId) + below, .timeout = restTimeout});
    if (session.stop_requested())
        return {.error = errors::TooManyOperationsCancelled};
    return {reply.error ? QJsonArray() : reply.body["data"].toArray(), reply.error};
}

CPOutcome CPGroupInternal::fetchGroupInfoWithOccupants(bool withOccupants)
{
    const auto [data, error] = fetchData(withOccupants ? "?version=v2&needmembers=true" : "?version=v2");
    const QJsonObject entry = data.at(0).toObject();
    const auto summary = XMPPRoomRoughInfo::roomRoughInfoFromDictionary(entry);
    if (!summary)
        return error;
    group->info.change([&](CPGroupInfo &info) {
        if (withOccupants) {
            info.members = entry["member"].toVariant().toStringList();
            remove(info.members, {nameOf(summary->roomOwner), QString()});
            info.admins.clear();
            info.hasFetchedMembers = true;
        }
        markShield(info, entry["shieldgroup"].toVariant().toBool());
        takeSummary(info, *summary);
    });
    return {};
}

CPOutcome CPGroupInternal::fetchOccupantsList()
{
    const auto [data, error] = fetchData("/users");
    if (data.isEmpty())
        return error;
    const auto namesOf = [records = roomOccupantMapFromDictionaries(data)](const char *affiliation) {
        QStringList names;
        for (const XMPPRoomOccupantChirpa &record : records.value(affiliation))
            names << nameOf(record.jid);
        return names;
    };
    group->info.change([&](CPGroupInfo &info) {
        if (const QStringList owners = namesOf("owner"); !owners.isEmpty())
            info.owner = owners.last();
        info.admins = namesOf("admin");
        info.members = namesOf("member");
        info.bans = namesOf("outcast");
        info.hasFetchedMembers = true;
        updateOccupantMap(info);
    });
    return {};
}

CPOutcome CPGroupInternal::fetchList(const QString &affiliation, bool isAlone)
{
    const auto [answer, error] = rooms.ask("fetch_group_occupant_action", group->groupId,
                                           room.fetchOccupantsByAffiliation(affiliation, isAlone));
    if (error) {
        qCWarning(chirpa, "fetch %s list -- failed with error:%lli.", qPrintable(affiliation), error->errorCode);
        return error;
    }
    QStringList names;
    for (const XMPPElement &item : answer.child("query", muc::admin).childrenNamed("item"))
        names << nameOf(item.attribute("jid"));
    group->info.change([&](CPGroupInfo &info) {
        if (affiliation == u"owner")
            info.owner = names.value(0);
        else if (affiliation == u"admin")
            info.admins = names;
        else if (affiliation == u"member")
            info.members = names;
        else
            info.bans = names;
        updateOccupantMap(info);
    });
    return {};
}

CPOutcome CPGroupInternal::fetchRoomInfoWithOccupants(bool withOccupants)
{
    const auto [answer, error] =
        rooms.ask("fetch_group_info_action", group->groupId, room.fetchRoomInfoWithOccupants(withOccupants));
    if (error)
        return error;
    XMPPRoomRoughInfo summary = XMPPRoomRoughInfo::generateRoughInfoFromIQ(answer);
    if (summary.maxUsers <= 0)
        summary.maxUsers = CPGroupStyleSetting().groupMaxUsersCount;
    group->info.change([&](CPGroupInfo &info) { takeSummary(info, summary); });

    const QStringList lists{"owner", "admin", "member", "outcast"};
    for (const QString &affiliation : withOccupants ? lists.mid(!summary.roomOwner.isEmpty()) : QStringList())
        if (const CPOutcome failure = fetchList(affiliation, false))
            return failure;
    return {};
}

CPOutcome CPGroupInternal::searchGroup() { return ask("search_public_group_action", room.searchRoom()); }
