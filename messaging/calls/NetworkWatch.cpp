#include "messaging/calls/NetworkWatch.h"

using namespace std::chrono_literals;
using enum CPCallNetworkStatus;

namespace {

void mark(std::optional<Clock::Duration> &since, bool holds)
{
    since = holds ? std::optional(since.value_or(Clock::now())) : std::nullopt;
}

bool hasLasted(const std::optional<Clock::Duration> &since, Clock::Duration time)
{
    return since && Clock::now() - *since >= time;
}

}

std::optional<CPCallNetworkStatus> NetworkWatch::look(bool isUnavailable, int bitrate)
{
    mark(unavailableSince, isUnavailable);
    CPCallNetworkStatus status = Unavailable;
    if (!isUnavailable) {
        mark(badNetworkStartTime, isLow(bitrate));
        status = !badNetworkStartTime ? Normal : hasLasted(badNetworkStartTime, 6s) ? Bad : curNetworkStatus;
    }
    return std::exchange(curNetworkStatus, status) == status ? std::nullopt : std::optional(status);
}

bool NetworkWatch::isLost() const { return hasLasted(unavailableSince, 20s); }

bool NetworkWatch::isLow(int bitrate) const { return bitrate > 0 && bitrate <= (type == CPCallType::Video ? 90 : 3); }
