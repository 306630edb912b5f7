/*
 * Describes the bodies of the units for room control: locking, ejecting, publishing, recording,
 * tokens, user data and phone calls. Each struct hands its members to a Wire in one fields method,
 * and the order of that call is the layout of the body. The static type is the number by which
 * CUcPduBase::DecodePdu picks the struct from its list. Units of equal layout share a template and
 * differ only in that number, so their aliases are still distinct C++ types. In every unit here
 * source and channelId come first.
 */
#pragma once

#include "classroom/conference/units/Records.h"

// The units of what a room's users do to the room and to each other.

template <std::uint16_t Type>
struct RoomLockUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{};
    // A byte and not a bool, so it goes through the plain call and keeps a value other than 0 and
    // 1.
    std::uint8_t lock{};
    void fields(Wire &wire) { wire(source, channelId, lock); }
};
using CUcSvrRoomLockRqst = RoomLockUnit<222>;
using CUcSvrRoomLockRspn = RoomLockUnit<223>;

template <std::uint16_t Type>
struct EjectUserUnit {
    static constexpr std::uint16_t type = Type;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{}, userId{};
    void fields(Wire &wire) { wire(source, channelId, userId); }
};
using CUcRoomEjectUserRqst = EjectUserUnit<224>;
using CUcSvrRoomEjectUserRspn = EjectUserUnit<225>;

// Starts like the ejection unit 224 but has two more words after userId, five in all against
// three, so the two layouts can't stand in for each other.
struct CUcSvrRoomEjectUser_rqst {
    static constexpr std::uint16_t type = 238;
    std::uint32_t source{}, channelId{}, userId{}, word{}, second{};
    void fields(Wire &wire) { wire(source, channelId, userId, word, second); }
};
using CUcSvrRoomappData = AppDataUnit<226>;

// The pair has neutral names because three units with different purposes share this shape. A
// rename to suit one of them would mislead in the other two.
template <std::uint16_t Type>
struct TwoValuesUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{}, first{}, second{};
    void fields(Wire &wire) { wire(source, channelId, first, second); }
};
using CUcSvrRoomShutUp_rqst = TwoValuesUnit<239>;
using CUcSvrRoomShutUp_Notify = TwoValuesUnit<240>;
using CUcSvrRoomPublish_Rqst = TwoValuesUnit<250>;

// The pair returns in the opposite order, with a word between. A request 250 with first 1 and
// second 2 sends 1, 2 after channelId, while an answer with the same values sends 2, word, 1. This
// is why it can't be built from TwoValuesUnit.
struct CUcSvrRoomPublish_Rspn {
    static constexpr std::uint16_t type = 251;
    std::uint32_t source{}, channelId{}, second{}, word{}, first{};
    void fields(Wire &wire) { wire(source, channelId, second, word, first); }
};

struct CUcSvrRoomRecord_Rqst {
    static constexpr std::uint16_t type = 252;
    std::uint32_t source{}, channelId{}, recordType{};
    void fields(Wire &wire) { wire(source, channelId, recordType); }
};

// After channelId comes second, not a record type as in the request 252, so the third word of the
// two units must not be read alike.
struct CUcSvrRoomRecord_Rspn {
    static constexpr std::uint16_t type = 253;
    std::uint32_t source{}, channelId{}, second{}, state{};
    void fields(Wire &wire) { wire(source, channelId, second, state); }
};

struct CUcSvrRoomRecord_Status {
    static constexpr std::uint16_t type = 260;
    std::uint32_t source{}, channelId{}, action{};
    std::string url{};
    void fields(Wire &wire) { wire(source, channelId, action, url); }
};

struct CUcSvrRoomToken_Rspn {
    static constexpr std::uint16_t type = 255;
    std::uint32_t source{}, channelId{};
    std::string name{}, description{};
    bool set{};
    std::uint32_t result{}, requester{}, word{};
    void fields(Wire &wire)
    {
        // The flag stands in the middle of the chain, and the three words after it belong to the
        // same body. Truth::One matches the request in TokenRequestUnit, whereas CTokenInfo in the
        // token list leaves the truth at its default.
        wire(source, channelId, name, description).flag(set, Truth::One)(result, requester, word);
    }
};
using CUcSvrRoomToken_Rqst = TokenRequestUnit<254>;
using CUcSvrRoomTokenListNotify = TokenListUnit<256>;
using CUcSvrRoomUserData_Rqst = UserDataUnit<257>;
using CUcSvrRoomUserData_Rspn = UserDataUnit<258>;
using CUcSvrRoomUserDataListNotify = UserDataListUnit<259, Damage::Fatal>;

struct CUcSvrRoomInviteTeleUser {
    static constexpr std::uint16_t type = 310;
    std::uint32_t source{}, channelId{};
    std::uint64_t globalUserId{}; // the id and the name may be made of the number
    std::string userName{}, phoneNumber{};
    // All three values go through secret, since the id and the name may give the number away. Only
    // the two leading words are plain.
    void fields(Wire &wire) { wire(source, channelId).secret(globalUserId).secret(userName).secret(phoneNumber); }
};

struct CUcSvrRoomTeleStatusNotify {
    static constexpr std::uint16_t type = 311;
    std::uint32_t source{}, channelId{}, status{};
    void fields(Wire &wire) { wire(source, channelId, status); }
};

struct CUcSvrRoomTeleCallFailver {
    static constexpr std::uint16_t type = 312;
    std::uint32_t source{}, channelId{}, reason{};
    std::string callId{};
    std::uint32_t value{};
    // The last word follows a string, so its place in the body depends on the length of callId.
    void fields(Wire &wire) { wire(source, channelId, reason, callId, value); }
};

struct CUcSvrRoomCancelInviteTeleUser {
    static constexpr std::uint16_t type = 313;
    std::uint32_t source{}, channelId{};
    std::uint64_t globalUserId{};
    std::string phoneNumber{};
    void fields(Wire &wire) { wire(source, channelId, globalUserId).secret(phoneNumber); }
};

/// Carries one unit of RoomModuleUnits.h.
struct CUcRoomAppDataBase {
    // This number selects only the envelope. The unit inside data has a type of its own, which
    // CUcRoomModulePduBase::DecodePdu reads in a second step.
    static constexpr std::uint16_t type = 3010;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{};
    CDataPackage data{};
    void fields(Wire &wire) { wire(source, channelId, data); }
};
