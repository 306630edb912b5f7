#include "app/contacts/groups/PublicGroupListViewController.h"

#include "app/contacts/groups/PublicGroupDetailViewController.h"
#include "app/contacts/people/Engine.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int pageSize = 50;

}

PublicGroupListViewController::PublicGroupListViewController()
    : RoomListViewController({.title = text("title.publicGroup"), .emptyNote = text("group.nonePublic")})
{
    list->pulled = [this] {
        reloadDataSource();
        list->endRefresh();
    };
    list->endReached = [this] {
        if (cursor.isEmpty())
            list->endLoading(false);
        else
            fetchPage(cursor);
    };
    connect(list->searchBar, &SearchBar::searched, this, &PublicGroupListViewController::searchById);
}

void PublicGroupListViewController::reloadDataSource()
{
    showHud(text("loadData"));
    fetchPage({});
}

void PublicGroupListViewController::fetchPage(const QString &from)
{
    const auto fetched = [this, from, fetch = ++fetches](const CPResult<CPCursorResult<CPGroupPtr>> &page) {
        if (fetch != fetches)
            return;
        hideHud();
        if (page.error) {
            showFailure([this] { reloadDataSource(); });
            if (from.isEmpty() && !dataSource().isEmpty())
                showHint(text("loadDataFailed"));
            return list->failLoading();
        }
        QList<Room> groups = from.isEmpty() ? QList<Room>() : dataSource();
        for (const CPGroupPtr &group : page.value.list)
            groups << Room{group->groupId, group->groupSubject()};
        setDataSource(groups);
        cursor = page.value.cursor;
        list->endLoading(!cursor.isEmpty());
    };
    engine().groups.asyncFetchPublicGroupsFromServerWithCursor(from, pageSize, this, fetched);
}

void PublicGroupListViewController::searchById(const QString &id)
{
    const auto isFound = [&](const Room &group) { return RealtimeSearchUtil::realtimeSearchString(id, group.name); };
    if (id.isEmpty() || std::ranges::any_of(dataSource(), isFound))
        return;
    if (const auto loaded = std::ranges::find(dataSource(), id, &Room::id); loaded != dataSource().end())
        return searchController->replaceResults({*loaded});
    const auto answered = [this, id](const CPGroupResult &found) {
        if (found.error)
            return showHint(text("notFound"));
        if (list->searchBar->text() == id)
            searchController->replaceResults({{found.value->groupId, found.value->groupSubject()}});
    };
    engine().groups.asyncSearchPublicGroupWithGroupId(id, this, withHud(text("searching"), answered));
}

void PublicGroupListViewController::open(const Room &group)
{
    auto *detail = new PublicGroupDetailViewController(group.id);
    detail->setTitle(group.name.isEmpty() ? group.id : group.name);
    navigation()->push(detail);
}
