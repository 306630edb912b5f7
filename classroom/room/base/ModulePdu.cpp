/*
 * Puts a version byte before a flattened payload and reads the little-endian type behind it,
 * without decoding the rest.
 */
#include "classroom/room/base/ModulePdu.h"

std::string ModulePdu::Encode(UnitView payload)
{
    constexpr char version = 1;
    CDataPackage package;
    return ::Encode(payload, package) == UC_OK ? version + package.FlattenPackage() : "";
}

std::uint16_t ModulePdu::PeekType(std::string_view data)
{
    // The bytes are made unsigned first, or 0x80 and above would spread their sign; 01 06 0A gives
    // 0x0A06 = 2566.
    return data.size() < headLength ? 0 : std::uint16_t(std::uint8_t(data[1]) | std::uint8_t(data[2]) << 8);
}
