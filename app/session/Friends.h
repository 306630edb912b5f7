#pragma once

#include "app/net/Reply.h"
#include "app/session/MyBuddy.h"

#include <QHash>

#include <optional>

/// The student's friends, for every screen that lists or names them. They are the service's, which is asked after a
/// sign-in and whenever the student or the messaging engine has changed something.
class Friends : public QObject
{
    Q_OBJECT

public:
    static Friends &shared();

    const QList<MyBuddy> &all() const { return friends; }
    /// The student, or whoever has been a friend since the sign-in: the end of a friendship is told by name too.
    std::optional<MyBuddy> find(const QString &username) const;
    /// Whether the service has told who they are.
    bool areKnown() const { return isLoaded; }

    /// An answer without anybody leaves them as they were.
    void load(const Completion &done = {});
    /// The service's answer to that.
    void keep(const Reply &reply);

    // For when the servers have agreed, and before they are asked for the new list.
    void remove(const QString &username);
    void change(const MyBuddy &buddy);

    /// Nothing is left for the next account, not even an answer that is still on its way.
    void clear();

signals:
    void changed();
    void notLoaded(const Reply &reply);

private:
    Friends() = default;

    void keepOwn(const QVariantMap &card);

    QList<MyBuddy> friends;
    QHash<QString, MyBuddy> met;
    bool isLoaded = false;
    /// Only the answer to the latest load counts.
    int version = 0;
};
