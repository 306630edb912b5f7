#pragma once

#include "service/base/Record.h"

#include <QHash>
#include <QMap>

#include <map>

namespace service {

/// What the service knows. Content is written in service/content and never changes; people do, and are kept one file
/// each in the state folder, so that they outlive the service.
class Store
{
public:
    explicit Store(const QString &folder);

    /// The file service/content/<name>.json. Days in it are counted from today, so that there is always homework for
    /// tomorrow: "@1@" is tomorrow's date, "@-2 18:30@" half past six the day before yesterday, and "@-2 18:30 s@" the
    /// same in seconds since 1970. "{service}" is the address that the service has when it answers.
    QJsonValue content(const QString &name) const;
    /// The entry of a content list whose "id" is the one asked for, or an empty object.
    QJsonObject item(const QString &list, const QString &id) const;

    /// The page of a recorded lesson, as that person sees it: what costs money is offered until it is bought.
    static QString lessonAddress(const QString &id, const Person *viewer);

    /// The "results" of a reference table, from resources/basicdata.
    QJsonValue table(const QString &name) const;
    QString subjectId(const QString &subject) const; ///< "190" for "初中数学"
    QString subjectName(const QString &id) const;

    Person *person(const QString &uid);
    Person *withAccount(const QString &account);   ///< a phone number or e-mail address
    Person *withUserCode(const QString &userCode); ///< the name that friends and messages know
    Person *withToken(const QString &token);
    Person &add(const QJsonObject &document);
    QList<Person *> people();
    /// For whoever runs the service: the written password while it still holds. Of another, only a digest is known.
    QString passwordToShow(const Person &person) const;

    /// Gives the person a new login token; the one before ends.
    QString signIn(Person &person);

    /// What belongs to nobody in particular.
    Record shared;

    /// Writes what changed since.
    void save();

    const QString folder;

private:
    QMap<QString, QString> subjects() const; ///< names by id
    Person *with(const QString &key, const QString &value);

    std::map<QString, Person> everybody;
    mutable QHash<QString, QJsonValue> contents;
};

}
