/*
 * Lists the chat rooms kept in JoinedChatrooms, under an entry that pushes the screen of all
 * rooms. The record is the source of truth: reloadDataSource copies it into the rows, and forget
 * changes the record first and then reloads. A swipe and the engine's kick-out signal both end in
 * forget. A change of login state also reloads.
 */
#include "app/contacts/rooms/MyChatroomListViewController.h"

#include "app/contacts/people/Engine.h"
#include "app/contacts/rooms/ChatroomListViewController.h"
#include "app/session/ChatOpening.h"
#include "app/session/Destinations.h"
#include "app/session/JoinedChatrooms.h"
#include "app/session/Notifications.h"
#include "platform/ui/screens/NavigationController.h"

MyChatroomListViewController::MyChatroomListViewController()
    : RoomListViewController({.title = text("title.mychatroom"),
                              .emptyNote = text("chatroom.noneJoined"),
                              .entries = {{"group_joinpublicgroup", text("title.chatroomlist"),
                                           [] { return new ChatroomListViewController; }}}})
{
    // The entry rows share this list but stand for no room, so they get no action. The id is
    // copied when the actions are made, so a later reload that moves the rows cannot change which
    // room is forgotten.
    list->rowActions = [this](ListIndex index) -> QList<ListView::RowAction> {
        if (index.section != roomSection)
            return {};
        return {
            {text("delete"), theme::danger, [this, id = dataSource().value(index.row).id](int, int) { forget(id); }}};
    };
    connect(&engine().chatrooms, &CPChatroomManager::beKickedOutFromChatroom, this,
            [this](const CPChatroomPtr &room) { forget(room->chatroomId()); });
    // The rooms are the account's, which may come only now.
    connect(&Notifications::instance(), &Notifications::loginStateChange, this, [this] { reloadDataSource(); });
}

void MyChatroomListViewController::reloadDataSource()
{
    QList<Room> rooms;
    const QMap<QString, QString> record = JoinedChatrooms::all();
    for (auto room = record.begin(); room != record.end(); ++room)
        rooms << Room{room.key(), room.value()};
    // The map yields its rooms by id, and the stable sort keeps that order for equal names:
    // "Maths" and "maths" fold to the same key and stay in id order.
    std::ranges::stable_sort(rooms, {}, [](const Room &room) { return room.name.toCaseFolded(); });
    setDataSource(rooms);
}

void MyChatroomListViewController::forget(const QString &id)
{
    JoinedChatrooms::forget(id);
    reloadDataSource();
}

void MyChatroomListViewController::open(const Room &room)
{
    navigation()->push(destinations::chat({room.id, CPMessageType::ChatRoom, room.name}));
}
