#pragma once

#include <QObject>
#include <QVariantMap>

/// A store of small values that outlive a run: one property list, readable by its owner alone.
/// It writes itself soon after a change; synchronize() writes at once. Used from one thread.
class UserDefaults : public QObject
{
public:
    /// A damaged file is set aside and the store starts empty.
    explicit UserDefaults(const QString &path, QObject *parent = nullptr);
    ~UserDefaults() override;

    /// The application's store, in its Library folder.
    static UserDefaults &standard();

    /// An invalid value when there is none.
    QVariant value(const QString &key) const { return values.value(key); }
    bool contains(const QString &key) const { return values.contains(key); }
    QString text(const QString &key) const { return value(key).toString(); }
    bool boolean(const QString &key) const { return value(key).toBool(); }
    qint64 integer(const QString &key) const { return value(key).toLongLong(); }

    /// A null value removes the key.
    void set(const QString &key, const QVariant &value);
    void remove(const QString &key) { set(key, {}); }

    bool synchronize();

private:
    QString path;
    QVariantMap values;
    bool changed = false;
};
