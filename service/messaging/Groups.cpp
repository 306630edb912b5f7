/*
 * Answers a client's questions about chat groups and chatrooms from groups.json in Prosody's
 * folder. Each question goes through all(), which looks at the file anew and picks groups by a
 * condition; page(), users() and description() then shape the reply. The file's bytes and the
 * parsed records are kept between calls, to parse only after a change. Here the file is written
 * only by laySamples(), and only where there is none.
 */
#include "service/messaging/Groups.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>

namespace service {

namespace {

QString folderOf(const Store &store) { return store.folder + "/prosody"; }
QString fileOf(const Store &store) { return folderOf(store) + "/groups.json"; }

bool isChatroom(const QJsonObject &group) { return group["chatroom"].toBool(); }

bool has(const QJsonObject &group, const QString &username)
{
    // The owner is kept apart from the members, so both have to be looked at.
    return group["owner"] == username || group["members"].toArray().contains(username);
}

// A cursor is the number of entries before its page.
Response page(const QList<QJsonObject> &groups, qsizetype cursor = 0, qsizetype limit = 0)
{
    QJsonArray entries;
    // Without a positive limit the page runs to the end. Of five groups, cursor 2 and limit 2 give
    // the third and fourth and the next cursor "4"; the page after that has no cursor, which tells
    // the client to stop.
    for (const QJsonObject &group : groups.mid(cursor, limit > 0 ? limit : -1))
        entries.append(QJsonObject{{"id", group["id"]}, {"name", group["name"]}, {"owner", group["owner"]}});
    QJsonObject answer{{"data", entries}};
    if (cursor + entries.size() < groups.size())
        answer["cursor"] = QString::number(cursor + entries.size());
    return json(answer);
}

Response users(const QJsonObject &group, const QString &asker)
{
    QJsonArray users{QJsonObject{{"owner", group["owner"]}}};
    // The key of each entry is the person's standing, the value the name. Somebody silenced is
    // listed as "admin".
    for (const auto &member : group["members"].toArray())
        users.append(QJsonObject{{group["silenced"].toArray().contains(member) ? "admin" : "member", member}});
    // Only the owner is shown who has been cast out; others get the list without them.
    for (const auto &outcast : group["owner"] == asker ? group["outcasts"].toArray() : QJsonArray())
        users.append(QJsonObject{{"outcast", outcast}});
    return json({{"data", users}});
}

Response description(const QJsonObject &group, const QString &asker, bool withMembers)
{
    // One more than the members, for the owner. The field shieldgroup is about the asker, so the
    // same group is described differently to different people.
    QJsonObject told{{"groupid", group["id"]},
                     {"groupname", group["name"]},
                     {"affiliations_count", group["members"].toArray().size() + 1},
                     {"shieldgroup", group["silenced"].toArray().contains(asker)}};
    for (const char *key : {"description", "owner", "public", "membersonly", "allowinvites", "maxusers"})
        told[key] = group[key];
    if (withMembers)
        told["member"] = group["members"].toArray();
    return json({{"data", QJsonArray{told}}});
}

}

void Groups::laySamples(const Store &store)
{
    // NewOnly makes opening fail if the file exists, so groups that have changed since are not
    // overwritten at the next start.
    if (QFile file(fileOf(store)); QDir().mkpath(folderOf(store)) && file.open(QFile::WriteOnly | QFile::NewOnly))
        file.write(QJsonDocument(store.content("chatgroups").toArray()).toJson());
}

QList<QJsonObject> Groups::all(const std::function<bool(const QJsonObject &)> &isWanted)
{
    // Its time would not tell two quick changes apart.
    if (QFile file(fileOf(store)); file.open(QFile::ReadOnly)) {
        // The new bytes are stored and the old ones compared in one step. If the file cannot be
        // opened, the last records go on serving; if it is not valid JSON, there are no groups.
        if (const QByteArray before = std::exchange(bytes, file.readAll()); bytes != before)
            records = QJsonDocument::fromJson(bytes).array();
    }
    QList<QJsonObject> found;
    for (const QJsonValue &group : std::as_const(records))
        if (isWanted(group.toObject()))
            found << group.toObject();
    return found;
}

Response Groups::joinedBy(const QString &username)
{
    return page(all([&](const QJsonObject &group) { return !isChatroom(group) && has(group, username); }));
}

// Empty when the path leads to no group that the asker may see; the caller decides what to reply.
// The path must have at least one part.
std::optional<Response> Groups::answer(const Request &request, const QStringList &path, const QString &asker)
{
    if (path == QStringList{"chatrooms"})
        return page(all(isChatroom));
    if (path == QStringList{"publicchatgroups"}) {
        const auto isListed = [](const QJsonObject &group) { return group["public"].toBool() && !isChatroom(group); };
        // A missing or unreadable number counts as 0: the cursor then means the beginning, the
        // limit no limit.
        return page(all(isListed), std::max(request["cursor"].toInt(), 0), request["limit"].toInt());
    }
    // A private group is there only for its members.
    const QList<QJsonObject> named = all([&](const QJsonObject &group) {
        // The kind has to fit as well: a chatroom's id under "chatgroups" finds nothing.
        return path[0] == (isChatroom(group) ? u"chatrooms" : u"chatgroups") && group["id"] == path.value(1)
            && (group["public"].toBool() || has(group, asker));
    });
    // A private group looks to outsiders just like one that does not exist.
    if (named.isEmpty())
        return {};
    if (path.value(2) == u"users")
        return users(named[0], asker);
    return description(named[0], asker, request["needmembers"] == "true");
}

}
