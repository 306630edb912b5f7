#pragma once

#include "classroom/conference/services/ConferenceIdentity.h"

#include <cstdint>
#include <string>

/// Which conference to join, as whom, and where to ask for it.
struct ConfParam {
    std::string m_strConfID{}, name{}, password{};
    std::string mainIdc{};
    std::uint32_t serviceType = 0;
    std::uint64_t siteId = 0;
    std::uint32_t siteLicences = 0, confLicences = 0, panelists = 0;
    std::uint64_t userId = 0;
    std::string idcId{};
    std::uint32_t ispCode = 0;
    std::string albAddress{}, albAddress2{};
    std::uint32_t startTime = 0, endTime = 0; // seconds since 1970
    std::uint32_t m_dwConfFlag = 0;
    std::uint32_t halfWord = 1;
    std::uint32_t userRole = 0;
    bool tryUdp = true; // for the data transport

    [[nodiscard]] ConferenceIdentity GetIdentity() const
    {
        return {m_strConfID, siteId, userId, serviceType, albAddress};
    }
};

enum ConfFlag : std::uint32_t { CONF_FLAG_HOST = 0x10, CONF_FLAG_LICENSED = 0x20, CONF_FLAG_REJOIN = 0x80000000 };

enum ConfStatus {
    CONF_NONE, // new, closed by the server or left by force
    CONF_INITED,
    CONF_PINGING,
    CONF_GETSVR, // a server is known
    CONF_CONNECTING,
    CONF_CMD_READY,
    CONF_JOINING,
    CONF_JOINED,
    CONF_BINDING, // the data transport
    CONF_OPEN,
    CONF_LEAVING,
};

enum ConfOption {
    CONF_OPT_DIRECT_CONNECT = 0, // the load balancer's address is the server's
    CONF_OPT_NO_PACE_LIST = 2,
    CONF_OPT_SEND_BW = 3, // bits a second
    CONF_OPT_RECV_BW = 4,
    CONF_OPT_CODEC = 6,            // of the meeting
    CONF_OPT_TRANSPORT_HOOK = 261, // accepted; no transport acts on it
};
