#include "messaging/group/MyGroups.h"

#include "messaging/store/DXDBManager.h"

void MyGroups::loadFromStore()
{
    DXDBManager &store = DXDBManager::sharedInstance();
    QHash<QString, CPGroupPtr> stored;
    for (const CPGroupPtr &group : store.groups.fetchAllGroupsForAccount(store.loginAccount()))
        stored.insert(group->groupId, group);
    groups = stored;
}

bool MyGroups::isJoined(const QString &id, CPMessageType type)
{
    return type == CPMessageType::GroupChat && groups().contains(id);
}

QString MyGroups::nickForAccount(const QString &account, const QString &groupId)
{
    const CPGroupPtr group = groups().value(groupId);
    return group ? group->info().occupants.value(account) : QString();
}
