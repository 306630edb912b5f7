#pragma once

#include "messaging/group/CPChatroom.h"
#include "platform/ui/screens/ViewController.h"

class ListCell;
class ListView;

/// A chat room's members, id, description and size, fetched when the screen opens.
class ChatroomDetailViewController : public ViewController
{
    Q_OBJECT

public:
    explicit ChatroomDetailViewController(const QString &chatroomId);

    void viewDidLoad() override;

private:
    void fetchChatroomInfo();
    void showFact(int row, ListCell &cell) const;

    const QString chatroomId;
    CPChatroomPtr chatroom; // null for an id that no room can have
    QStringList occupants;
    ListView *list = nullptr;
};
