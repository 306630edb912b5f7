#pragma once

#include "classroom/conference/units/Records.h"

// The units of the conference as a whole: joining and leaving, rooms, channels, time stamps.

struct CUcSvrJoinConfRqst {
    static constexpr std::uint16_t type = 110;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint8_t lead{1};
    std::string confId{}, confName{}, password{};
    std::uint64_t siteId{};
    std::uint32_t confLicences{}, panelists{};
    std::uint64_t userId{};
    std::uint32_t ispCode{}, serviceType{};
    std::string topServer{}, connectServer{};
    std::uint32_t startTime{}, endTime{}, confFlag{}, constant{100};
    std::uint16_t half{1};
    std::vector<ResourceItem> confResources{}, roomResources{};
    std::optional<CUserInfo> user{};

    /// Servers take names of 1024 bytes; the caller's record is cut too, so that both agree.
    void SetUser(CUserInfo &own)
    {
        own.name.resize(std::min<std::size_t>(own.name.size(), 1024));
        user = own;
    }

    void fields(Wire &wire)
    {
        bool hasUser = user.has_value();
        wire(lead, confId, confName).secret(password)(siteId, confLicences, panelists, userId);
        wire.low<std::uint8_t>(ispCode).low<std::uint8_t>(serviceType);
        wire(topServer, connectServer, startTime, endTime, confFlag, constant, half);
        wire.list(confResources).list(roomResources)(hasUser);
        wire.optional(user, hasUser);
    }
};

struct CUcSvrJoinConfRspn {
    static constexpr std::uint16_t type = 111;
    std::uint32_t result{}, nodeId{}, confChannelId{}, confRootId{}, roomId{}, roomSvrId{};
    std::vector<std::string> addresses{};
    std::vector<ResourceItem> confResources{}, roomResources{};

    void fields(Wire &wire)
    {
        const std::size_t confCount = wire(result, nodeId, confChannelId, confRootId).count(confResources);
        const std::size_t roomCount = wire(roomId, roomSvrId).count(roomResources);
        wire.list(addresses).items(confResources, confCount).items(roomResources, roomCount);
    }
};

struct CUcSvrLeaveConfRqst {
    static constexpr std::uint16_t type = 112;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t nodeId{}, channelId{}, reason{};
    bool close{};
    void fields(Wire &wire) { wire(nodeId, channelId, reason, close); }
};

struct CUcSvrLeaveConfRspn {
    static constexpr std::uint16_t type = 113;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t reason{}, channelId{}, word{}, result{};
    std::uint8_t flag{};
    std::uint32_t nodeId{};
    void fields(Wire &wire) { wire(reason, channelId, word, result, flag, nodeId); }
};

struct CUcSvrLeaveConfRspnEx : CUcSvrLeaveConfRspn {
    static constexpr std::uint16_t type = 124;
    std::uint64_t extension{};
    void fields(Wire &wire) { wire(static_cast<CUcSvrLeaveConfRspn &>(*this), extension); }
};

struct CUcSvrCreateRoomRqst {
    static constexpr std::uint16_t type = 114;
    std::uint32_t nodeId{}, channelId{}, creator{};
    std::vector<ResourceItem> resources{};
    void fields(Wire &wire) { wire(nodeId, channelId, creator).list(resources); }
};

struct CUcSvrCreateRoomRspn {
    static constexpr std::uint16_t type = 115;
    std::uint32_t source{}, channelId{}, result{}, creator{}, roomId{}, roomSvrId{};
    std::vector<ResourceItem> resources{};
    void fields(Wire &wire) { wire(source, channelId, result, creator, roomId, roomSvrId).list(resources); }
};

struct CUcSvrDestoryRoomRqst {
    static constexpr std::uint16_t type = 116;
    std::uint32_t nodeId{}, channelId{}, destroyer{}, roomId{}, word{};
    void fields(Wire &wire) { wire(nodeId, channelId, destroyer, roomId, word); }
};

struct CUcSvrDestoryRoomRspn {
    static constexpr std::uint16_t type = 117;
    std::uint32_t source{}, channelId{}, destroyer{}, roomId{}, result{};
    void fields(Wire &wire) { wire(source, channelId, destroyer, roomId, result); }
};

struct CUcSvrConfCloseNotify {
    static constexpr std::uint16_t type = 118;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t source{}, channelId{};
    std::string text{};
    std::uint32_t reason{}, result{};
    void fields(Wire &wire) { wire(source, channelId, text, reason, result); }
};

struct CUcSvrBindDataChannRqst {
    static constexpr std::uint16_t type = 119;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t nodeId{};
    std::string confId{};
    void fields(Wire &wire) { wire(nodeId, confId); }
};

struct CUcSvrBindDataChannRqstEx : CUcSvrBindDataChannRqst {
    static constexpr std::uint16_t type = 121;
    std::uint8_t flag{};
    void fields(Wire &wire) { wire(static_cast<CUcSvrBindDataChannRqst &>(*this), flag); }
};

struct CUcSvrBindDataChannRspn {
    static constexpr std::uint16_t type = 120;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint32_t nodeId{}, channelId{};
    std::string confId{};
    std::uint32_t result{};
    void fields(Wire &wire) { wire(nodeId, channelId, confId, result); }
};

struct CUcSvrRealtimeStampSyncCheck {
    static constexpr std::uint16_t type = 125;
    std::uint32_t timeStamp{}, tick{};
    void fields(Wire &wire) { wire(timeStamp, tick); }
};

struct CUcSvrRealtimeStampSyncSet {
    static constexpr std::uint16_t type = 126;
    std::uint32_t rootTimeStamp{};
    std::uint32_t tick{}; // of the check that it answers
    void fields(Wire &wire) { wire(rootTimeStamp, tick); }
};

struct CUcCreateRoomNotify {
    static constexpr std::uint16_t type = 130;
    std::uint32_t source{}, channelId{};
    std::vector<CRoomInfo> rooms{};
    void fields(Wire &wire) { wire(source, channelId).list(rooms, Damage::Ignored); }
};

struct CUcUserReconnectNotify {
    static constexpr std::uint16_t type = 143;
    enum Instruction : std::uint32_t { Reconnect, MoveToDataCentre, PingAgain, TakeSetting };
    std::uint32_t source{}, channelId{};
    std::uint64_t userId{};
    std::uint32_t instruction{};
    std::string text{}; // the data centre, the host id or the setting
    void fields(Wire &wire) { wire(source, channelId, userId, instruction, text); }
};

struct CUcSvrMcuJoinChannRqst {
    static constexpr std::uint16_t type = 20210;
    static constexpr bool lenient = true;
    std::uint32_t userId{}, channel{};
    void fields(Wire &wire) { wire(userId, channel); }
};

struct CUcSvrMcuJoinChannRspn {
    static constexpr std::uint16_t type = 20211;
    std::uint32_t channel{};
    std::uint32_t channelId{}; // the user who joined
    std::uint32_t result{};
    void fields(Wire &wire) { wire(channel, channelId, result); }
};

struct CUcSvrMcuLeaveChannRqst {
    static constexpr std::uint16_t type = 20212;
    std::uint32_t userId{};
    std::uint32_t channelId{}; // the channel to leave
    std::uint32_t word{};
    void fields(Wire &wire) { wire(userId, channelId, word); }
};

struct CUcSvrMcuLeaveChannRspn {
    static constexpr std::uint16_t type = 20213;
    std::uint32_t source{};
    std::uint32_t channelId{}; // the channel left
    std::uint32_t result{};
    void fields(Wire &wire) { wire(source, channelId, result); }
};

struct CUcSvrMcuBWReport {
    static constexpr std::uint16_t type = 20215;
    std::uint32_t bandwidth{};
    std::uint16_t target{};
    bool flag{};
    void fields(Wire &wire) { wire(bandwidth, target, flag); }
};
