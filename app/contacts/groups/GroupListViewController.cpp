#include "app/contacts/groups/GroupListViewController.h"

#include "app/contacts/groups/CreateGroupViewController.h"
#include "app/contacts/groups/PublicGroupListViewController.h"
#include "app/contacts/people/Engine.h"
#include "app/session/ChatOpening.h"
#include "app/session/Destinations.h"
#include "platform/ui/screens/NavigationController.h"

GroupListViewController::GroupListViewController()
    : RoomListViewController(
        {.title = text("title.group"),
         .emptyNote = text("group.none"),
         .entries = {{"group_creategroup", text("group.create.group"), [] { return new CreateGroupViewController; }},
                     {"group_joinpublicgroup", text("group.create.join"),
                      [] { return new PublicGroupListViewController; }}},
         .picture = "group_header"})
{
    const CPGroupManager *groups = &engine().groups;
    connect(groups, &GroupEvents::groupDidUpdateInfo, this, &GroupListViewController::reloadDataSource);
    connect(groups, &GroupEvents::didUpdateGroupList, this, &GroupListViewController::reloadDataSource);
    list->pulled = [this, groups] {
        groups->asyncFetchMyGroupsList();
        list->endRefresh();
    };
}

void GroupListViewController::reloadDataSource()
{
    QList<Room> groups;
    for (const CPGroupPtr &group : engine().groups.groupList())
        groups << Room{group->groupId, group->groupSubject(), group->isPublic()};
    setDataSource(groups);
}

void GroupListViewController::open(const Room &group)
{
    navigation()->push(destinations::chat({group.id, CPMessageType::GroupChat, group.name}));
}
