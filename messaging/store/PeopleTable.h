#pragma once

#include "messaging/people/CPBuddy.h"
#include "messaging/store/StoreQueue.h"

#include <QList>

/// The rows of Buddy or of Robot: people whom the open account knows by their user names. Someone without a name is
/// neither stored nor found.
template <typename Person>
class PeopleTable
{
public:
    explicit PeopleTable(StoreQueue &queue) : queue(queue) {}

protected:
    /// False when someone of that name is there already; that row stays as it is.
    bool insert(const Person &person);
    bool insert(const QList<Person> &people);
    bool replace(const Person &person);
    bool remove(const Person &person) { return !person.username.isEmpty() && remove(QList<Person>{person}); }
    bool remove(const QList<Person> &people);
    bool removeAll(const QString &account);
    /// In one transaction.
    bool replaceAll(const QList<Person> &people, const QString &account);

    QList<Person> fetchAll(const QString &account);

private:
    StoreQueue &queue;
};

class BuddyTable : public PeopleTable<CPBuddy>
{
public:
    using PeopleTable::PeopleTable;

    bool insertBuddy(const CPBuddy &buddy) { return insert(buddy); }
    bool insertBuddies(const QList<CPBuddy> &buddies) { return insert(buddies); }
    bool replaceBuddy(const CPBuddy &buddy) { return replace(buddy); }
    bool deleteBuddy(const CPBuddy &buddy) { return remove(buddy); }
    bool deleteBuddies(const QList<CPBuddy> &buddies) { return remove(buddies); }
    bool deleteAllBuddiesForAccount(const QString &account) { return removeAll(account); }
    bool replaceAllBuddies(const QList<CPBuddy> &all, const QString &account) { return replaceAll(all, account); }
    QList<CPBuddy> fetchBuddiesForLoginAccount(const QString &account) { return fetchAll(account); }
};

class RobotTable : public PeopleTable<CPRobot>
{
public:
    using PeopleTable::PeopleTable;

    bool insertRobot(const CPRobot &robot) { return insert(robot); }
    bool insertRobots(const QList<CPRobot> &robots) { return insert(robots); }
    bool replaceRobot(const CPRobot &robot) { return replace(robot); }
    bool deleteRobot(const CPRobot &robot) { return remove(robot); }
    bool deleteRobots(const QList<CPRobot> &robots) { return remove(robots); }
    bool deleteAllRobotsForAccount(const QString &account) { return removeAll(account); }
    QList<CPRobot> fetchRobotsForLoginAccount(const QString &account) { return fetchAll(account); }
};
