#pragma once

#include "app/contacts/lists/RoomListViewController.h"

/// The chat rooms that the student has been in, below the way to all of them. A swipe only takes one off this list.
class MyChatroomListViewController : public RoomListViewController
{
    Q_OBJECT

public:
    MyChatroomListViewController();

    void viewWillAppear() override { reloadDataSource(); }

private:
    void reloadDataSource();
    void forget(const QString &id);
    void open(const Room &room) override;
};
