#pragma once

#include <atomic>
#include <mutex>
#include <vector>

/// The singletons of the engine, which go together when it shuts down, the newest first.
class CCleanBase
{
public:
    static void CleanAll();

protected:
    using Deleter = void (*)();

    /// Recursive: making one singleton may make others. Never destroyed, like what it guards.
    static std::recursive_mutex &lock();
    static void Add(Deleter destroy);
    static void Clean(Deleter destroy);
};

/// CSingletonT<CDnsManager>::Instance(): the one object of its class, made on first use, and again after a clean-up.
template <class T>
class CSingletonT : private CCleanBase
{
public:
    static T &Instance()
    {
        if (T *made = object.load(std::memory_order_acquire))
            return *made;
        const std::lock_guard guard(lock());
        if (!object) {
            object = new T;
            Add(Delete);
        }
        return *object;
    }

    /// Ends this one, if it is there, ahead of the others.
    static void Destroy() { Clean(Delete); }

private:
    static void Delete() { delete object.exchange(nullptr); }

    static inline std::atomic<T *> object = nullptr;
};
