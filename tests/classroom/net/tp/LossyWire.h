#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/base/EngineClock.h"

#include <functional>
#include <map>
#include <random>

// Carries datagrams as a bad network does, in the time of the engine's clock. What happens is the same in every run.
class LossyWire
{
public:
    using Receiver = std::function<void(CDataPackage)>;

    double lost = 0, repeated = 0, late = 0; // shares of all datagrams

    void send(const CDataPackage &datagram, const Receiver &receiver)
    {
        if (chance() < lost)
            return;
        const int copies = chance() < repeated ? 2 : 1;
        for (int i = 0; i < copies; ++i) {
            const std::chrono::milliseconds delay(chance() < late ? 10 + int(40 * chance()) : 10);
            underway.emplace(EngineClock::now() + delay, [receiver, datagram] { receiver(datagram); });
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
    std::multimap<EngineClock::time_point, std::function<void()>> underway;
};
