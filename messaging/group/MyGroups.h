#pragma once

#include "messaging/chat/CPChatManager.h"
#include "messaging/group/GroupEvents.h"
#include "messaging/group/RoomRecords.h"
#include "messaging/store/GroupTable.h"

#include <mutex>

/// The groups that the account is in, in memory and in its store. Any thread may call; a group object that is left
/// over from an earlier account is not taken.
class MyGroups
{
public:
    MyGroups(CPChatManager &chat, GroupEvents &events) : chat(chat), events(events) {}

    /// In the order of their ids, so that a list on screen does not shuffle.
    QList<CPGroupPtr> groupList() const { return groups().values(); }
    /// Null when the account is not in it.
    CPGroupPtr loginGroupById(const QString &id) const { return groups().value(id); }

    /// Without those that are only held.
    QList<CPGroupPtr> keptGroups();

    QList<CPGroupPtr> load();
    void clear();
    void announce();

    /// For the time of a join, in memory only. False when it is there already.
    bool hold(const CPGroupPtr &group);
    /// Unless it was kept meanwhile.
    void release(const CPGroupPtr &group);
    void keep(const CPGroupPtr &group);
    /// Writes its row, or some of it, if the account is in it.
    void save(const CPGroupPtr &group, bool (GroupTable::*write)(const CPGroupPtr &) = &GroupTable::replaceGroup);

    /// With its conversation, if the option says so, and tells of it. False when it was not there. One that the
    /// server's list has taken away counts as there, as the news of a removal may come after that list.
    bool remove(const CPGroupPtr &group);
    void removeConversation(const QString &id);

    /// Takes the server's list. What was joined or left since it was asked for, with those groups, stays so.
    void update(const QList<XMPPGroupRoughInfo> &entries, const QList<CPGroupPtr> &before,
                const std::stop_token &session);

private:
    static bool isOfThisAccount(const CPGroupPtr &group) { return CPGroup::groupWithId(group->groupId) == group; }
    void removeConversations(const QStringList &ids, bool deleteMessages);

    CPChatManager &chat;
    GroupEvents &events;
    /// Held while memory and store change together; reading needs it not.
    std::mutex changing;
    Shared<QMap<QString, CPGroupPtr>> groups;
    QSet<QString> held;
    /// Taken away by the server's list, and nobody has told why yet.
    QSet<CPGroupPtr> missing;
};
