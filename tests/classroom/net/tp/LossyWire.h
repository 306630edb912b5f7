#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/base/EngineClock.h"

#include <functional>
#include <map>
#include <random>

/// Carries datagrams as a bad network does, in the time of the engine's clock. What happens is the same in every run.
class LossyWire
{
public:
    using Receiver = std::function<void(CDataPackage)>;

    double lost = 0, repeated = 0, late = 0; // shares of all datagrams
    std::chrono::milliseconds delay{10};
    double rate = 0; // bytes a millisecond, with a queue of 64 KB before it; 0 for any

    void send(const CDataPackage &datagram, const Receiver &receiver)
    {
        const auto now = EngineClock::now();
        const std::chrono::duration<double, std::milli> queue = rate > 0 ? free - now : free - free;
        if (chance() < lost || queue.count() * rate > 0x10000)
            return;
        if (rate > 0)
            free = std::max(free, now)
                + std::chrono::microseconds(std::int64_t(double(datagram.GetPackageLength()) * 1000 / rate));
        const int copies = chance() < repeated ? 2 : 1;
        for (int i = 0; i < copies; ++i) {
            const std::chrono::milliseconds more(chance() < late ? int(40 * chance()) : 0);
            underway.emplace(std::max(free, now) + delay + more, [receiver, datagram] { receiver(datagram); });
        }
    }

    void deliver()
    {
        while (!underway.empty() && underway.begin()->first <= EngineClock::now())
            underway.extract(underway.begin()).mapped()();
    }

private:
    double chance() { return std::uniform_real_distribution()(random); }

    std::mt19937 random{1};
    EngineClock::time_point free; // when the next datagram can leave
    std::multimap<EngineClock::time_point, std::function<void()>> underway;
};
