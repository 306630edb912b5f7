#pragma once

#include "classroom/conference/units/AnyPdu.h"

/// A control unit that video modules exchange inside their session data.
class CUcAvModulePduBase : public AnyPdu
{
public:
    using AnyPdu::AnyPdu;

    /// Answers UC_ERROR_NOT_FOUND for an unknown type and for a short body. Type 6 gives 0 and no unit.
    [[nodiscard]] static int DecodePdu(CDataPackage &package, CUcAvModulePduBase &pdu);
};

struct CUcAvModulePduMp3DataNotify {
    static constexpr std::uint8_t type = 7;
    std::uint32_t first{}, second{};
    CDataPackage data{};
    void fields(Wire &wire) { wire(first, second, data); }
};

template <std::uint8_t Type>
struct AvFlagUnit {
    static constexpr std::uint8_t type = Type;
    std::uint8_t flag{};
    void fields(Wire &wire) { wire(flag); }
};
using CUcAvModulePduAvBroadNotify = AvFlagUnit<8>;
using CUcAvModulePduAvRecordNotify = AvFlagUnit<9>;

template <std::uint8_t Type>
struct AvActiveUnit {
    static constexpr std::uint8_t type = Type;
    std::uint32_t channelId{};
    std::uint8_t active{}, last{};
    void fields(Wire &wire) { wire(channelId, active, last); }
};
using CUcAvModuleAvActiveNotify = AvActiveUnit<10>;
using CUcAvModuleAvActiveNotify_appsvr = AvActiveUnit<14>;
using CUcAvModuleAvActiveNotify_rqst = AvActiveUnit<15>;

template <std::uint8_t Type>
struct AvChannelUnit {
    static constexpr std::uint8_t type = Type;
    std::uint32_t channelId{};
    std::uint8_t value{};
    void fields(Wire &wire) { wire(channelId, value); }
};
using CUcAvModuleChannLostorAdd = AvChannelUnit<11>;
using CUcAvModuleForceKeyFrame = AvChannelUnit<12>;

struct CUcAvModuleVideoParamForce {
    static constexpr std::uint8_t type = 13;
    std::uint32_t channelId{};
    std::uint16_t width{}, height{};
    std::uint32_t rateAndQuantiser{}; // the frame rate in the low byte, the quantiser type above it
    void fields(Wire &wire) { wire(channelId, width, height, rateAndQuantiser); }
};

struct CUcAvModulePduNoAudio {
    static constexpr std::uint8_t type = 17;
    void fields(Wire &) {}
};
