#pragma once

#include <QMutex>
#include <QString>

/// A value that any thread may read and write. It is read like a function and written like a variable:
/// `message->isRead()` and `message->isRead = true`.
template <typename T>
class Shared
{
public:
    Shared(T initial = T()) : value(std::move(initial)) {}
    Shared(const Shared &) = delete;

    T operator()() const
    {
        const QMutexLocker lock(&mutex);
        return value;
    }

    void operator=(T next)
    {
        const QMutexLocker lock(&mutex);
        std::swap(value, next);
    }

    /// Changes the value in place; no other thread sees it half changed.
    template <typename Change>
    auto change(Change change)
    {
        const QMutexLocker lock(&mutex);
        return change(value);
    }

private:
    mutable QMutex mutex;
    T value;
};

/// The name of an account, a group or a chat room: held in lower case.
class SharedName : public Shared<QString>
{
public:
    SharedName(const QString &name = {}) : Shared(name.toLower()) {}
    void operator=(const QString &name) { Shared::operator=(name.toLower()); }
};
