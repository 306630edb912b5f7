#pragma once

#include <QJsonObject>

/// One friend, as the service lists them.
struct MyBuddy {
    /// From the service's list. Who stands in it twice counts as they stand first.
    static QList<MyBuddy> listFrom(const QJsonValue &detail);

    /// What listFrom() makes the same friend from.
    QJsonObject entry() const;

    /// What the student knows the friend as.
    QString totalname() const
    {
        for (const QString *name : {&note_name, &fullname, &nickname})
            if (!name->isEmpty())
                return *name;
        return user_code;
    }

    QString friend_id = {};
    /// Also their user name in the messaging engine.
    QString user_code = {};
    QString nickname = {};
    QString fullname = {};
    QString note_name = {};
    QString picture = {};
};
