#pragma once

#include "messaging/base/ConversationId.h"
#include "messaging/people/CPGroup.h"
#include "messaging/store/StoreQueue.h"

#include <QList>

/// The rows of Group or of Chatroom: what the open account knows of the groups and chat rooms that it has joined.
/// User names are enciphered. A group that is read fills the object that everybody holds for its id.
class GroupTable
{
public:
    enum Kind { Groups, Chatrooms };
    explicit GroupTable(StoreQueue &queue, Kind kind = Groups);

    /// False when the group is there already; its row stays as it is.
    bool insertGroup(const CPGroupPtr &group);
    bool insertGroups(const QList<CPGroupPtr> &groups);
    bool replaceGroup(const CPGroupPtr &group);

    /// With the row of its conversation, but without the messages.
    bool deleteGroup(const QString &id, bool deleteConversation);
    bool deleteGroupIds(const QStringList &ids, bool deleteConversations);
    bool deleteAllGroupsForLoginAccount(const QString &account);

    /// Owner, administrators, members and banned users.
    bool updateGroupOccupants(const CPGroupPtr &group);
    bool updateGroupBans(const CPGroupPtr &group);

    /// Subject, description, style and largest number of members.
    bool updateGroupInfo(const CPGroupPtr &group) { return group && updateGroupsInfo({group}); }
    bool updateGroupsInfo(const QList<CPGroupPtr> &groups);

    CPGroupPtr fetchGroupForID(const QString &id);
    QList<CPGroupPtr> fetchAllGroupsForAccount(const QString &account);

private:
    bool write(SqliteDatabase &database, const QByteArray &verb, const CPGroup &group) const;
    QByteArray select() const;

    StoreQueue &queue;
    /// The table and its columns: those of a chat room are named after it.
    const QByteArray table, id, infoColumns;
    const CPConversationType type;
};
