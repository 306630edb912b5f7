/*
 * Keeps one destroy function for each singleton made through it and runs them newest first, all
 * under one recursive lock.
 */
#include "classroom/base/Singleton.h"

namespace {

std::vector<void (*)()> &destroyers()
{
    static auto &list = *new std::vector<void (*)()>;
    return list;
}

} // namespace

void CCleanBase::CleanAll()
{
    const std::lock_guard guard(lock());
    while (!destroyers().empty()) {
        const Deleter destroy = destroyers().back();
        // Taken off before the call, because a destructor may itself make or end singletons and so
        // change the list.
        destroyers().pop_back();
        destroy();
    }
}

std::recursive_mutex &CCleanBase::lock()
{
    static std::recursive_mutex &mutex = *new std::recursive_mutex;
    return mutex;
}

void CCleanBase::Add(Deleter destroy) { destroyers().push_back(destroy); }

void CCleanBase::Clean(Deleter destroy)
{
    const std::lock_guard guard(lock());
    std::erase(destroyers(), destroy);
    destroy();
}
