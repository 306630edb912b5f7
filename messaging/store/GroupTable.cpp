#include "messaging/store/GroupTable.h"

#include "messaging/base/Cipher.h"

namespace {

const QByteArray occupantColumns = "owner,admins,members,outcasts";

QString enciphered(const QString &text) { return text.isEmpty() ? QString("") : CPAES256Base64Encrypt(text); }
QString enciphered(const QStringList &names) { return enciphered(names.join(',')); }

QStringList names(const QString &stored) { return CPAES256Base64Decrypt(stored).split(',', Qt::SkipEmptyParts); }

// The values of the info columns and of the occupant columns, in their order.
auto infoOf(const CPGroupInfo &info)
{
    return std::tuple(info.groupSubject, info.groupDescription, info.groupSetting.groupStyle,
                      info.groupSetting.groupMaxUsersCount);
}
auto occupantsOf(const CPGroupInfo &info)
{
    return std::tuple(enciphered(info.owner), enciphered(info.admins), enciphered(info.members), enciphered(info.bans));
}

// What the row leaves empty stays as it is.
void fill(CPGroupInfo &info, const SqliteRows &row)
{
    const auto text = [&](int column, auto &field, auto read) {
        if (const QString stored = row.text(column); !stored.isEmpty())
            field = read(stored);
    };
    info.groupSubject = row.text(1);
    info.groupDescription = row.text(2);
    info.groupSetting = {CPGroupStyle(row.integer(3)), row.integer(4)};
    text(5, info.owner, CPAES256Base64Decrypt);
    text(6, info.admins, names);
    text(7, info.members, names);
    text(8, info.bans, names);
    text(9, info.occupants, [](const QString &map) { return occupantMapWithJSONString(CPAES256Base64Decrypt(map)); });
    // The owner counts too.
    info.groupOccupantsCount = info.admins.size() + info.members.size() + info.bans.size() + 1;
}

QList<CPGroupPtr> readAll(SqliteRows row)
{
    QList<CPGroupPtr> groups;
    while (row.next()) {
        const CPGroupPtr group = CPGroup::groupWithId(row.text(0));
        if (!group)
            continue;
        group->info.change([&](CPGroupInfo &info) { fill(info, row); });
        groups << group;
    }
    return groups;
}

}

GroupTable::GroupTable(StoreQueue &queue, Kind kind)
    : queue(queue), table(kind == Groups ? "\"Group\"" : "Chatroom"), id(kind == Groups ? "groupId" : "chatroomId"),
      infoColumns(kind == Groups ? "groupSubject,groupDescription,groupStyle,maxUsersCount"
                                 : "chatroomSubject,chatroomDescription,chatroomStyle,maxUsersCount"),
      type(kind == Groups ? CPConversationType::GroupChat : CPConversationType::ChatRoom)
{
}

bool GroupTable::write(SqliteDatabase &database, const QByteArray &verb, const CPGroup &group) const
{
    const CPGroupInfo info = group.info();
    // Only in an anonymous group do members go by nicknames.
    const bool hasNicknames = info.groupSetting.groupStyle == CPGroupStyle::Anonymous;
    return database.run(
        verb + " INTO " + table + " (" + id + "," + infoColumns + "," + occupantColumns
            + ",occupantsMap) VALUES (?,?,?,?,?,?,?,?,?,?)",
        std::tuple_cat(std::tuple(group.groupId), infoOf(info), occupantsOf(info),
                       std::tuple(enciphered(hasNicknames ? occupantMapToJSONString(info.occupants) : QString()))));
}

bool GroupTable::insertGroup(const CPGroupPtr &group)
{
    const auto database = queue.turn();
    return group && database && write(*database, "INSERT", *group);
}

bool GroupTable::insertGroups(const QList<CPGroupPtr> &groups)
{
    const auto database = queue.turn();
    return !groups.isEmpty() && database
        && database->forEach(groups, [&](const CPGroupPtr &group) { return write(*database, "INSERT", *group); });
}

bool GroupTable::replaceGroup(const CPGroupPtr &group)
{
    const auto database = queue.turn();
    return group && database && write(*database, "REPLACE", *group);
}

bool GroupTable::deleteGroup(const QString &groupId, bool deleteConversation)
{
    return !groupId.isEmpty() && deleteGroupIds({groupId}, deleteConversation);
}

bool GroupTable::deleteGroupIds(const QStringList &ids, bool deleteConversations)
{
    const auto database = queue.turn();
    return !ids.isEmpty() && database && database->transaction([&] {
        return database->run("DELETE FROM " + table + " WHERE " + id + " IN " + sqliteList, ids)
            && (!deleteConversations
                || database->run("DELETE FROM Conversation WHERE chatter IN " + sqliteList
                                     + " AND isGroupConversation=?",
                                 ids, type));
    });
}

bool GroupTable::deleteAllGroupsForLoginAccount(const QString &account)
{
    return queue.turn(account).run("DELETE FROM " + table);
}

bool GroupTable::updateGroupOccupants(const CPGroupPtr &group)
{
    return group
        && queue.turn().run("UPDATE " + table + " SET (" + occupantColumns + ")=(?,?,?,?) WHERE " + id + "=?",
                            std::tuple_cat(occupantsOf(group->info()), std::tuple(group->groupId)));
}

bool GroupTable::updateGroupBans(const CPGroupPtr &group)
{
    return group
        && queue.turn().run("UPDATE " + table + " SET outcasts=? WHERE " + id + "=?", enciphered(group->info().bans),
                            group->groupId);
}

bool GroupTable::updateGroupsInfo(const QList<CPGroupPtr> &groups)
{
    const auto database = queue.turn();
    return !groups.isEmpty() && database && database->forEach(groups, [&](const CPGroupPtr &group) {
        return database->run("UPDATE " + table + " SET (" + infoColumns + ")=(?,?,?,?) WHERE " + id + "=?",
                             std::tuple_cat(infoOf(group->info()), std::tuple(group->groupId)));
    });
}

QByteArray GroupTable::select() const
{
    return "SELECT " + id + "," + infoColumns + "," + occupantColumns + ",occupantsMap FROM " + table;
}

CPGroupPtr GroupTable::fetchGroupForID(const QString &wanted)
{
    const auto database = queue.turn();
    return readAll(database.rows(select() + " WHERE " + id + "=?", wanted)).value(0);
}

QList<CPGroupPtr> GroupTable::fetchAllGroupsForAccount(const QString &account)
{
    const auto database = queue.turn(account);
    return readAll(database.rows(select()));
}
