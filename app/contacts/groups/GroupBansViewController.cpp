/*
 * Shows the blocked members of a group as a grid of heads and lets them be unblocked. A long press
 * turns on editing, in which the grid offers deletion, and a tap on the list ends it. Fetching and
 * unblocking both finish in refreshScrollView, which reads the names from group again.
 */
#include "app/contacts/groups/GroupBansViewController.h"

#include "app/common/views/XGNoDataView.h"
#include "app/contacts/groups/HeadGrid.h"
#include "app/contacts/lists/ListNote.h"
#include "app/contacts/people/Engine.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/screens/Layout.h"

void GroupBansViewController::viewDidLoad()
{
    setTitle(text("title.groupBlackList"));
    list = new ListView(this);
    place(list, [this] { return rect(); });
    grid = new HeadGrid(list);
    grid->deleteContact = [this](const QString &username) { unblock(username); };
    list->setHeader(grid);
    // While editing is on, the empty function leaves the press without effect.
    onLongPress(grid, [this](QPoint) -> std::function<void()> {
        if (grid->isEdited())
            return {};
        return [this] { grid->setEditing(true); };
    });
    onTap(list, [this] { grid->setEditing(false); });
    fetchGroupBans();
}

void GroupBansViewController::fetchGroupBans()
{
    const auto fetched = [this](const CPNamesResult &bans) {
        // The names in the answer are not used; refreshScrollView takes them from group.
        if (!bans.error)
            return refreshScrollView();
        showHint(text("group.ban.fetchFail").arg(bans.error->description));
        list->setEmptyView(XGNoDataView::retrying([this] { fetchGroupBans(); }));
    };
    engine().groups.asyncFetchGroupBansList(group->groupId, this, withHud(text("group.ban.fetching"), fetched));
}

void GroupBansViewController::refreshScrollView()
{
    const QStringList bans = group->bans();
    grid->setPeople(bans);
    // With names to show, nullptr also takes away the retry view that an earlier failure left.
    list->setEmptyView(bans.isEmpty() ? new XGNoDataView("nodata_blocked", text("group.ban.none")) : nullptr);
    setNote(*list, bans.isEmpty() ? QString() : text("group.ban.howToRemove"));
}

void GroupBansViewController::unblock(const QString &username)
{
    const auto unblocked = [this](const CPGroupResult &result) {
        // On failure the grid stays as it was, with the person still in it.
        if (result.error)
            showHint(result.error->description);
        else
            refreshScrollView();
    };
    engine().groups.asyncUnblockOccupants({username}, group->groupId, this,
                                          withHud(text("group.ban.removing"), unblocked));
}
