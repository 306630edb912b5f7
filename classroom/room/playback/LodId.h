#pragma once

#include "classroom/room/base/UserInfo.h"
#include "classroom/room/playback/LodEvent.h"

/// The text that names an item everywhere, in its parts:
///
///     local*<owner>*<name>*<url>    server*-1*<name>*<url>    relay*-1*<name>*<site>*<conference>*<service type>
struct LodId {
    LodType type = LOD_SERVER;
    UserId owner = -1;
    std::string name{};
    std::string url{}; // of a relay: its last three fields

    /// Parts that are missing stay empty.
    [[nodiscard]] static LodId Parse(std::string_view id);
    [[nodiscard]] std::string Make() const;
};

/// The text behind the last star, or all of it.
[[nodiscard]] inline std::string_view LodUrlPart(std::string_view id) { return id.substr(id.rfind('*') + 1); }
