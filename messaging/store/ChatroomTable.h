#pragma once

#include "messaging/store/GroupTable.h"

/// The rows of Chatroom. A chat room is kept as its group is, in a table of its own.
class ChatroomTable : private GroupTable
{
public:
    explicit ChatroomTable(StoreQueue &queue) : GroupTable(queue, Chatrooms) {}

    bool insertChatroom(const CPGroupPtr &room) { return insertGroup(room); }
    bool insertChatrooms(const QList<CPGroupPtr> &rooms) { return insertGroups(rooms); }
    bool replaceChatroom(const CPGroupPtr &room) { return replaceGroup(room); }

    bool deleteChatroom(const QString &id, bool withConversation) { return deleteGroup(id, withConversation); }
    bool deleteChatrooms(const QStringList &ids, bool conversations) { return deleteGroupIds(ids, conversations); }
    bool deleteAllChatroomsForLoginAccount(const QString &account) { return deleteAllGroupsForLoginAccount(account); }

    bool updateChatroomInfo(const CPGroupPtr &room) { return updateGroupInfo(room); }
    bool updateChatroomsInfo(const QList<CPGroupPtr> &rooms) { return updateGroupsInfo(rooms); }

    CPGroupPtr fetchChatroomForID(const QString &id) { return fetchGroupForID(id); }
    QList<CPGroupPtr> fetchAllChatroomsForAccount(const QString &account) { return fetchAllGroupsForAccount(account); }
};
