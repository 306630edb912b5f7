#pragma once

#include <cstdint>
#include <string>

/// Who is in which conference, as the services beside the conference server are told.
struct ConferenceIdentity {
    std::string confId{};
    std::uint64_t siteId = 0, userId = 0;
    std::uint32_t serviceType = 0;
    std::string albAddress{};

    bool operator==(const ConferenceIdentity &) const = default;
};
