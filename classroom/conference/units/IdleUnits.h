#pragma once

#include "classroom/conference/units/Records.h"

#include <tuple>

// The units that the client recognises and nobody acts on: most are what servers say to each other. Only their layout
// is known, so their fields have no names.

using U8 = std::uint8_t;
using U16 = std::uint16_t;
using U32 = std::uint32_t;
using U64 = std::uint64_t;
using Text = std::string;

template <class Element, class Count = U16>
struct ListOf {
    std::vector<Element> elements;
    void fields(Wire &wire) { wire.list<Count>(elements, Damage::Ignored); }
};
using Resources = ListOf<ResourceItem>;

template <U16 Type, class... Fields>
struct Idle {
    static constexpr U16 type = Type;
    std::tuple<Fields...> values{};
    void fields(Wire &wire) { std::apply(wire, values); }
};

/// One whose fields follow a source and a channel id.
template <U16 Type, class... Fields>
struct Routed {
    static constexpr U16 type = Type;
    U32 source{}, channelId{};
    std::tuple<Fields...> values{};
    void fields(Wire &wire) { std::apply(wire(source, channelId), values); }
};

template <class Unit>
struct Lenient : Unit {
    static constexpr bool lenient = true;
};

using CUcSvrMcuClientSystemInfoReport = Lenient<Idle<122, Text>>;
using CUcSvrMcuClientBandwidthReport = Lenient<Idle<123, U32, U32, U32, U32>>;
using CUcSvrConfEndTimeChangeNotify = Routed<127, U64>;
using CUcSvrMcuJoinConfRqst = Idle<134, Text, U32>;
using CUcSvrMcuJoinConfRspn = Routed<135, U32, U32, U32, U32, U32, Resources>;
using CUcSvrMcuJoinRoomRqst = Lenient<Routed<136>>;
using CUcSvrMcuJoinRoomRspn = Routed<137, U32, U32, Resources>;
using CUcSvrMcuJoinSessionRqst = Lenient<Routed<138>>;
using CUcSvrMcuJoinSessionRspn = Routed<139, U32, Resources>;
using CUcSvrMcuRosterDuplicateNotify = Routed<140, U32>;
using CUcSvrSendFirstCacheDataRqst = Idle<1026, U32, U32, U32>;
using CUcSvrCacheDataQueryRspn = Idle<1033, U32, U32, U32, U32>;
using CUcSvrSessAudioDataPush = Lenient<Routed<1210, CDataPackage>>;
using CUcSvrSessRootUserAudioDataPush = Lenient<Routed<1211, U32, U32, CDataPackage>>;
using CUcSvrSessVideoDataPush = Lenient<Routed<1220, CDataPackage>>;
using CUcMcuBindDataRqst = Idle<20013, Text, U32>;
using CUcMcuIndexNotify = Idle<20015, U16, U8>;
using CUcMcuUserNumNotify = Routed<20017, U32>;
using CUcMcuLicenseUpdateNotify = Routed<20018, U32, U32>;
using CUcSvrMcuNodeDetachRqst = Routed<20020, U32, U8>;
using CUcSvrMcuNodeDetachRspn = Routed<20021, U32>;
using CUcSvrMcuConfStatusAn = Routed<20023, Text, U32>;
using CUcSvrMcuRoomSessQuery = Lenient<Routed<20024>>;
using CUcSvrMcuRoomSessQueryRspn = Routed<20025, U32>;
using CUcSvrMcurRoomSessQueryUserIdRqst = Routed<20026, U32, U32, U16>;
using CUcSvrMcuRoomSessOwnerIdNotify = Routed<20027, U32, U16>;
using CUcMcuBindDataRqstEx = Idle<20028, CUcMcuBindDataRqst, U8>;
using CUcMcuConfInfoSync = Routed<20029, U32, U32, U32, U32, ListOf<ResourceItem, U32>, ListOf<ResourceItem, U32>>;
using CUcSvrMcuConfStatusRq = Routed<20030, Text>;
using CUcSvrMcuNodeJLChannNotify = Idle<20214, U32, U32, U8>;
using CUcSvrMcuConfStatusNotify = Idle<20216, Text, U32>;
using CUcSvrMcuSpeakerChannUserNumNotify = Idle<20219, U16>;
using CUcSvrMcuConfReOpenNotify = Routed<20220, U32>;
using CUcSvrMcuDummyKeepAliveNotify = Lenient<Idle<20221, U32>>;
using CUcSvrMcuDummyKeepAliveNotifyRspn = Lenient<Idle<20222, U32>>;
using CUcSvrMcuIPDISABLENotify = Routed<20223, Text>;
using CUcSvrMcuJoinChannRqstEx = Idle<20224, U32, U32, U32>;

// These begin with values of their own.

struct CUcMcuConnectRqst : Idle<20011, Text, Text, Text, U64, Text, Text, Text, U16, U32, U8> {
    CUcMcuConnectRqst() { std::get<9>(values) = 1; }
};

struct CUcMcuConnectRspn : Idle<20012, Text, Text, U32, Text, U32, U16, U8> {
    CUcMcuConnectRspn() { values = {{}, {}, 0, {}, UC_ERROR_FAILURE, 0, 1}; }
};

struct CUcMcuConnectRqstEx : Idle<20019, CUcMcuConnectRqst, U32, U8, U8> {
    CUcMcuConnectRqstEx() { std::get<1>(values) = 97; }
};

struct CUcMcuConnectRspnEx : Idle<20031, Text, Text, U32, Text, U32, U16, U16, U8> {
    CUcMcuConnectRspnEx() { values = {{}, {}, 0, {}, UC_ERROR_FAILURE, 0, 80, 1}; }
};

struct CUcSvrConfCloseNotifyConfirm : Routed<141, Text, U32> {
    static constexpr int failure = UC_ERROR_WRONG_STATE;
};

struct CUcMcuBindDataRspn {
    static constexpr std::uint16_t type = 20014;
    std::string text{};
    std::uint32_t first{}, channelId{}, last{};
    void fields(Wire &wire) { wire(text, first, channelId, last); }
};

struct CUcSvrMcuVideoSubChangNotify {
    static constexpr std::uint16_t type = 20217;
    std::uint32_t channelId{};
    std::uint16_t value{};
    void fields(Wire &wire) { wire(channelId, value); }
};

/// Of the room-module family: what an application server says about telephone participants.
using CUcRoomAppSvrResupdateNotify = Idle<47, ResourceUpdate>;
using CUcRoomAppSvrJoinRoomRqst = Idle<1011, U32, U8>;
using CUcRoomAppSvrJoinRspn = Idle<1012, U32, Resources>;
using CUcRoomAppSvrInviteTelJoin = Idle<1013, Text, Text, U64>;
using CUcRoomAppSvrMuteUsrRqst = Idle<1014, U32, U64, U32>;
using CUcRoomAppSvrMuteUsrrspn = Idle<1015, U32, U64, U32>;
using CUcRoomAppSvrHangeUPUsrRqst = Idle<1016, U32, U64>;
using CUcRoomAppsvrUserJoinNotify = Idle<1017, ListOf<RosterUpdate>>;
using CUcRoomAppSvrCreateTeleRqst = Idle<1018, Text, Text>;
using CUcRoomAppSvrCreateTeleRspn = Idle<1019, U32>;
using CUcRoomAppSvrTelDestory = Idle<1020, U32>;
using CUcRoomAppSvrCallFailover = Idle<1021, U32, Text, U32>;
using CUcRoomAppSvrCancelInviteTelJoin = Idle<1022, Text, U64>;
