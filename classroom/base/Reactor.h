#pragma once

#include "classroom/base/EngineClock.h"

#include <cstdint>
#include <unordered_map>

/// What a socket is watched for.
enum EventMask : unsigned { READ_MASK = 4, WRITE_MASK = 8 };

/// The owner of a descriptor that a reactor watches. A false from OnInput or OnOutput means that the descriptor is done
/// with: the reactor lets go of it and calls OnClose.
class IEventHandler
{
public:
    [[nodiscard]] virtual int GetHandle() const = 0;
    virtual bool OnInput() { return false; }
    /// Room to write, a finished connect, or an error while only these are watched.
    virtual bool OnOutput() { return false; }
    virtual void OnClose() {}

protected:
    ~IEventHandler() = default;
};

/// Waits for the sockets of one network thread and tells their owners. Only that thread uses it, but for Notify.
class CACEReactor
{
public:
    CACEReactor();
    ~CACEReactor();
    CACEReactor(const CACEReactor &) = delete;
    CACEReactor &operator=(const CACEReactor &) = delete;

    /// False when the system had no descriptors to give.
    [[nodiscard]] bool IsOpen() const { return epoll >= 0 && wakeUp >= 0; }

    /// Watches the handler's descriptor for exactly these events from now on.
    int RegisterHandler(IEventHandler &handler, unsigned mask);
    /// Safe to call for a handler that is not watched.
    void RemoveHandler(IEventHandler &handler);

    /// Waits for events, at most this long, and tells the handlers.
    void HandleEvents(EngineClock::duration atMost);
    /// Ends the wait, from any thread.
    void Notify();

private:
    struct Registration {
        IEventHandler *handler = nullptr;
        unsigned mask = 0;
        std::uint32_t number = 0; // tells it from an earlier one of the same descriptor
    };

    Registration *Find(int handle, std::uint32_t number);
    void Dispatch(int handle, std::uint32_t number, std::uint32_t events);

    int epoll = -1;
    int wakeUp = -1;
    std::uint32_t lastNumber = 0;
    std::unordered_map<int, Registration> handlers;
};
