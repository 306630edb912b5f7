#pragma once

#include "classroom/conference/units/Unit.h"

// The records that recur inside units.

/// No user, no channel, no block.
constexpr std::uint32_t noId = 0xFFFFFFFF;

enum ResourceType : std::uint16_t {
    RESOURCE_CHANNEL = 0,
    RESOURCE_TOKEN = 4,
    RESOURCE_ROOT_TIME = 9,
    RESOURCE_CODEC = 22,
    RESOURCE_UNSET = 255,
};

/// What an entry of a roster or resource update asks for. Other values arrive too.
enum UpdateAction : std::uint8_t { UT_ADD, UT_REMOVE, UT_MODIFY };

/// A channel or another value of the conference, a room or a session.
struct ResourceItem {
    static constexpr std::size_t smallest = 12;
    std::uint16_t type{RESOURCE_UNSET};
    std::uint32_t owner{noId};
    std::string description{};
    std::uint32_t id{noId};
    std::string extra{}; // travels only in place of an id

    bool operator==(const ResourceItem &) const = default;
    void fields(Wire &wire)
    {
        wire(type, owner, description);
        if (type == RESOURCE_TOKEN)
            wire.secret(id);
        else
            wire(id);
        if (id == noId)
            wire(extra);
    }
};

struct ResourceUpdate {
    static constexpr std::size_t smallest = 1 + ResourceItem::smallest;
    std::uint8_t action{UT_ADD};
    ResourceItem resource{};

    bool operator==(const ResourceUpdate &) const = default;
    void fields(Wire &wire) { wire(action, resource); }
};

/// One participant.
struct CUserInfo {
    std::uint32_t confUserId{}; // the user's id in the room, by which rosters are merged
    std::uint64_t m_dwUserID{}; // the global id
    std::uint8_t role{8};       // bit 0 organizer, 1 presenter, 3 attendee
    std::uint64_t privileges{};
    std::uint32_t status{}, sixth{}, userType{};
    std::uint64_t order{}, ninth{};
    std::string name{}, userData{};

    bool operator==(const CUserInfo &) const = default;
    void fields(Wire &wire)
    {
        wire(confUserId, m_dwUserID, role, privileges, status, sixth, userType, order, ninth, name).secret(userData);
    }
};

struct RosterUpdate {
    std::uint8_t action{UT_ADD};
    CUserInfo user{};
    void fields(Wire &wire) { wire(action, user); }
};

struct CTokenInfo {
    std::string name{}, description{};
    bool set{};
    std::uint32_t owner{};
    void fields(Wire &wire) { wire(name, description).flag(set)(owner); }
};

struct CUserDataInfo {
    std::string key{}, value{};
    void fields(Wire &wire) { wire(key).secret(value); }
};

struct CRoomInfo {
    std::uint32_t roomId{}, roomSvrId{}, creator{};
    std::vector<ResourceItem> resources{};
    void fields(Wire &wire) { wire(roomId, roomSvrId, creator).list(resources, Damage::Ignored); }
};

struct CSessionInfo {
    std::uint32_t svrId{}, rootSvrId{}, word{};
    std::uint16_t sessionType{};
    void fields(Wire &wire) { wire(svrId, rootSvrId, word, sessionType); }
};

// The shapes that rooms and sessions share. `source` is the sender, and `channelId` where the unit is going.

template <std::uint16_t Type, Damage damage>
struct ResourceUpdateUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{};
    std::vector<ResourceUpdate> updates{};
    void fields(Wire &wire) { wire(source, channelId).list(updates, damage); }
};

template <std::uint16_t Type>
struct TokenRequestUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{};
    std::uint32_t owner{}; // the requester, or noId for a token that outlives him
    std::string name{}, description{};
    bool set{};
    void fields(Wire &wire) { wire(source, channelId, owner, name, description).flag(set, Truth::One); }
};

template <std::uint16_t Type>
struct TokenListUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{};
    std::vector<CTokenInfo> tokens{};
    void fields(Wire &wire) { wire(source, channelId).list(tokens, Damage::Ignored); }
};

template <std::uint16_t Type>
struct UserDataUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{};
    std::string key{}, value{};
    void fields(Wire &wire) { wire(source, channelId, key).secret(value); }
};

template <std::uint16_t Type, Damage damage>
struct UserDataListUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{};
    std::vector<CUserDataInfo> entries{};
    void fields(Wire &wire) { wire(source, channelId).list(entries, damage); }
};

template <std::uint16_t Type>
struct AppDataUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t source{}, channelId{};
    std::uint16_t flags{}; // the send flags, with 0x8000 when the sender wants it too
    CDataPackage data{};
    void fields(Wire &wire) { wire(source, channelId, flags, data); }
};
