#pragma once

#include "messaging/base/Clock.h"
#include "messaging/calls/description/CallTypes.h"

#include <optional>

/// Judges the network of a running call by what arrives, look after look.
class NetworkWatch
{
public:
    static constexpr std::chrono::seconds interval{2};

    explicit NetworkWatch(CPCallType type) : type(type) {}

    /// The status, if this look has changed it. The bitrate is the other side's, in kbit/s.
    std::optional<CPCallNetworkStatus> look(bool isUnavailable, int bitrate);

    /// The other side has been gone for so long that it will not come back. It could not say so if it was killed.
    bool isLost() const;

private:
    bool isLow(int bitrate) const;

    CPCallType type;
    CPCallNetworkStatus curNetworkStatus = CPCallNetworkStatus::Normal;
    std::optional<Clock::Duration> badNetworkStartTime, unavailableSince;
};
