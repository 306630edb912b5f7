#pragma once

#include <QString>

/// A member of an anonymous group is the chatter "group__nick".
namespace CPAnonymousHelper {

struct Member {
    QString groupId;
    QString nick;
};

inline QString generateChatterWithGroupID(const QString &groupId, const QString &nick) { return groupId + "__" + nick; }

/// A group id has no "_", but a nickname may.
inline Member parseAnonymousChatter(const QString &chatter)
{
    const qsizetype end = chatter.indexOf("__");
    return end < 0 ? Member{chatter, ""} : Member{chatter.left(end), chatter.mid(end + 2)};
}

}
