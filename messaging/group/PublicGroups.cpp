#include "messaging/group/PublicGroups.h"

#include "messaging/base/TextUtils.h"
#include "messaging/chat/ChatCore.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/config/XDHttpManager.h"
#include "messaging/group/RoomRecords.h"

#include <QUrl>

namespace publicgroups {

CPGroupsPage fetchPage(const ChatCore &chat, const QString &cursor, qint64 pageSize)
{
    if (!chat.isConnected())
        return {.error = errors::ServerNotReachable};
    const QString from = cursor.isEmpty() ? QString() : "&cursor=" + QUrl::toPercentEncoding(cursor);
    const QString query = pageSize < 1 ? QString() : "?limit=" + QString::number(pageSize) + from;
    const RestReply reply = XDHttpManager::httpWithApiAfterAppkey({.path = "publicchatgroups" + query});
    if (reply.error)
        return {.error = reply.error};
    CPCursorResult<CPGroupPtr> page{.cursor = safeStringValueForKey(reply.body, "cursor")};
    for (const XMPPGroupRoughInfo &entry : groupRoughInfoListFromDictionaries(reply.body["data"].toArray())) {
        if (const CPGroupPtr group = CPGroup::groupWithId(CPUsernameConverter::key2GroupId(entry.groupJid))) {
            group->info.change([&](CPGroupInfo &info) { info.groupSubject = entry.groupSubject; });
            page.list << group;
        }
    }
    return {page};
}

CPGroupsResult fetchAll(const ChatCore &chat)
{
    QList<CPGroupPtr> all;
    QSet<CPGroup *> seen;
    QString cursor = "0";
    // A page without anything new is the last, whatever its cursor says.
    for (qsizetype before = -1; !cursor.isEmpty() && all.size() > before;) {
        before = all.size();
        const auto [page, error] = fetchPage(chat, cursor, 500);
        if (error)
            return {.error = error};
        for (const CPGroupPtr &group : page.list) {
            if (!seen.contains(group.get()))
                all << group;
            seen << group.get();
        }
        cursor = page.cursor;
    }
    return {all};
}

}
