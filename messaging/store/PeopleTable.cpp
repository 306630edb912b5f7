/*
 * Reads and writes the Buddy and Robot tables through one set of templates. Each method takes its
 * turn at the database from the queue, and the Row for the kind of person supplies the table, its
 * columns and the matching fields. Lists go through forEach, which skips a row that the table
 * refuses, or through a plain transaction, where any failure undoes the whole.
 */
#include "messaging/store/PeopleTable.h"

namespace {

// Columns and fields must name the same things in the same order, three of each, since write binds
// and fetchAll reads them by position.
template <typename Person>
struct Row;

template <>
struct Row<CPBuddy> {
    static constexpr char table[] = "Buddy";
    static constexpr char columns[] = "username,followState,isPendingApproval";
    static auto fields(auto &buddy) { return std::tie(buddy.username, buddy.followState, buddy.isPendingApproval); }
};

template <>
struct Row<CPRobot> {
    static constexpr char table[] = "Robot";
    static constexpr char columns[] = "username,nickname,activated";
    static auto fields(auto &robot) { return std::tie(robot.username, robot.nickname, robot.activated); }
};

template <typename Person>
bool write(SqliteDatabase &database, const QByteArray &verb, const Person &person)
{
    return !person.username.isEmpty()
        && database.run(verb + " INTO " + Row<Person>::table + " (" + Row<Person>::columns + ") VALUES (?,?,?)",
                        Row<Person>::fields(person));
}

}

template <typename Person>
bool PeopleTable<Person>::insert(const Person &person)
{
    const auto database = queue.turn();
    return database && write(*database, "INSERT", person);
}

template <typename Person>
bool PeopleTable<Person>::insert(const QList<Person> &people)
{
    const auto database = queue.turn();
    // A nameless person counts as done. write would answer false without setting a new error code,
    // and forEach would then judge by some earlier failure.
    return !people.isEmpty() && database && database->forEach(people, [&](const Person &person) {
        return person.username.isEmpty() || write(*database, "INSERT", person);
    });
}

template <typename Person>
bool PeopleTable<Person>::replace(const Person &person)
{
    const auto database = queue.turn();
    return database && write(*database, "REPLACE", person);
}

template <typename Person>
bool PeopleTable<Person>::remove(const QList<Person> &people)
{
    const auto database = queue.turn();
    return !people.isEmpty() && database && database->forEach(people, [&](const Person &person) {
        return database->run(QByteArray("DELETE FROM ") + Row<Person>::table + " WHERE username=?", person.username);
    });
}

template <typename Person>
bool PeopleTable<Person>::removeAll(const QString &account)
{
    return queue.turn(account).run(QByteArray("DELETE FROM ") + Row<Person>::table);
}

template <typename Person>
bool PeopleTable<Person>::replaceAll(const QList<Person> &people, const QString &account)
{
    const auto database = queue.turn(account);
    // An empty list just clears the table. With REPLACE a name that is listed twice keeps its last
    // entry; INSERT would fail there and undo everything.
    return database && database->transaction([&] {
        return database->run(QByteArray("DELETE FROM ") + Row<Person>::table)
            && std::ranges::all_of(people, [&](const Person &person) { return write(*database, "REPLACE", person); });
    });
}

template <typename Person>
QList<Person> PeopleTable<Person>::fetchAll(const QString &account)
{
    QList<Person> people;
    const auto database = queue.turn(account);
    SqliteRows row = database.rows(QByteArray("SELECT ") + Row<Person>::columns + " FROM " + Row<Person>::table
                                   + " WHERE username<>''");
    while (row.next())
        row.read(Row<Person>::fields(people.emplaceBack()));
    return people;
}

// The definitions above are visible only here, so a new kind of person needs a line here as well
// as a Row.
template class PeopleTable<CPBuddy>;
template class PeopleTable<CPRobot>;
