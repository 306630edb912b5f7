#pragma once

#include "messaging/base/Shared.h"

#include <QHash>

#include <memory>

/// One object for each id while anybody holds it; nothing stays of one that nobody holds. It must outlive them all.
template <typename T>
class Registry
{
public:
    /// Make gives a new object when there is none.
    template <typename Make>
    std::shared_ptr<T> objectWithId(const QString &id, Make make)
    {
        return objects.change([&](auto &all) {
            std::weak_ptr<T> &known = all[id];
            std::shared_ptr<T> object = known.lock();
            if (!object)
                known = object = std::shared_ptr<T>(make(), [this, id](T *last) { release(id, last); });
            return object;
        });
    }

    void forgetAll() { objects = QHash<QString, std::weak_ptr<T>>(); }

private:
    void release(const QString &id, T *object)
    {
        objects.change([&](auto &all) { return all.value(id).expired() && all.remove(id); });
        delete object;
    }

    Shared<QHash<QString, std::weak_ptr<T>>> objects;
};
