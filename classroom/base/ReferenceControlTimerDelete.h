#pragma once

#include "classroom/base/ReferenceControl.h"
#include "classroom/base/ThreadManager.h"

// Counts like CReferenceControlT, but the object outlives the calls that led to its last release, so that it may let
// go of itself in its own callbacks. It goes on the releasing thread or, when the engine does not know that, on the main
// thread.
template <class Interface = IReferenceControl>
class CReferenceControlTimerDeleteT : public CReferenceControlT<Interface> {
protected:
    void OnReferenceDestroy() override
    {
        if (std::exchange(m_haveLaunched, true)) {
            return;
        }
        auto thread = CThreadManager::GetCurrentThread();
        if (!thread) {
            thread = CThreadManager::Instance().GetMainThread();
        }
        std::shared_ptr<const void> object(this, [](CReferenceControlTimerDeleteT *last) { last->Delete(); });
        if (thread) {
            thread->Dispose(std::move(object));
        }
    }

private:
    void Delete()
    {
        m_haveLaunched = false;
        // A callback on the way out may have taken a reference once more.
        if (!this->IsReferenced()) {
            delete this;
        }
    }

    bool m_haveLaunched = false;
};
