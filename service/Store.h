#pragma once

#include "service/Student.h"

#include <QHash>
#include <QJsonArray>
#include <QMap>

#include <memory>

namespace service {

/// What the service knows. Content is written in service/content and never changes; students change, and are kept one
/// file each in the state folder, so that they outlive the service.
class Store
{
public:
    explicit Store(const QString &folder);

    /// The file service/content/<name>.json.
    QJsonValue content(const QString &name) const;
    /// The element of a content list whose "id" is the one asked for, or an empty object.
    QJsonObject item(const QString &list, const QString &id) const;

    Student *student(const QString &uid);
    Student *withAccount(const QString &account); ///< a phone number or e-mail address
    Student *withUserCode(const QString &code);   ///< the name that friends and messages know
    Student *withToken(const QString &token);
    Student &add(const QJsonObject &document);
    QList<Student *> allStudents();

    /// Gives the student a new login token; the one before ends.
    QString signIn(Student &student);

    /// Writes the students that changed since.
    void save();

    /// Codes sent to phone numbers and e-mail addresses, as the person trying the service reads them.
    QMap<QString, QString> codes;

private:
    Student *with(const QString &key, const QString &value);

    QString folder;
    std::map<QString, Student> students;
    mutable QHash<QString, QJsonValue> contents;
};

}
