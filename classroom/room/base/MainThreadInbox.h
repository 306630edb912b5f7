#pragma once

#include "classroom/base/ThreadManager.h"

/// Takes work from any thread to the main one, where it is made and destroyed. What still waits then is dropped.
class MainThreadInbox
{
public:
    void Post(std::invocable auto work) const
    {
        thread->GetMsgQueue().Post([owner = std::weak_ptr(life), work = std::move(work)]() mutable {
            if (!owner.expired())
                work();
        });
    }

private:
    const std::shared_ptr<CThreadWrapper> thread = CThreadManager::Instance().GetMainThread();
    const std::shared_ptr<void> life = std::make_shared<char>();
};
