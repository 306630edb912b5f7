#pragma once

#include <cstdint>

/// Each module works on the session of one type.
enum SessionType : std::uint32_t {
    SESSION_AUDIO = 1,
    SESSION_VIDEO,
    SESSION_DOC,
    SESSION_CHAT,
    SESSION_QA,
    SESSION_VOTE,
    SESSION_AS,
    SESSION_FT,
    SESSION_BC = 16,
    SESSION_LOD = 20,
};
