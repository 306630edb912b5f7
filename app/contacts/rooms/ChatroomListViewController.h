#pragma once

#include "app/contacts/lists/RoomListViewController.h"
#include "messaging/group/CPChatroom.h"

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

    /// The engine forgets a room that nobody holds, and the chat would enter one without a subject.
    QList<CPChatroomPtr> held;
};
