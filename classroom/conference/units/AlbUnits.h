#pragma once

#include "classroom/conference/units/AnyPdu.h"

/// A unit between the client and the load balancer, which tells it the conference server to join.
class CAlbPingBase : public AnyPdu
{
public:
    using AnyPdu::AnyPdu;

    /// No unit for an unknown type or a short body.
    [[nodiscard]] static CAlbPingBase Decode(CDataPackage &package);
};

enum AlbPduType : std::uint16_t {
    ALB_USER_PING = 0x3501,
    ALB_CREATE_PING_OLD = 0x3502,
    ALB_RESPONSE = 0x3503,
    ALB_RESPONSE_EX = 0x3504,
    ALB_PING_INFO = 0x3505,
    ALB_CREATE_PING = 0x3507,
    ALB_RESPONSE_CONFIG = 0x3509,
    ALB_RESPONSE_OTHERS = 0x350A,
};

/// The result with which a load balancer asks to be tried again later.
constexpr std::uint32_t albTryLater = 81;

struct CAlbUserPingRequest {
    static constexpr std::uint16_t type = ALB_USER_PING;
    std::uint64_t siteId{};
    std::string confId{}, confName{}, password{};
    std::uint32_t serviceType{};
    std::uint64_t userId{};
    std::string idcSelector{}; // an IDC id, then "_" and a host to avoid or "+" and a host to use
    std::uint32_t ipOwner{};
    bool failover{};
    void fields(Wire &wire)
    {
        wire(siteId, confId, confName).secret(password).low<std::uint16_t>(serviceType);
        wire(userId, idcSelector).low<std::uint8_t>(ipOwner)(failover);
    }
};

struct CAlbUserPingCreateRequest {
    std::uint16_t type{ALB_CREATE_PING}; // or ALB_CREATE_PING_OLD
    CAlbUserPingRequest ping{};
    std::string mainIdc{};
    std::uint32_t siteLicences{}, startTime{}, endTime{};
    bool isHost{};
    void fields(Wire &wire) { wire(ping, mainIdc, siteLicences, startTime, endTime, isHost); }
};

struct CAlbPingResponse {
    static constexpr std::uint16_t type = ALB_RESPONSE;
    std::uint32_t result{};
    std::string connectServer{}, topServer{};

    void fields(Wire &wire)
    {
        wire(result);
        if (result == UC_OK)
            wire(connectServer, topServer);
    }
};

struct CAlbPingResponseEx {
    std::uint16_t type{ALB_RESPONSE_OTHERS}; // or ALB_RESPONSE_CONFIG or ALB_RESPONSE_EX, which end earlier
    CAlbPingResponse response{};
    std::uint16_t ipOwner{};
    std::string idcId{}, configuration{}, hostId{}, otherServers{};

    void fields(Wire &wire)
    {
        wire(response, ipOwner, idcId);
        if (type != ALB_RESPONSE_EX)
            wire(configuration);
        if (type == ALB_RESPONSE_OTHERS)
            wire(hostId, otherServers);
    }
};

struct CAlbPingInfo {
    static constexpr std::uint16_t type = ALB_PING_INFO;
    std::string xml{}; // the data centres' test addresses
    void fields(Wire &wire) { wire(xml); }
};
