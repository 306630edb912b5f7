#pragma once

#include <cstdint>
#include <string>

using UserId = std::int64_t;
/// Whose voice and video it is when the server plays something into the room.
constexpr UserId playbackUserId = 0x7F00000000000000;

enum UserRole : std::int32_t {
    ROLE_ORGANIZER = 1,
    ROLE_PRESENTER = 2,
    ROLE_PANELIST = 4,
    ROLE_ATTENDEE = 8,
    ROLE_WEB = 16, // in a browser: he understands only XML

    ROLE_LEADER = ROLE_ORGANIZER | ROLE_PRESENTER,
    ROLE_STAFF = ROLE_LEADER | ROLE_PANELIST,
};

enum UserStatus : std::uint32_t {
    STATUS_MIC_AVAILABLE = 0x1,
    STATUS_CAMERA_AVAILABLE = 0x2,
    STATUS_MIC_OPEN = 0x4,
    STATUS_CAMERA_OPEN = 0x8,
    STATUS_MIC_MUTED = 0x10,
    STATUS_CHAT_FORBIDDEN = 0x80,
    STATUS_ROLLCALL_ANSWERED = 0x200,
    STATUS_ROLLCALL_REQUESTED = 0x400,
    STATUS_ROLLCALL_MISSED = 0x600,
    STATUS_VIDEO_ACTIVE = 0x2000,
    STATUS_HAND_UP = 0x8000,
};

/// Somebody in the room.
struct UserInfo {
    UserId userId = 0;
    std::string name{};
    std::int32_t role = ROLE_ATTENDEE;
    std::int64_t privilege = 0;
    std::uint32_t status = 0;
    std::int32_t userType = 0;
    std::string extraData{};
    std::int64_t order = 0; // when he was put in order, 0 when he is not

    [[nodiscard]] bool HasRole(std::int32_t anyOf) const { return role & anyOf; }
    bool operator==(const UserInfo &) const = default;
};
