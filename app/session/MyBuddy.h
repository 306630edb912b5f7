#pragma once

#include <QJsonValue>

/// One friend, as the service lists them.
struct MyBuddy {
    /// From the service's list. Who stands in it twice counts as they stand first.
    static QList<MyBuddy> listFrom(const QJsonValue &detail);

    /// What the friend is filed under and found by.
    QString totalname() const
    {
        for (const QString *name : {&note_name, &fullname, &nickname})
            if (!name->isEmpty())
                return *name;
        return user_code;
    }
    /// What their row in the list of friends reads.
    QString rowName() const { return note_name.isEmpty() && !nickname.isEmpty() ? nickname : totalname(); }

    QString friend_id = {};
    /// Also their user name in the messaging engine.
    QString user_code = {};
    QString nickname = {};
    QString fullname = {};
    QString note_name = {};
    QString picture = {};
};
