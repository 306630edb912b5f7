#pragma once

#include "classroom/base/ByteStream.h"

#include <cstdint>
#include <span>
#include <tuple>
#include <type_traits>
#include <variant>
#include <vector>

enum TPPduType : std::uint8_t {
    TP_PDU_CONN_REQ,
    TP_PDU_CONN_RESP,
    TP_PDU_DISCONN_REQ,
    TP_PDU_KEEPALIVE,
    TP_PDU_DATA,
    TP_PDU_DATA_LONG,
    TP_PDU_RTT_REQ,
    TP_PDU_RTT_RESP,
    TP_PDU_RUDP_DATA,
    TP_PDU_RUDP_DATA_SPLIT_FIRST,
    TP_PDU_NACK,
    TP_PDU_ACK,
    TP_PDU_RTT2_REQ,
    TP_PDU_RTT2_RESP,
    TP_PDU_RUDP_CHANNEL_DATA,
    TP_PDU_RUDP_CHANNEL_DATA_SPLIT_FIRST,
};

/// The units of the reliable stream and of channels, which only travel over UDP.
constexpr bool IsSequenced(std::uint8_t type)
{
    return (type >= TP_PDU_RUDP_DATA && type <= TP_PDU_ACK) || type == TP_PDU_RUDP_CHANNEL_DATA
        || type == TP_PDU_RUDP_CHANNEL_DATA_SPLIT_FIRST;
}

/// A peer may announce 4 GiB; nothing that the classroom sends comes near this.
constexpr std::size_t longestMessage = 16 << 20;

/// The longest payload of a unit of the reliable stream or of a channel.
constexpr std::size_t longestPart = 1450;

/// The units of TP, the message protocol between the client and a conference server. On the wire each is its type byte,
/// its fields in order and, where it has one, a payload whose length the field `length` gives.
struct CTPPduConnReq {
    static constexpr TPPduType type = TP_PDU_CONN_REQ;
    std::uint8_t length = 0;
    CDataPackage payload; // the channel identifier
    auto fields() { return std::tie(length); }
};

struct CTPPduConnResp {
    static constexpr TPPduType type = TP_PDU_CONN_RESP;
    std::uint32_t value = 0;
    auto fields() { return std::tie(value); }
};

struct CTPPduDisconnReq {
    static constexpr TPPduType type = TP_PDU_DISCONN_REQ;
    std::uint32_t reason = 0;
    auto fields() { return std::tie(reason); }
};

struct CTPPduKeepalive {
    static constexpr TPPduType type = TP_PDU_KEEPALIVE;
    auto fields() { return std::tie(); }
};

/// One message of the upper layer, never empty. Senders use the short type below 256 bytes.
template <TPPduType Type>
struct CTPPduData {
    static constexpr TPPduType type = Type;
    std::conditional_t<Type == TP_PDU_DATA, std::uint8_t, std::uint32_t> length = 0;
    CDataPackage payload;
    auto fields() { return std::tie(length); }
};

/// The answer carries the timestamp of the request back.
template <TPPduType Type>
struct CTPPduRTT {
    static constexpr TPPduType type = Type;
    std::uint32_t timestamp = 0;
    auto fields() { return std::tie(timestamp); }
};

/// The request tells the bytes sent, the answer the bytes received.
template <TPPduType Type>
struct CTPPduRTT2 {
    static constexpr TPPduType type = Type;
    std::uint32_t timestamp = 0;
    std::uint32_t total = 0;
    auto fields() { return std::tie(timestamp, total); }
};

/// A message of the reliable stream, or a later part of one.
struct CTPPduRUDPData {
    static constexpr TPPduType type = TP_PDU_RUDP_DATA;
    std::uint32_t number = 0;
    std::uint16_t length = 0;
    CDataPackage payload;
    auto fields() { return std::tie(number, length); }
};

struct CTPPduRUDPDataSplitFirst {
    static constexpr TPPduType type = TP_PDU_RUDP_DATA_SPLIT_FIRST;
    std::uint32_t number = 0;
    std::uint16_t length = 0;
    std::uint32_t total = 0; // of the whole message
    CDataPackage payload;
    auto fields() { return std::tie(number, length, total); }
};

/// Names units that the receiver misses.
struct CTPPduNACK {
    static constexpr TPPduType type = TP_PDU_NACK;
    std::uint8_t ofChannels = 0; // 0: of the reliable stream
    std::uint8_t length = 0;
    CDataPackage payload;
    auto fields() { return std::tie(ofChannels, length); }

    CTPPduNACK() = default;
    /// Only the last 255 numbers fit.
    CTPPduNACK(bool ofChannels, std::span<const std::uint32_t> missing);
    [[nodiscard]] std::vector<std::uint32_t> missing() const;
};

struct CTPPduACK {
    static constexpr TPPduType type = TP_PDU_ACK;
    std::uint8_t ofChannels = 0;
    std::uint32_t number = 0; // the next one expected; of channels, the last one delivered
    std::uint8_t ackOnly = 0; // 0: send again what follows
    auto fields() { return std::tie(ofChannels, number, ackOnly); }
};

struct CTPPduRUDPChannelData {
    static constexpr TPPduType type = TP_PDU_RUDP_CHANNEL_DATA;
    std::uint32_t number = 0;
    std::uint16_t length = 0;
    std::uint8_t channel = 0; // from 1
    CDataPackage payload;
    auto fields() { return std::tie(number, length, channel); }
};

struct CTPPduRUDPChannelDataSplitFirst {
    static constexpr TPPduType type = TP_PDU_RUDP_CHANNEL_DATA_SPLIT_FIRST;
    std::uint32_t number = 0;
    std::uint16_t length = 0;
    std::uint8_t channel = 0;
    std::uint32_t total = 0;
    CDataPackage payload;
    auto fields() { return std::tie(number, length, channel, total); }
};

/// Any unit, in the order of the types.
using CTPPdu =
    std::variant<CTPPduConnReq, CTPPduConnResp, CTPPduDisconnReq, CTPPduKeepalive, CTPPduData<TP_PDU_DATA>,
                 CTPPduData<TP_PDU_DATA_LONG>, CTPPduRTT<TP_PDU_RTT_REQ>, CTPPduRTT<TP_PDU_RTT_RESP>, CTPPduRUDPData,
                 CTPPduRUDPDataSplitFirst, CTPPduNACK, CTPPduACK, CTPPduRTT2<TP_PDU_RTT2_REQ>,
                 CTPPduRTT2<TP_PDU_RTT2_RESP>, CTPPduRUDPChannelData, CTPPduRUDPChannelDataSplitFirst>;

/// One function for each type of unit, for std::visit.
template <class... Functions>
struct Overload : Functions... {
    using Functions::operator()...;
};

/// What the field `length` of a unit counts, in bytes.
template <class Pdu>
constexpr std::size_t lengthUnit = std::is_same_v<Pdu, CTPPduNACK> ? sizeof(std::uint32_t) : 1;

/// The bytes of a unit's header, its type byte included.
template <class Pdu>
[[nodiscard]] std::size_t HeaderLength()
{
    return std::apply([](const auto &...field) { return (sizeof(TPPduType) + ... + sizeof field); }, Pdu().fields());
}

/// The unit as it travels. Its payload is shared, not copied.
template <class Pdu>
[[nodiscard]] CDataPackage EncodePdu(Pdu pdu)
{
    if constexpr (requires { pdu.payload; })
        pdu.length = decltype(pdu.length)(pdu.payload.GetPackageLength() / lengthUnit<Pdu>);
    CDataPackage package(HeaderLength<Pdu>());
    CByteStreamT stream(package);
    stream << Pdu::type << pdu.fields();
    if constexpr (requires { pdu.payload; })
        package.Append(std::move(pdu.payload));
    return package;
}

/// A message of the upper layer in the shorter of its two types.
[[nodiscard]] CDataPackage EncodeData(CDataPackage message);

/// Takes the first unit off the bytes. UC_ERROR_INSUFFICIENT leaves them as they are: the unit is not there as a whole.
/// UC_ERROR_WRONG_STATE: these bytes are no unit.
[[nodiscard]] int DecodePdu(CDataPackage &bytes, CTPPdu &pdu);
