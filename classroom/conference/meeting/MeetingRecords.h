#pragma once

#include "classroom/base/LogWrapper.h"
#include "classroom/conference/link/SendFlags.h"
#include "classroom/conference/room/SharedValues.h"
#include "classroom/conference/routing/ConfParam.h"
#include "classroom/conference/routing/Results.h"

// What crosses the meeting's interfaces. Users have their global ids there; 0 is nobody.

struct MeetingIDC {
    std::string id{}, name{};
    std::uint32_t type = 0; // its providers, a bit each
    std::string url{};
};

struct MeetingParams {
    std::string confId{}, confName{}, password{};
    std::uint32_t serviceType = 0;
    std::uint64_t siteId = 0, userId = 0;
    std::uint32_t userRole = 0;
    std::string mainIdc{};
    std::string albAddress{}, albAddress2{}; // of the load balancer
    std::vector<MeetingIDC> idcs{};
    bool tryUdp = true; // reliable UDP for media, before TCP
};

struct MeetingResource {
    std::uint16_t type = RESOURCE_UNSET;
    std::string description{};
    std::uint64_t owner = 0;
    std::uint32_t value = noId; // a channel's id, a codec's type
    std::string extra{};        // travels only in place of a value

    /// Other resources may bear the name of a channel.
    [[nodiscard]] bool IsChannel(std::string_view name) const
    {
        return type == RESOURCE_CHANNEL && description == name;
    }
    bool operator==(const MeetingResource &) const = default;
};

struct MeetingResourceUpdate {
    std::uint32_t action = UT_ADD; // an UpdateAction or, for channels, a LocalAction
    MeetingResource resource{};

    bool operator==(const MeetingResourceUpdate &) const = default;
};

using MeetingResources = std::vector<MeetingResource>;
using MeetingResourceUpdates = std::vector<MeetingResourceUpdate>;

constexpr std::uint16_t ST_MAX_SESS_TYPE = 21;
/// Destinations up to this one are channels; the others are users.
constexpr std::uint32_t lastChannelId = 1022;

/// User data, tokens and resources, of which the room and each session have their own.
class IMeetingValuesSink
{
public:
    /// Asked before anything comes of what somebody does to others, or to the resources. The server has the id 0.
    [[nodiscard]] virtual bool MayOrder(std::uint64_t /*user*/) { return true; }
    [[nodiscard]] virtual bool MayChange(std::uint64_t user, const MeetingResourceUpdate &) { return MayOrder(user); }
    virtual void OnSetUserData(const std::string & /*key*/, const std::string & /*value*/) {}
    virtual void OnSetUserData(const std::string & /*key*/, std::uint64_t /*value*/) {}
    virtual void OnSetTokenConfirm(std::uint32_t /*result*/, const std::string & /*name*/,
                                   const std::string & /*description*/, bool /*set*/)
    {
    }
    /// By another user.
    virtual void OnTokenChanged(std::uint64_t /*user*/, const std::string & /*name*/,
                                const std::string & /*description*/, bool /*set*/)
    {
    }

protected:
    ~IMeetingValuesSink() = default;
};

class IMeetingValues
{
public:
    virtual int SetUserData(const std::string &key, const std::string &value) = 0;
    virtual int SetUserDataValue(const std::string &key, std::uint64_t value) = 0;
    /// With `clientOwner` the token goes when this user does.
    virtual int SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner) = 0;

protected:
    ~IMeetingValues() = default;
};
