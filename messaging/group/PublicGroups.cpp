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
    QSet<qint64> asked;
    QSet<CPGroup *> seen;
    for (qint64 cursor = 0; !asked.contains(cursor);) {
        asked << cursor;
        const auto [page, error] = fetchPage(chat, QString::number(cursor), 500);
        if (error)
            return {.error = error};
        for (const CPGroupPtr &group : page.list) {
            if (!seen.contains(group.get()))
                all << group;
            seen << group.get();
        }
        cursor = page.cursor.toLongLong(); // the last page has none, which reads as the first
    }
    return {all};
}

}
