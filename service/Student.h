#pragma once

#include <QJsonObject>

namespace service {

/// What the service keeps about one student, as a readable document: the profile, and tables such as "homework" whose
/// entries are found by id.
class Student
{
public:
    explicit Student(const QJsonObject &document = {}) : document(document) {}

    QString uid() const { return text("uid"); }
    QJsonValue operator[](const QString &key) const { return document.value(key); }
    QString text(const QString &key) const { return document.value(key).toVariant().toString(); }
    void set(const QString &key, const QJsonValue &value);

    QJsonObject table(const QString &table) const { return document.value(table).toObject(); }
    QJsonObject entry(const QString &table, const QString &id) const { return this->table(table).value(id).toObject(); }
    void setEntry(const QString &table, const QString &id, const QJsonValue &entry);
    bool removeEntry(const QString &table, const QString &id);

    /// Secrets that only need to be recognised ("pass", "pay_pass", "token") are kept as digests.
    void setSecret(const QString &key, const QString &secret);
    bool hasSecret(const QString &key, const QString &secret) const;

    QJsonObject document;
    bool isChanged = false;
};

}
