#pragma once

#include "classroom/base/Error.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace service::classroom {

/// The results with which this server refuses, or ends a membership.
constexpr std::uint32_t WrongPassword = 4, Ejected = 10, RoomLocked = 15;
constexpr std::uint32_t NoRoom = UC_ERROR_INSUFFICIENT, Unknown = UC_ERROR_NOT_FOUND;

/// Somebody who may join a classroom.
struct Guest {
    std::uint64_t userId = 0;
    std::string name{};
    std::uint32_t role = 8; ///< 1 organizer, 2 presenter, 4 panelist, 8 attendee
    bool hasBeenIn = false; ///< and was not put out: he comes back also when it is locked
};

/// The three ways in for a guest: the code, the INI text, or the parameters with the ids of the classroom and of him.
/// Each leads to his own password, with which he joins.
struct Invitation {
    std::string code{}, ini{}, api{};
    std::uint64_t siteId = 0;
    std::string password{};
};

/// What a conference is before anybody joins it.
struct Classroom {
    std::string id{}, password{};
    std::vector<std::uint16_t> sessions{1, 2, 3, 4, 5, 6, 7, 8, 16, 20}; ///< those of its root room
    std::string configuration{}; ///< a "conf" element for the clients; without one every module is enabled
    bool blocksByUrl = false;    ///< clients that take an address for a file block get one

    /// For the launch site.
    std::string number{}, watchword{};
    std::string loginPassword{}; ///< asked of everybody, unless it is empty

    /// The files that the server can play on demand: their lengths in milliseconds, by url.
    std::map<std::string, std::uint32_t> recordings{};
};

/// Somebody who has joined.
struct Attendee {
    std::uint64_t userId = 0; ///< the global one
    std::uint32_t nodeId = 0;
    std::uint32_t roomUserId = 0; ///< 0 until he has registered in the root room
    bool isBound = false;         ///< his data link is there
    bool isOverUdp = false;
};

}
