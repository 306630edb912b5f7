#include "classroom/base/Reactor.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t failures = EPOLLERR | EPOLLHUP;

epoll_event makeEvent(int handle, unsigned mask, std::uint32_t number)
{
    epoll_event event = {};
    event.events = (mask & READ_MASK ? EPOLLIN : 0u) | (mask & WRITE_MASK ? EPOLLOUT : 0u);
    event.data.u64 = std::uint64_t(number) << 32 | std::uint32_t(handle);
    return event;
}

int roundUp(EngineClock::duration wait)
{
    return int(std::max<std::int64_t>(std::chrono::ceil<std::chrono::milliseconds>(wait).count(), 0));
}

} // namespace

CACEReactor::CACEReactor() : epoll(epoll_create1(EPOLL_CLOEXEC)), wakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
    epoll_event event = makeEvent(wakeUp, READ_MASK, 0);
    if (epoll_ctl(epoll, EPOLL_CTL_ADD, wakeUp, &event) != 0)
        UC_LOG(Error, "CACEReactor::CACEReactor, failed! err=" << errno << " this=" << this);
}

CACEReactor::~CACEReactor()
{
    close(epoll);
    close(wakeUp);
}

int CACEReactor::RegisterHandler(IEventHandler &handler, unsigned mask)
{
    const int handle = handler.GetHandle();
    UC_CHECK(handle >= 0 && (mask & (READ_MASK | WRITE_MASK)), UC_ERROR_INVALID_ARGUMENT);

    Registration &registration = handlers[handle];
    if (registration.handler == &handler && registration.mask == mask)
        return UC_OK;
    const bool known = registration.handler == &handler;
    registration = {&handler, mask, known ? registration.number : ++lastNumber};
    epoll_event event = makeEvent(handle, mask, registration.number);
    // An owner that closed its descriptor without a word left an entry of ours, but none in the kernel.
    if (epoll_ctl(epoll, known ? EPOLL_CTL_MOD : EPOLL_CTL_ADD, handle, &event) != 0
        && epoll_ctl(epoll, known ? EPOLL_CTL_ADD : EPOLL_CTL_MOD, handle, &event) != 0) {
        UC_LOG(Error, "CACEReactor::RegisterHandler, failed! fd=" << handle << " err=" << errno << " this=" << this);
        handlers.erase(handle);
        return UC_ERROR_SYSTEM_CALL;
    }
    return UC_OK;
}

void CACEReactor::RemoveHandler(IEventHandler &handler)
{
    const auto found = handlers.find(handler.GetHandle());
    if (found != handlers.end() && found->second.handler == &handler) {
        epoll_ctl(epoll, EPOLL_CTL_DEL, found->first, nullptr);
        handlers.erase(found);
    }
}

void CACEReactor::HandleEvents(EngineClock::duration atMost)
{
    std::array<epoll_event, 64> events;
    const int count = epoll_wait(epoll, events.data(), int(events.size()), roundUp(atMost));
    if (count < 0 && errno != EINTR) {
        UC_LOG(Error,
               "CACEReactor::HandleEvents, failed! err=" << errno << ",reason=" << std::strerror(errno)
                                                         << " this=" << this);
    }
    for (int i = 0; i < count; ++i) {
        const int handle = int(std::uint32_t(events[i].data.u64));
        if (handle == wakeUp) {
            std::uint64_t times = 0;
            [[maybe_unused]] const auto length = read(wakeUp, &times, sizeof times);
            continue;
        }
        const auto start = EngineClock::now();
        Dispatch(handle, std::uint32_t(events[i].data.u64 >> 32), events[i].events);
        if (const auto spent = EngineClock::now() - start; spent > 500ms) {
            UC_LOG(Warn,
                   "CACEReactor::HandleEvents,process network event too slowly,network_spend=" << spent
                           / 1ms << ",inFd=" << handle << " this=" << this);
        }
    }
}

void CACEReactor::Notify()
{
    const std::uint64_t once = 1;
    [[maybe_unused]] const auto length = write(wakeUp, &once, sizeof once);
}

CACEReactor::Registration *CACEReactor::Find(int handle, std::uint32_t number)
{
    const auto found = handlers.find(handle);
    return found != handlers.end() && found->second.number == number ? &found->second : nullptr;
}

// A handler may close its descriptor, and a new one may get the same number, in any of these calls. So the registration
// is looked up again before each.
void CACEReactor::Dispatch(int handle, std::uint32_t number, std::uint32_t events)
{
    bool keep = true;
    const Registration *registration = Find(handle, number);
    if (registration && (registration->mask & READ_MASK) && (events & (EPOLLIN | failures))) {
        keep = registration->handler->OnInput();
        registration = Find(handle, number);
    }
    if (keep && registration && (registration->mask & WRITE_MASK) && (events & (EPOLLOUT | failures))) {
        keep = registration->handler->OnOutput();
        registration = Find(handle, number);
    }
    if (!keep && registration) {
        IEventHandler &handler = *registration->handler;
        RemoveHandler(handler);
        handler.OnClose();
    }
}
