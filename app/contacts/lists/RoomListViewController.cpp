#include "app/contacts/lists/RoomListViewController.h"

#include "platform/ui/screens/NavigationController.h"

namespace {

QString titleOf(const RoomListViewController::Room &room)
{
    return room.name.trimmed().isEmpty() ? room.id : room.name;
}

}

RoomListViewController::RoomListViewController(const Look &look)
    : list(new SearchedList(this)), searchController(new CPSearchDisplayController<Room>(
                                        list->searchBar, list, [this] { return rooms; }, &Room::name)),
      look(look)
{
    setTitle(look.title);
    setHidesTabBar(true);
    list->sectionCount = [] { return roomSection + 1; };
    list->rowsIn = [this](int section) {
        return int(section == roomSection ? rooms.size() : this->look.entries.size());
    };
    list->sectionHeight = [this](int section) {
        return section == roomSection && !this->look.entries.isEmpty() ? theme::gap : 0;
    };
    list->setLook({.ground = theme::background});
    list->showRows<BaseTableViewCell>([this](ListIndex index, BaseTableViewCell &cell) { fill(index, cell); });
    list->idOf = [this](ListIndex index) {
        return index.section == roomSection ? rooms.value(index.row).id : QString::number(index.row);
    };
    list->tappedAt = [this](ListIndex index) {
        if (index.section == roomSection)
            open(rooms.value(index.row));
        else
            navigation()->push(this->look.entries[index.row].screen());
    };

    searchController->showRows<BaseTableViewCell>([this](int row, BaseTableViewCell &cell) {
        const Room &room = searchController->resultsSource[row];
        cell.fill(titleOf(room), room.isPublic ? "groupPublicHeader" : "groupPrivateHeader");
    });
    searchController->idOf = [this](ListIndex index) { return searchController->resultsSource[index.row].id; };
    searchController->didSelect = [this](const Room &room) { open(room); };
}

void RoomListViewController::fill(ListIndex index, BaseTableViewCell &cell) const
{
    if (index.section == roomSection)
        cell.fill(titleOf(rooms.value(index.row)), look.picture);
    else
        cell.fill(look.entries[index.row].title, look.entries[index.row].picture);
    cell.setArrow(index.section != roomSection);
}

void RoomListViewController::setDataSource(const QList<Room> &wanted)
{
    rooms = wanted;
    if (look.entries.isEmpty())
        list->setEmptyView(new XGNoDataView("nodata_groups", look.emptyNote));
    else
        list->setNote(rooms.isEmpty() ? look.emptyNote : QString());
    list->reload();
    searchController->search();
}

void RoomListViewController::showFailure(std::function<void()> retry)
{
    list->setEmptyView(XGNoDataView::retrying(std::move(retry)));
}
