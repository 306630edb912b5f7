/*
 * Changes documents and marks them as changed, so that whoever keeps them knows what to write.
 * Table changes, secrets, money and points all end in set(); money and points also add an entry to
 * a table of their own.
 */
#include "service/base/Record.h"

#include <QDateTime>
#include <QPasswordDigestor>
#include <QUuid>

namespace service {
namespace {

QString digest(const QString &secret, const QString &salt)
{
    return QPasswordDigestor::deriveKeyPbkdf2(QCryptographicHash::Sha256, secret.toUtf8(), salt.toUtf8(), 1000, 32)
        .toHex();
}

}

void Record::set(const QString &key, const QJsonValue &value)
{
    document[key] = value;
    isChanged = true;
}

void Record::remove(const QString &key)
{
    document.remove(key);
    isChanged = true;
}

void Record::setEntry(const QString &table, const QString &id, const QJsonObject &entry)
{
    // This is a copy, so the entry counts only once the table is set again. An absent table starts
    // empty.
    QJsonObject entries = this->table(table);
    entries[id] = entry;
    set(table, entries);
}

bool Record::removeEntry(const QString &table, const QString &id)
{
    QJsonObject entries = this->table(table);
    if (!entries.contains(id))
        return false;
    entries.remove(id);
    set(table, entries);
    return true;
}

QString Record::addEntry(const QString &table, QJsonObject entry)
{
    // Ids are compared as numbers, so "10" is above "9"; one that is no number counts as 0. With
    // "2" and "7" the new id is "8". Removing the highest entry frees its id for the next.
    int highest = 0;
    for (const QString &id : this->table(table).keys())
        highest = std::max(highest, id.toInt());
    const QString id = QString::number(highest + 1);
    entry["id"] = id;
    setEntry(table, id, entry);
    return id;
}

void Person::setSecret(const QString &key, const QString &secret)
{
    // A fresh salt each time makes equal passwords look different in the records.
    const QString salt = QUuid::createUuid().toString(QUuid::Id128);
    set(key, salt + ":" + digest(secret, salt));
}

bool Person::hasSecret(const QString &key, const QString &secret) const
{
    const QStringList kept = text(key).split(':');
    return kept.size() == 2 && kept[1] == digest(secret, kept[0]);
}

// A negative amount takes money away: -750 fen turns "10.00" into "2.50". A person without a
// balance starts from zero.
void Person::addMoney(Money amount, const QString &reason)
{
    set("balance", (balance() + amount).text());
    addEntry("payments",
             {{"money", amount.text()}, {"change_type", reason}, {"create_time", QDateTime::currentSecsSinceEpoch()}});
}

void Person::addPoints(int points, const QString &reason)
{
    set("points", number("points") + points);
    addEntry("pointChanges", {{"Integral", points}, {"type", reason}, {"time", QDateTime::currentSecsSinceEpoch()}});
}

}
