/*
 * Keeps a map from room ids to subjects in the settings, one for each login name. Every change
 * reads the whole map, alters it and writes it back, and is skipped when nothing would differ.
 */
#include "app/session/JoinedChatrooms.h"

#include "app/common/VUDFileHelper.h"
#include "messaging/Chirpa.h"

namespace JoinedChatrooms {
namespace {

QString key()
{
    const auto login = Chirpa::sharedInstance().chatManager.loginInfo();
    return login ? "OnceJoinedChatrooms_" + login->username : QString();
}

QVariantMap record() { return settings().value(key()).toMap(); }

void write(const QVariantMap &rooms)
{
    // Without a login there is no account to store the rooms under.
    if (key().isEmpty())
        return;
    settings().set(key(), rooms);
    settings().synchronize();
}

}

QMap<QString, QString> all()
{
    QMap<QString, QString> subjects;
    const QVariantMap rooms = record();
    for (auto room = rooms.begin(); room != rooms.end(); ++room)
        subjects[room.key()] = room->toString();
    return subjects;
}

void remember(const QString &id, const QString &subject)
{
    if (QVariantMap rooms = record(); !rooms.contains(id)) {
        rooms[id] = subject.isNull() ? "" : subject; // a null would not be stored
        write(rooms);
    }
}

// An unknown id costs no write.
void forget(const QString &id)
{
    if (QVariantMap rooms = record(); rooms.remove(id))
        write(rooms);
}

}
