#pragma once

#include "app/net/Reply.h"
#include "app/session/MyBuddy.h"

#include <QDeadlineTimer>
#include <QHash>
#include <QSet>
#include <QTimer>

class BaseTableViewCell;
class CPMessage;
class CPRemarkImageView;

/// Who is behind an account name, for every screen that names or shows somebody. The service tells: of the student's
/// friends by itself, of others when they are wanted. What it told last is kept for each student, and counts until it
/// has answered, so that the student sees names also without a network.
class People : public QObject
{
    Q_OBJECT

public:
    static People &shared();

    /// Under whose name a message stands. A member of an anonymous group is the account that CPAnonymousHelper makes.
    static QString authorOf(const CPMessage &message);

    /// By the student's own note name, else by their full name or their nickname. Who is not known yet has no name
    /// while the service is being asked for it, and then the account name.
    QString nameOf(const QString &username) const;
    /// The same without a note name; empty while they are not known.
    QString ownNameOf(const QString &username) const;
    QString pictureOf(const QString &username) const;
    /// All that somebody is found by.
    QString searchedText(const QString &username) const;

    void show(const QString &username, BaseTableViewCell &cell) const;
    void show(const QString &username, CPRemarkImageView &head) const;

    /// Asks about those of whom the service has not told since it last listed the friends. All that is wanted in one
    /// turn of the event loop goes into one request. The listener is called when none of these is still without a name
    /// that the service is being asked for, and does not wait long for a service that hangs.
    void want(const QStringList &usernames, const Listener<People> &told = {});
    /// The same for a text that names somebody, at once if that can be.
    void withNameOf(const QString &username, const Listener<QString> &tell);
    bool isAsking() const { return requests > 0 || !wanted.isEmpty(); }

    /// The student's friends, as the service lists them.
    const QList<MyBuddy> &friends() const { return listed; }
    bool areFriendsKnown() const { return isLoaded; }

    /// Asks for the friends, and then anew about whoever is wanted. An answer without anybody leaves them as they were.
    void load(const Completion &done = {});
    /// The same, unless it was done a moment ago.
    void refresh();
    /// The service's answer to that.
    void keep(const Reply &reply);

    // For when the servers have agreed, and before they are asked for the new list.
    void remove(const QString &username);
    void change(const MyBuddy &buddy);

signals:
    /// After every answer.
    void changed();

private:
    People();

    struct Waiting {
        QStringList usernames;
        Listener<People> told;
    };

    Completion whileStudentStays(const std::function<void(const Reply &)> &take);
    void askSoon();
    void ask();
    void tellWhoWaits();
    void await(const QStringList &usernames);
    bool isAwaited(const QString &username) const;
    void keepOwn(const QVariantMap &card);
    void keepCards(const QStringList &usernames, const Reply &reply);
    QString lastNameOf(const QString &username) const;
    void recall();
    void store();
    void clear();

    QList<MyBuddy> listed;
    /// Also the student, and whoever has been a friend since the sign-in: the end of a friendship is told by name too.
    QHash<QString, MyBuddy> known;
    QSet<QString> asked;
    QStringList wanted;
    QSet<QString> awaited; // of whom the service may tell in a moment
    QStringList missed;    // those of a request that has failed
    QList<Waiting> waiting;

    int student = 0; // counts them
    int loads = 0;   // only the answer to the latest counts
    int requests = 0;
    QTimer patience; // with the first of them
    QDeadlineTimer fresh;
    bool isLoaded = false;
    bool isStoring = false;
    bool isRecorded = true; // whether the file has what was told last
};
