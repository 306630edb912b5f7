#pragma once

#include "app/contacts/lists/RoomListViewController.h"

/// All of the service's chat rooms.
class ChatroomListViewController : public RoomListViewController
{
    Q_OBJECT

public:
    ChatroomListViewController();

    void viewDidLoad() override { reloadDataSource(); }

private:
    void reloadDataSource();
    void open(const Room &room) override;
};
