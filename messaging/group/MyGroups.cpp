#include "messaging/group/MyGroups.h"

#include "messaging/config/CPUsernameConverter.h"
#include "messaging/store/DXDBManager.h"

namespace {

GroupTable &table() { return DXDBManager::sharedInstance().groups; }

}

QList<CPGroupPtr> MyGroups::keptGroups()
{
    const std::lock_guard lock(changing);
    QList<CPGroupPtr> kept = groupList();
    kept.removeIf([this](const CPGroupPtr &group) { return held.contains(group->groupId); });
    return kept;
}

QList<CPGroupPtr> MyGroups::load()
{
    const std::lock_guard lock(changing);
    const QList<CPGroupPtr> stored = table().fetchAllGroupsForAccount(DXDBManager::sharedInstance().loginAccount());
    QMap<QString, CPGroupPtr> byId;
    for (const CPGroupPtr &group : stored)
        byId.insert(group->groupId, group);
    groups = byId;
    return stored;
}

void MyGroups::clear()
{
    const std::lock_guard lock(changing);
    groups = QMap<QString, CPGroupPtr>();
    held.clear();
    missing.clear();
    CPGroup::forgetAll();
}

void MyGroups::announce() { emitLater(&events, &GroupEvents::didUpdateGroupList, CPGroupsResult{groupList()}); }

bool MyGroups::hold(const CPGroupPtr &group)
{
    const std::lock_guard lock(changing);
    if (loginGroupById(group->groupId) || !isOfThisAccount(group))
        return false;
    groups.change([&](auto &all) { all.insert(group->groupId, group); });
    held << group->groupId;
    return true;
}

void MyGroups::release(const CPGroupPtr &group)
{
    const std::lock_guard lock(changing);
    if (isOfThisAccount(group) && held.remove(group->groupId))
        groups.change([&](auto &all) { all.remove(group->groupId); });
}

void MyGroups::keep(const CPGroupPtr &group)
{
    const std::lock_guard lock(changing);
    if (!isOfThisAccount(group))
        return;
    held.remove(group->groupId);
    groups.change([&](auto &all) { all.insert(group->groupId, group); });
    table().replaceGroup(group);
}

void MyGroups::save(const CPGroupPtr &group, bool (GroupTable::*write)(const CPGroupPtr &))
{
    const std::lock_guard lock(changing);
    if (loginGroupById(group->groupId) == group)
        (table().*write)(group);
}

bool MyGroups::remove(const CPGroupPtr &group)
{
    const std::lock_guard lock(changing);
    const QString id = group->groupId;
    const bool isMissing = missing.remove(group);
    if (!groups.change([&](auto &all) { return all.value(id) == group && all.remove(id); }) && !isMissing)
        return false;
    table().deleteGroup(id, false);
    announce();
    chat.offlineMessageBuffer.clearOfflineMessagesForChatter({id, CPMessageType::GroupChat});
    removeConversation(id);
    return true;
}

void MyGroups::removeConversation(const QString &id) { removeConversations({id}, true); }

void MyGroups::removeConversations(const QStringList &ids, bool deleteMessages)
{
    Conversations &conversations = chat.conversations;
    QList<ConversationId> chatters;
    for (const QString &id : ids)
        if (const ConversationId group{id, CPConversationType::GroupChat}; conversations.conversationForChatter(group))
            chatters << group;
    if (!chatters.isEmpty() && chat.options.isAutoDeleteConversationWhenLeaveGroup())
        conversations.removeConversationsByChatters(chatters, deleteMessages, true);
}

void MyGroups::update(const QList<XMPPGroupRoughInfo> &entries, const QList<CPGroupPtr> &before,
                      const std::stop_token &session)
{
    const std::lock_guard lock(changing);
    if (session.stop_requested())
        return;
    QMap<QString, CPGroupPtr> now = groups(), gone;
    for (const CPGroupPtr &group : before)
        gone.insert(group->groupId, group);

    QList<CPGroupPtr> added, updated;
    for (const XMPPGroupRoughInfo &entry : entries) {
        const CPGroupPtr group = CPGroup::groupWithId(CPUsernameConverter::key2GroupId(entry.groupJid));
        if (!group || (gone.remove(group->groupId) && !now.contains(group->groupId)))
            continue;
        const QString before =
            group->info.change([&](CPGroupInfo &info) { return std::exchange(info.groupSubject, entry.groupSubject); });
        const bool isKnown = now.contains(group->groupId);
        (isKnown ? updated : added) << group;
        if (isKnown && group->groupSubject() != before) // an open chat has its name as its title
            emitLater(&events, &GroupEvents::groupDidUpdateInfo, CPGroupResult{group});
        now.insert(group->groupId, group);
    }
    for (const QString &id : gone.keys())
        if (const CPGroupPtr group = now.take(id))
            missing << group;
    groups = now;

    table().deleteGroupIds(gone.keys(), false);
    removeConversations(gone.keys(), false);
    table().insertGroups(added);
    table().updateGroupsInfo(updated);
}
