#pragma once

#include <QMap>
#include <QString>

/// The chat rooms that the messaging account has ever entered on this machine. Without a login there are none.
namespace JoinedChatrooms {

/// Their subjects by their ids.
QMap<QString, QString> all();

/// A room that is there already keeps the subject that it had.
void remember(const QString &id, const QString &subject);
void forget(const QString &id);

}
