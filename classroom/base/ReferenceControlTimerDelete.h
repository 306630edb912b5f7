#pragma once

#include "classroom/base/ReferenceControl.h"
#include "classroom/base/ThreadManager.h"

/// Counts like CReferenceControlT, but the object outlives the calls that led to its last release, so that it may let
/// go of itself in its own callbacks.
template <class Interface = IReferenceControl>
class CReferenceControlTimerDeleteT : public CReferenceControlT<Interface>
{
protected:
    /// Where the object goes: on the releasing thread or, when the engine does not know that, on the main thread.
    [[nodiscard]] virtual std::shared_ptr<CThreadWrapper> GetLastThread() const
    {
        const auto current = CThreadManager::GetCurrentThread();
        return current ? current : CThreadManager::Instance().GetMainThread();
    }

    /// The last reference has gone: time to end what could still call others back.
    virtual void OnReleased() {}

    void OnReferenceDestroy() override
    {
        if (std::exchange(m_haveLaunched, true))
            return;
        OnReleased();
        std::shared_ptr<const void> object(this, [](CReferenceControlTimerDeleteT *last) { last->Delete(); });
        if (const auto thread = GetLastThread())
            thread->Dispose(std::move(object));
    }

private:
    void Delete()
    {
        m_haveLaunched = false;
        // A callback on the way out may have taken a reference once more.
        if (!this->IsReferenced())
            delete this;
    }

    bool m_haveLaunched = false;
};
