#pragma once

#include "app/common/search/CPSearchDisplayController.h"
#include "app/contacts/lists/SearchedList.h"
#include "platform/ui/screens/ViewController.h"

/// What the lists of groups and of chat rooms have in common: fixed rows that lead elsewhere, the rooms below them, and
/// a search by name.
class RoomListViewController : public ViewController
{
    Q_OBJECT

public:
    /// A group or a chat room. One without a name is listed by its id.
    struct Room {
        QString id;
        QString name;
        bool isPublic = true;
    };
    struct Entry {
        QString picture;
        QString title;
        std::function<ViewController *()> screen;
    };

protected:
    struct Look {
        QString title;
        QString emptyNote;
        QList<Entry> entries = {};
        QString picture = "groupPublicHeader";
    };
    static constexpr int roomSection = 1;

    explicit RoomListViewController(const Look &look);

    virtual void open(const Room &room) = 0;

    const QList<Room> &dataSource() const { return rooms; }
    void setDataSource(const QList<Room> &rooms);
    /// For as long as there are no rooms, the list says that they could not be loaded.
    void showFailure(std::function<void()> retry);

    SearchedList *const list;
    CPSearchDisplayController<Room> *const searchController;

private:
    void fill(ListIndex index, BaseTableViewCell &cell) const;

    const Look look;
    QList<Room> rooms;
};
