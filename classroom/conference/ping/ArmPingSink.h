#pragma once

#include "classroom/conference/idc/IDCEntry.h"

#include <vector>

/// The conference server to join, or why there is none.
struct PingResult {
    int result = 0; // 0, the load balancer's error, or UC_ERROR_FAILURE for an answer that is of no use
    std::string connectServer{}, topServer{};
    std::uint32_t ipOwner = 0;
    std::string idcId{}, configuration{}, hostId{};

    bool operator==(const PingResult &) const = default;
};

/// Both calls come later than Ping, and the ping may be stopped or released in them.
class IArmPingSink
{
public:
    virtual void OnPingResult(const PingResult &result) = 0;
    /// In place of a result: the data centres that the load balancer wants measured first. The ping goes on.
    virtual void OnPingInfo(const std::vector<IDCEntry> &entries) = 0;

protected:
    ~IArmPingSink() = default;
};
