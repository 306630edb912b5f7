#pragma once

#include "app/session/MyBuddy.h"

#include <QHash>
#include <QObject>

class BaseTableViewCell;
class CPRemarkImageView;

/// The messaging engine knows people only by their user names. This asks the service who they are, so that a screen can
/// show them as the student knows them: friends as on the contacts page, everybody else by their own names.
class KnownPeople : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// loaded() follows, whatever the service answers.
    void ask(const QStringList &usernames);

    /// Empty until the service has answered; the user name when it tells no other.
    QString nameOf(const QString &username) const { return find(username).rowName(); }
    QString pictureOf(const QString &username) const { return find(username).picture; }
    /// All that somebody is found by.
    QString searchedText(const QString &username) const;

    void show(const QString &username, BaseTableViewCell &cell) const;
    void show(const QString &username, CPRemarkImageView &head) const;

signals:
    void loaded();

private:
    MyBuddy find(const QString &username) const;
    void endRequest();

    QHash<QString, MyBuddy> strangers;
    int requests = 0; // under way
};
