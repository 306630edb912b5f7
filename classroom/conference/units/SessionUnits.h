/*
 * Describes the units exchanged within one session: registering, application data, resources, id
 * queries, handles, tokens and user data. They follow the pattern of the room units and reuse the
 * shared templates under numbers of their own, so a room unit and its session counterpart are
 * different types even where the bodies agree. CUcPduBase::DecodePdu decodes both kinds from one
 * list. Nearly all start with source and channelId; the notice about video subscribers does not.
 */
#pragma once

#include "classroom/conference/units/Records.h"

// The units of a session inside a room.

struct CUcSvrSessRegistRqst {
    static constexpr std::uint16_t type = 1011;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{}, rootSvrId{};
    void fields(Wire &wire) { wire(source, channelId, rootSvrId); }
};

struct CUcSvrSessRegisterRspn {
    static constexpr std::uint16_t type = 1012;
    std::uint32_t source{};    // the session's server id
    std::uint32_t channelId{}; // the user's id in the room
    std::uint32_t userId{};    // his id in the session
    std::uint32_t sessionValue{}, second{};
    std::uint16_t sessionType{};
    std::uint32_t result{};
    std::vector<ResourceItem> resources{};
    void fields(Wire &wire)
    {
        // The 16-bit session type stands between the words, before the result. Moving it to the
        // end with the members of equal width would shift the result for the peer.
        wire(source, channelId, userId, sessionValue, second, sessionType, result).list(resources, Damage::Ignored);
    }
};

struct CUcSvrSessUnRegisterRqst {
    static constexpr std::uint16_t type = 1013;
    std::uint32_t source{}, channelId{}, rootSvrId{}, code{};
    void fields(Wire &wire) { wire(source, channelId, rootSvrId, code); }
};

struct CUcSvrSessUnRegisterRspn {
    static constexpr std::uint16_t type = 1014;
    std::uint32_t source{}, channelId{}, serverValue{}, result{};
    void fields(Wire &wire) { wire(source, channelId, serverValue, result); }
};
using CUcSvrSessAppData = AppDataUnit<1015>;
using CUcSvrSessUpdateResourceRqst = ResourceUpdateUnit<1016, Damage::Stops>;
using CUcSvrSessUpdateResourceRspn = ResourceUpdateUnit<1017, Damage::Stops>;

// The id asked about returns as the third word of the answer 1019, which adds found behind it.
struct CUcSvrQueryUserIdRqst {
    static constexpr std::uint16_t type = 1018;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{}, id{};
    void fields(Wire &wire) { wire(source, channelId, id); }
};

struct CUcSvrQueryUserIdRspn {
    static constexpr std::uint16_t type = 1019;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{}, id{}, found{};
    void fields(Wire &wire) { wire(source, channelId, id, found); }
};

struct CUcSvrSessAFHandleRqst {
    static constexpr std::uint16_t type = 1020;
    std::uint32_t source{}, channelId{}, count{};
    void fields(Wire &wire) { wire(source, channelId, count); }
};

// Gives a first handle and a count, so the handles aren't listed one by one. The count, third in
// the request, is fourth here.
struct CUcSvrSessAFHandleRspn {
    static constexpr std::uint16_t type = 1021;
    std::uint32_t source{}, channelId{}, firstHandle{}, count{};
    void fields(Wire &wire) { wire(source, channelId, firstHandle, count); }
};

struct CUcSvrSessionVideoSubChangNotify {
    static constexpr std::uint16_t type = 1030;
    // Stands where other units have the source, so code that takes the first word of any unit for
    // the sender would get a channel here.
    std::uint32_t videoChannel{};
    std::uint32_t channelId{}; // the user whose channel has won or lost its viewers
    std::uint8_t sub{};
    void fields(Wire &wire) { wire(videoChannel, channelId, sub); }
};

// Holds the same values as CUcSvrRoomToken_Rspn in another order: requester and word come before
// the name, and only the result follows the flag. One template can't serve both.
struct CUcSvrSessToken_Rspn {
    static constexpr std::uint16_t type = 1041;
    std::uint32_t source{}, channelId{}, requester{}, word{};
    std::string name{}, description{};
    bool set{};
    std::uint32_t result{};
    void fields(Wire &wire)
    {
        wire(source, channelId, requester, word, name, description).flag(set, Truth::One)(result);
    }
};
using CUcSvrSessToken_Rqst = TokenRequestUnit<1040>;
using CUcSvrSessTokenListNotify = TokenListUnit<1042>;
using CUcSvrSessUserData_Rqst = UserDataUnit<1043>;
using CUcSvrSessUserData_Rspn = UserDataUnit<1044>;
using CUcSvrSessUserDataListNotify = UserDataListUnit<1045, Damage::Ignored>;

struct CUcSvrSpeakerChannNumNotify {
    static constexpr std::uint16_t type = 1221;
    std::uint32_t source{}, channelId{};
    // Both have 16 bits, so together they take the space of one ordinary word, and a number above
    // 65535 doesn't fit.
    std::uint16_t word{}, number{};
    void fields(Wire &wire) { wire(source, channelId, word, number); }
};
