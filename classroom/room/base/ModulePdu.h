#pragma once

#include "classroom/conference/units/Unit.h"

/// The words with which the room and the modules send.
enum DataFlag : std::uint32_t {
    DATA_CODED = 1,
    DATA_AUDIO = 2,
    DATA_ANNOTATION = 0x106,
    DATA_MARK_BIT = 0x1000, // of flagged notices and of music; it means nothing to this client
    DATA_XML_BIT = 0x4000,
    DATA_XML = DATA_XML_BIT | DATA_CODED,
};

/// A coded payload is a unit (Unit.h) with a 16-bit type, behind a version byte:
///
///     struct LotteryPdu {
///         static constexpr std::uint16_t type = 2566;
///         std::uint8_t command{};
///         std::string winners{};
///         void fields(Wire &wire) { wire(command).longText(winners); }
///     };
namespace ModulePdu {

constexpr std::size_t headLength = 3;

/// Empty when a text or a list is too long for the wire. The sending functions refuse an empty payload.
[[nodiscard]] std::string Encode(UnitView payload);
/// 0 for less than a head. Any version is accepted.
[[nodiscard]] std::uint16_t PeekType(std::string_view data);

/// Nothing for another type, and for a body that ends early.
template <WireUnit Payload>
[[nodiscard]] std::optional<Payload> Decode(std::string_view data)
{
    Payload payload{};
    if (data.size() < headLength || PeekType(data) != payload.type)
        return std::nullopt;
    CDataPackage body = CDataPackage::Wrap(data.substr(headLength));
    return ::Decode(body, payload) == UC_OK ? std::optional(std::move(payload)) : std::nullopt;
}

/// Dispatch<A, B>(data, [&](const auto &payload) { On(sender, payload); }); false when it is none of them, or damaged.
template <WireUnit... Payloads>
bool Dispatch(std::string_view data, auto handler)
{
    const auto offer = [&](auto payload) { return payload && (handler(*payload), true); };
    return (offer(Decode<Payloads>(data)) || ...);
}

} // namespace ModulePdu
