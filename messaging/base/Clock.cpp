#include "messaging/base/Clock.h"

#include <atomic>

using namespace std::chrono;

namespace {

std::atomic<Clock::Duration::rep> ahead = 0, stoppedAt = 0; // 0 while it runs

// A thread that waits is not told that the clock has jumped: it looks this often.
constexpr Clock::Duration glance = 100ms;

Clock::Duration uptime() { return duration_cast<Clock::Duration>(steady_clock::now().time_since_epoch()); }

}

Clock &Clock::instance()
{
    // It outlives every alarm, also those of objects that end with the program.
    static Clock &clock = *new Clock;
    return clock;
}

Clock::Duration Clock::now()
{
    const Duration stopped(stoppedAt);
    return (stopped > 0ms ? stopped : uptime()) + Duration(ahead);
}

void Clock::advance(Duration time)
{
    ahead += time.count();
    emit instance().advanced();
}

void Clock::setRunning(bool runs) { stoppedAt = runs ? 0 : uptime().count(); }

bool Clock::waitFor(std::condition_variable &woken, std::unique_lock<std::mutex> &lock, Duration timeout,
                    const std::function<bool()> &isDone)
{
    const Duration end = now() + timeout;
    while (!isDone()) {
        const Duration left = end - now();
        if (left <= 0ms)
            return false;
        woken.wait_for(lock, std::min(left, glance));
    }
    return true;
}

Alarm::Alarm(QObject *parent) : QObject(parent)
{
    timer.setSingleShot(true);
    timer.setTimerType(Qt::PreciseTimer);
    connect(&timer, &QTimer::timeout, this, &Alarm::look);
    connect(&Clock::instance(), &Clock::advanced, this, &Alarm::look, Qt::QueuedConnection);
}

void Alarm::set(Clock::Duration delay, std::function<void()> work)
{
    this->work = std::move(work);
    due = Clock::now() + delay;
    timer.start(std::max(delay, 0ms));
}

void Alarm::cancel()
{
    timer.stop();
    work = {};
}

void Alarm::look()
{
    if (!work)
        return;
    if (const auto left = due - Clock::now(); left > 0ms)
        return timer.start(left);
    timer.stop();
    std::exchange(work, {})(); // it may set the alarm anew, or end it
}
