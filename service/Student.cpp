/*
 * Changes to the document pass through set(), which marks the student for Store::save(). Tables
 * are copied out, altered and put back whole.
 */
#include "service/Student.h"

#include <QPasswordDigestor>
#include <QUuid>

namespace service {
namespace {

QString digest(const QString &secret, const QString &salt)
{
    // Only salt and digest are kept, so another hash, round count or length would make every
    // stored secret unrecognisable.
    return QPasswordDigestor::deriveKeyPbkdf2(QCryptographicHash::Sha256, secret.toUtf8(), salt.toUtf8(), 1000, 32).toHex();
}

}

void Student::set(const QString &key, const QJsonValue &value)
{
    document[key] = value;
    isChanged = true;
}

void Student::setEntry(const QString &table, const QString &id, const QJsonValue &entry)
{
    QJsonObject entries = this->table(table);
    entries[id] = entry;
    set(table, entries);
}

bool Student::removeEntry(const QString &table, const QString &id)
{
    QJsonObject entries = this->table(table);
    // Leaving early keeps the student unmarked, so nothing is written for an entry that was not
    // there.
    if (!entries.contains(id))
        return false;
    entries.remove(id);
    set(table, entries);
    return true;
}

void Student::setSecret(const QString &key, const QString &secret)
{
    const QString salt = QUuid::createUuid().toString(QUuid::Id128);
    set(key, salt + ":" + digest(secret, salt));
}

bool Student::hasSecret(const QString &key, const QString &secret) const
{
    const QStringList kept = text(key).split(':');
    // Neither salt nor digest contains a colon, so a proper secret splits into exactly two; an
    // absent one matches nothing.
    return kept.size() == 2 && kept[1] == digest(secret, kept[0]);
}

}
