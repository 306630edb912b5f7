#pragma once

#include "classroom/room/base/Config.h"

#include <array>

// The texts that a launch reads.

struct LaunchCode {
    std::string api{}, eventId{}, userId{}, siteId{};
};
/// Nothing when one of its seven lines is missing.
[[nodiscard]] std::optional<LaunchCode> DecodeLaunchCode(std::string_view hex);

/// Major, minor, build and revision. Of the first three only those count that a dot follows: "1.2.3" is 1.2.0.0.
using VersionNumber = std::array<std::int64_t, 4>;
[[nodiscard]] VersionNumber ReadVersion(std::string_view text);

/// Overwrites every launch value of the configuration.
void ReadLaunchIni(std::string_view text, bool isPhone, Config &config);
