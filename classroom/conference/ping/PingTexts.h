#pragma once

#include "classroom/conference/ping/ArmPingSink.h"
#include "classroom/conference/units/AlbUnits.h"

// What is said to a load balancer in text, and what it answers so.

struct PingRequest {
    CAlbUserPingCreateRequest unit{};
    std::uint32_t userRole = 0; // travels only over HTTP
};

/// The path and query of a ping over HTTP.
[[nodiscard]] std::string MakePingQuery(const PingRequest &request);

struct PingAnswer {
    PingResult chosen{};
    std::string otherServers{}; // "other" elements, one for each further candidate
};

/// Nothing when there is no "PingResult" element.
[[nodiscard]] std::optional<PingAnswer> ReadPingResult(std::string_view xml);
/// Nothing when there is no "pinginfo" element, or one of its entries is incomplete.
[[nodiscard]] std::optional<std::vector<IDCEntry>> ReadPingInfo(std::string_view xml);

/// A server that the client may choose.
struct PingCandidate {
    std::string server{}, idcId{}, hostId{};
    std::uint32_t ipOwner = 0;

    [[nodiscard]] std::string GetId() const { return hostId.empty() ? idcId : idcId + '_' + hostId; }
    /// Its place in a race for that file.
    [[nodiscard]] IDCEntry MakeEntry(const std::string &confId, const std::string &fileName) const;
};

struct OtherServers {
    std::vector<PingCandidate> candidates;
    std::string fileName; // without it there is no race
};

[[nodiscard]] OtherServers ReadOtherServers(std::string_view xml);
