#pragma once

#include "classroom/conference/units/AnyPdu.h"

/// A unit between the engine that plays recorded files into a room and its server.
class CUcLiveOnDemandBase : public AnyPdu
{
public:
    using AnyPdu::AnyPdu;

    /// Answers 0, and no unit for an unknown type; or the failure code of a short body.
    [[nodiscard]] static int DecodePdu(CDataPackage &package, CUcLiveOnDemandBase &pdu);
};

enum LiveOnDemandOperation : std::uint16_t {
    uc_live_on_demand_opt_play,
    uc_live_on_demand_opt_skip,
    uc_live_on_demand_opt_stop,
    uc_live_on_demand_opt_pause,
    uc_live_on_demand_opt_none = 255,
};

struct CUcLiveOnDemandStartRqst {
    static constexpr std::uint16_t type = 2001;
    void fields(Wire &) {}
};

template <std::uint16_t Type>
struct LiveValueUnit {
    static constexpr std::uint16_t type = Type;
    std::uint32_t value{};
    void fields(Wire &wire) { wire(value); }
};
using CUcLiveOnDemandStartRspn = LiveValueUnit<2002>;
using CUcLiveOnDemandStopRqst = LiveValueUnit<2003>;
using CUcLiveOnDemandStopRspn = LiveValueUnit<2004>;

/// Pauses.
struct CUcLiveOnDemandLiveFile {
    static constexpr std::uint16_t type = 2005;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint16_t operation{};
    std::uint32_t timeStamp{};
    std::string file{};
    std::uint32_t last{1};
    void fields(Wire &wire) { wire(operation, timeStamp, file, last); }
};

/// Plays, skips or stops.
struct CUcLiveOnDemandLiveFile_extension {
    static constexpr std::uint16_t type = 2022;
    static constexpr int failure = UC_ERROR_WRONG_STATE;
    std::uint16_t operation{};
    std::uint32_t timeStamp{};
    std::string file{};
    std::uint32_t loopCount{1};
    void fields(Wire &wire) { wire(operation, timeStamp, file, loopCount); }
};

struct CUcLiveOnDemandLiveFileRspn {
    static constexpr std::uint16_t type = 2006;
    std::uint32_t result{};
    std::uint16_t operation{uc_live_on_demand_opt_none};
    std::uint32_t timeStamp{};
    std::string fileUrl{};
    void fields(Wire &wire) { wire(result, operation, timeStamp, fileUrl); }
};

struct CUcLiveOnDemandLiveFileRspnEx {
    static constexpr std::uint16_t type = 2009;
    std::uint32_t result{};
    std::uint16_t operation{uc_live_on_demand_opt_none};
    std::uint32_t timeStamp{}, extension{};
    std::string fileUrl{};
    void fields(Wire &wire) { wire(result, operation, timeStamp, extension, fileUrl); }
};

struct CUcLiveOnDemandLiveFileRspnEx1 {
    static constexpr std::uint16_t type = 2010;
    std::uint32_t result{};
    std::uint16_t operation{uc_live_on_demand_opt_none};
    std::uint32_t totalTimeStamp{}, extension{}, startTimeStamp{};
    std::string fileUrl{};
    void fields(Wire &wire) { wire(result, operation, totalTimeStamp, extension, startTimeStamp, fileUrl); }
};

struct CUcLiveOnDemandtypeLiveStatus {
    static constexpr std::uint16_t type = 2007;
    std::uint32_t status{};
    std::string fileUrl{};
    void fields(Wire &wire) { wire(status, fileUrl); }
};

struct CUcLiveOnDemandLocalFileInfo {
    static constexpr std::uint16_t type = 2020;
    std::uint8_t byte1{}, byte2{};
    std::uint32_t word1{}, word2{}, word3{}, word4{};
    std::uint64_t wide{};
    std::uint32_t word5{}, word6{}, word7{};
    std::string text{};
    void fields(Wire &wire) { wire(byte1, byte2, word1, word2, word3, word4, wide, word5, word6, word7, text); }
};

struct CUcLiveOnDemandLocalFileData {
    static constexpr std::uint16_t type = 2021;
    std::uint16_t sendType{};
    std::uint32_t value{};
    CDataPackage data{};
    void fields(Wire &wire) { wire(sendType, value, data); }
};
