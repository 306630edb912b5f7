#pragma once

#include <QStringList>

/// A member of an anonymous group is the chatter "group__nick".
namespace CPAnonymousHelper {

struct Member {
    QString groupId;
    QString nick;
};

inline QString generateChatterWithGroupID(const QString &groupId, const QString &nick) { return groupId + "__" + nick; }

inline Member parseAnonymousChatter(const QString &chatter)
{
    const QStringList parts = chatter.split("__");
    return {parts.first(), parts.mid(1).join("")};
}

}
