/*
 * Describes the units that bring a user into a room and out of it, keep its roster and user
 * attributes, change its resources, and create or destroy sessions in it. Requests and answers are
 * separate structs with separate numbers, and CUcPduBase::DecodePdu finds each by that number. An
 * answer often adds a word in the middle of the request's layout, so the two can't be swapped. The
 * lists differ in the Damage they pass, which is part of each unit's behavior and shouldn't be
 * evened out.
 */
#pragma once

#include "classroom/conference/units/Records.h"

// The units of a room's membership: registering, the roster and its attributes, resources, sessions.

struct CUcSvrRegisterRoomRqst {
    static constexpr std::uint16_t type = 210;
    std::uint32_t source{}, channelId{}, roomId{}, flags{};
    CUserInfo user{};
    void fields(Wire &wire) { wire(source, channelId, roomId, flags, user); }
};

// The result comes after both ids and before the resources, so the outcome is known before the
// list is touched.
struct CUcSvrRegisterRoomRspn {
    static constexpr std::uint16_t type = 211;
    std::uint32_t source{}, channelId{}, userId{}, roomId{}, result{};
    std::vector<ResourceItem> resources{};
    void fields(Wire &wire) { wire(source, channelId, userId, roomId, result).list(resources, Damage::Ignored); }
};

struct CUcSvrUnRegisterRoomRqst {
    static constexpr std::uint16_t type = 212;
    std::uint32_t source{}, channelId{}, roomId{}, code{};
    void fields(Wire &wire) { wire(source, channelId, roomId, code); }
};

// The result isn't the last word: second follows it, and first and word come before it.
struct CUcSvrUnRegisterRoomRspn {
    static constexpr std::uint16_t type = 213;
    std::uint32_t source{}, channelId{}, first{}, word{}, result{}, second{};
    void fields(Wire &wire) { wire(source, channelId, first, word, result, second); }
};

// A request without content of its own; the two addressing words are the whole body. The roster
// itself has the form of CUcRosterNotifyRoom.
struct CUcSvrRoomRosterApplyRq {
    static constexpr std::uint16_t type = 233;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{};
    void fields(Wire &wire) { wire(source, channelId); }
};

struct CUcRosterNotifyRoom {
    static constexpr std::uint16_t type = 231;
    std::uint32_t source{}, channelId{};
    std::vector<RosterUpdate> updates{};
    // Each entry has an action and a complete CUserInfo, whatever the action is, so a removal
    // takes as much room as an addition. This is the only list in these units with
    // Damage::KeepsHead.
    void fields(Wire &wire) { wire(source, channelId).list(updates, Damage::KeepsHead); }
};

struct CUcSvrSetUserRoleRoomRqst {
    static constexpr std::uint16_t type = 214;
    std::uint32_t source{}, channelId{}, userId{};
    // As wide as CUserInfo::role, but it starts at 0 and not at 8, the attendee bit, so a sender
    // has to set it.
    std::uint8_t role{};
    void fields(Wire &wire) { wire(source, channelId, userId, role); }
};

// The third word is the operator and not the user concerned. If user 3 changes the role of user 7,
// the request has 7 after channelId, while the answer has 3 and then 7.
struct CUcSvrSetUserRoleRoomRspn {
    static constexpr std::uint16_t type = 215;
    std::uint32_t source{}, channelId{}, operatorId{}, userId{};
    std::uint8_t role{};
    void fields(Wire &wire) { wire(source, channelId, operatorId, userId, role); }
};

// Request and answer have the same body, with no operator in the answer, unlike the units for role
// and order. The privileges take 64 bits, as in CUserInfo.
template <std::uint16_t Type>
struct UserPrivilegesUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{}, userId{};
    std::uint64_t privileges{};
    void fields(Wire &wire) { wire(source, channelId, userId, privileges); }
};
using CUcSvrSetUserPriRoomRqst = UserPrivilegesUnit<216>;
using CUcSvrSetUserPriRoomRspn = UserPrivilegesUnit<217>;

template <std::uint16_t Type>
struct UserStatusUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{}, userId{}, status{};
    void fields(Wire &wire) { wire(source, channelId, userId, status); }
};
using CUcUserStatusRoomRqst = UserStatusUnit<218>;
using CUcUserStatusRoomRspn = UserStatusUnit<219>;

// The order has 64 bits, like CUserInfo::order. Narrowing it would change the length of the body
// and cut large values.
struct CUcSvrSetUserSortRoomRqst {
    static constexpr std::uint16_t type = 234;
    std::uint32_t source{}, channelId{}, userId{};
    std::uint64_t order{};
    void fields(Wire &wire) { wire(source, channelId, userId, order); }
};

// Puts operatorId before userId, in the same way as the answer for roles.
struct CUcSvrSetUserSortRoomRspn {
    static constexpr std::uint16_t type = 235;
    std::uint32_t source{}, channelId{}, operatorId{}, userId{};
    std::uint64_t order{};
    void fields(Wire &wire) { wire(source, channelId, operatorId, userId, order); }
};

/// A sink is told the second value before the first.
struct CUcSvrRoomRoleNotify {
    static constexpr std::uint16_t type = 236;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{}, first{}, second{};
    void fields(Wire &wire) { wire(source, channelId, first, second); }
};

using CUcUpdateResourceRoomRqst = ResourceUpdateUnit<220, Damage::Stops>;
using CUcUpdateResourceRoomRspn = ResourceUpdateUnit<221, Damage::Fatal>;

// The session type has 16 bits and stands directly before the list, so the list begins after a
// half word.
struct CUcSvrRoomCreateSessRqst {
    static constexpr std::uint16_t type = 227;
    std::uint32_t source{}, channelId{};
    std::uint16_t sessionType{};
    std::vector<ResourceItem> resources{};
    void fields(Wire &wire) { wire(source, channelId, sessionType).list(resources, Damage::Stops); }
};

struct CUcSvrRoomCreateSessRspn {
    static constexpr std::uint16_t type = 228;
    std::uint32_t source{}, channelId{}, userId{}, svrId{}, rootSvrId{}, result{};
    std::uint16_t sessionType{};
    std::vector<ResourceItem> resources{};
    // The one list here that passes no Damage and so takes the default of Wire::list. The result
    // comes before the session type, six words into the body.
    void fields(Wire &wire) { wire(source, channelId, userId, svrId, rootSvrId, result, sessionType).list(resources); }
};

// The session is named by its type alone; no server id travels with the request.
struct CUcSvrRoomDestorySessRqst {
    static constexpr std::uint16_t type = 229;
    std::uint32_t source{}, channelId{};
    std::uint16_t sessionType{};
    std::uint32_t code{};
    void fields(Wire &wire) { wire(source, channelId, sessionType, code); }
};

// A userId precedes the session type here, so the type stands one word later than in the request
// 229.
struct CUcRoomSvrDestorySessRspn {
    static constexpr std::uint16_t type = 230;
    std::uint32_t source{}, channelId{}, userId{};
    std::uint16_t sessionType{};
    std::uint32_t result{};
    void fields(Wire &wire) { wire(source, channelId, userId, sessionType, result); }
};

// Tells of several sessions in one unit. Each CSessionInfo ends with its type, whereas the answer
// 228 has the type after the result.
struct CUcSvrRoomCreateSessNotify {
    static constexpr std::uint16_t type = 232;
    std::uint32_t source{}, channelId{};
    std::vector<CSessionInfo> sessions{};
    void fields(Wire &wire) { wire(source, channelId).list(sessions, Damage::Ignored); }
};
