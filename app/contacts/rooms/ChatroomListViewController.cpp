/*
 * Fills a room list from the chatroom manager and opens a chat for a room. Pulling the list
 * reloads it from the server, while a destroyed room is removed locally without another fetch.
 */
#include "app/contacts/rooms/ChatroomListViewController.h"

#include "app/contacts/people/Engine.h"
#include "app/session/ChatOpening.h"
#include "app/session/Destinations.h"
#include "platform/ui/screens/NavigationController.h"

ChatroomListViewController::ChatroomListViewController()
    : RoomListViewController({.title = text("title.chatroomlist"), .emptyNote = text("chatroom.none")})
{
    // The spinner stops without waiting for the fetch callback; the HUD wrapper covers the load.
    list->pulled = [this] {
        reloadDataSource();
        list->endRefresh();
    };
    // Passing this as context makes Qt drop the connection when the controller is destroyed.
    connect(&engine().chatrooms, &CPChatroomManager::beKickedOutFromChatroom, this,
            [this](const CPChatroomPtr &lost, CPChatroomBeKickedReason reason) {
                // For other reasons the room still exists, so its row stays.
                if (reason != CPChatroomBeKickedReason::Destroyed)
                    return;
                QList<Room> rooms = dataSource();
                rooms.removeIf([&](const Room &room) { return room.id == lost->chatroomId(); });
                setDataSource(rooms);
            });
}

void ChatroomListViewController::reloadDataSource()
{
    const auto fetched = [this](const CPResult<CPCursorResult<CPChatroomPtr>> &page) {
        held = page.value.list;
        QList<Room> rooms;
        for (const CPChatroomPtr &room : held)
            rooms << Room{room->chatroomId(), room->chatroomSubject()};
        setDataSource(rooms);
        // Retrying repeats the whole load, replacing the rows rather than appending.
        if (page.error)
            showFailure([this] { reloadDataSource(); });
    };
    engine().chatrooms.asyncFetchChatroomsFromServerWithCursor({}, -1, this, withHud(text("loadData"), fetched));
}

void ChatroomListViewController::open(const Room &room)
{
    navigation()->push(destinations::chat({room.id, CPMessageType::ChatRoom, room.name}));
}
