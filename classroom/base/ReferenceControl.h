#pragma once

#include "classroom/base/LogWrapper.h"

#include <atomic>
#include <cstdint>
#include <utility>

/// An object that lives as long as somebody counts on it. Hold it with a CSmartPointer.
class IReferenceControl
{
public:
    virtual std::uint32_t AddReference() = 0;
    virtual std::uint32_t ReleaseReference() = 0;

protected:
    virtual ~IReferenceControl() = default;
};

/// Does the counting for an object that offers `Interface`, on any thread: class CTcpTransport : public
/// CReferenceControlT<ITransport>. The count starts at 0; the object goes when it comes back to 0.
template <class Interface = IReferenceControl>
class CReferenceControlT : public Interface
{
public:
    std::uint32_t AddReference() override { return count.fetch_add(1, std::memory_order_relaxed) + 1; }

    std::uint32_t ReleaseReference() override
    {
        const std::uint32_t before = count.fetch_sub(1, std::memory_order_acq_rel);
        if (before == 0) {
            count.fetch_add(1, std::memory_order_relaxed);
            UC_LOG(Warn, "ReleaseReference,wrong value=0 this=" << static_cast<const void *>(this));
            return 0;
        }
        if (before == 1)
            OnReferenceDestroy();
        return before - 1;
    }

protected:
    virtual void OnReferenceDestroy() { delete this; }
    [[nodiscard]] bool IsReferenced() const { return count > 0; }

private:
    std::atomic<std::uint32_t> count = 0;
};

/// Holds one reference to an object with AddReference and ReleaseReference.
template <class T>
class CSmartPointer
{
public:
    CSmartPointer() = default;
    CSmartPointer(std::nullptr_t) {}
    CSmartPointer(T *object) : object(object)
    {
        if (object)
            object->AddReference();
    }
    CSmartPointer(const CSmartPointer &other) : CSmartPointer(other.object) {}
    CSmartPointer(CSmartPointer &&other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template <class Derived>
    requires std::convertible_to<Derived *, T *> CSmartPointer(const CSmartPointer<Derived> &other)
        : CSmartPointer(other.get())
    {
    }
    ~CSmartPointer() { reset(); }

    CSmartPointer &operator=(CSmartPointer other) noexcept
    {
        std::swap(object, other.object);
        return *this;
    }

    void reset()
    {
        if (T *released = std::exchange(object, nullptr))
            released->ReleaseReference();
    }

    [[nodiscard]] T *get() const { return object; }
    T *operator->() const { return object; }
    T &operator*() const { return *object; }
    explicit operator bool() const { return object != nullptr; }
    friend bool operator==(const CSmartPointer &left, const CSmartPointer &right) = default;

private:
    T *object = nullptr;
};
