#pragma once

#include "app/contacts/lists/RoomListViewController.h"

/// The groups that the student is in, below the ways to found one and to find one.
class GroupListViewController : public RoomListViewController
{
    Q_OBJECT

public:
    GroupListViewController();

    void viewWillAppear() override { reloadDataSource(); }

private:
    void reloadDataSource();
    void open(const Room &group) override;
};
