#pragma once

#include "app/contacts/people/MyBuddy.h"

#include <QHash>
#include <QObject>

class BaseTableViewCell;
class CPRemarkImageView;

/// The messaging engine knows people only by their user names. This asks the service once who the student's friends
/// are, so that a screen can put a face to those among them. Until then, and for everybody else, there is a plain head.
class KnownFriends : public QObject
{
    Q_OBJECT

public:
    explicit KnownFriends(QObject *parent);

    /// Empty for a stranger.
    QString nameOf(const QString &username) const { return friends.value(username).totalname(); }

    void show(const QString &username, BaseTableViewCell &cell) const;
    void show(const QString &username, CPRemarkImageView &head) const;

signals:
    void loaded();

private:
    QHash<QString, MyBuddy> friends;
};
