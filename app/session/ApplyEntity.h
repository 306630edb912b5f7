#pragma once

#include <QVariantMap>

/// One request to the student: to be their friend or, with a group's id, to join a group of theirs.
struct ApplyEntity {
    enum Answer { Untreated, Accepted, Refused, Ignored };

    /// From an entry of the service's list.
    static ApplyEntity withEntry(const QVariantMap &entry);
    /// What withEntry() makes the same application to a group from.
    QVariantMap groupEntry() const;

    bool isForGroup() const { return !groupId.isEmpty(); }
    /// The same request, however it is answered.
    bool operator==(const ApplyEntity &other) const;

    QString userid = {};
    QString name = {};
    QString pic = {};
    QString User_code = {};
    qint64 Respond = Untreated;
    QString Create_time = {};
    QString Respond_time = {};
    QString msg = {};
    QString record_id = {};

    QString groupId = {};
    QString groupname = {};
};
