#pragma once

#include "service/base/Money.h"

#include <QJsonArray>
#include <QJsonObject>

namespace service {

/// A readable document that the service keeps: plain values, and tables whose entries are found by id.
class Record
{
public:
    explicit Record(const QJsonObject &document = {}) : document(document) {}

    QJsonValue operator[](const QString &key) const { return document.value(key); }
    QString text(const QString &key) const { return document.value(key).toVariant().toString(); }
    double number(const QString &key) const { return document.value(key).toVariant().toDouble(); }
    void set(const QString &key, const QJsonValue &value);
    void remove(const QString &key);

    QJsonObject table(const QString &table) const { return document.value(table).toObject(); }
    QJsonObject entry(const QString &table, const QString &id) const { return this->table(table).value(id).toObject(); }
    void setEntry(const QString &table, const QString &id, const QJsonObject &entry);
    [[nodiscard]] bool removeEntry(const QString &table, const QString &id);
    /// Gives the entry an id of its own, above all others in the table.
    QString addEntry(const QString &table, QJsonObject entry);

    QJsonObject document;
    bool isChanged = false;
};

/// A student or teacher: the profile under the names that replies use, and what the person did here.
class Person : public Record
{
public:
    using Record::Record;

    QString uid() const { return text("uid"); }
    QString name() const { return text(text("full_name").isEmpty() ? "nick" : "full_name"); }

    /// Stands in the addresses of pages that differ by who looks, for as long as the person stays signed in.
    QString viewerKey() const { return text("token"); }

    /// Passwords only need to be recognised, so they are kept as salted digests.
    void setSecret(const QString &key, const QString &secret);
    [[nodiscard]] bool hasSecret(const QString &key, const QString &secret) const;

    Money balance() const { return Money::of((*this)["balance"]); }
    /// Changes the balance or the points and notes what for.
    void addMoney(Money amount, const QString &reason);
    void addPoints(int points, const QString &reason);
};

}
