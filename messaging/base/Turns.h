#pragma once

#include <atomic>

/// A lock that everybody gets in the order in which they came for it.
class Turns
{
public:
    void lock()
    {
        const unsigned own = came++;
        for (unsigned now = served; now != own; now = served)
            served.wait(now);
    }

    void unlock()
    {
        ++served;
        served.notify_all();
    }

    /// Whether nobody has it or waits for it.
    bool isFree() const { return served == came; }

private:
    std::atomic<unsigned> came = 0, served = 0;
};
