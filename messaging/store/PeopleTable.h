#pragma once

#include "messaging/group/CPBuddy.h"
#include "messaging/store/StoreQueue.h"

#include <QList>

/// The rows of Buddy or of Robot: people whom the open account knows by their user names. Someone without a name is
/// neither stored nor found.
template <typename Person>
class PeopleTable
{
public:
    explicit PeopleTable(StoreQueue &queue) : queue(queue) {}

    /// False when someone of that name is there already; that row stays as it is.
    bool insert(const Person &person);
    bool insert(const QList<Person> &people);
    bool replace(const Person &person);
    bool remove(const Person &person) { return remove(QList<Person>{person}); }
    bool remove(const QList<Person> &people);
    bool removeAll(const QString &account);

    QList<Person> fetchAll(const QString &account);

private:
    StoreQueue &queue;
};

using BuddyTable = PeopleTable<CPBuddy>;
using RobotTable = PeopleTable<CPRobot>;
