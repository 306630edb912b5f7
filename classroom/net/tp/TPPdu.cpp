/*
 * Reads units from received bytes and builds those whose form depends on their content. DecodePdu
 * peeks at the type byte and uses it as an index into `decoders`, which has one function for each
 * alternative of CTPPdu.
 */
#include "classroom/net/tp/TPPdu.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

namespace {

template <std::size_t Type>
int decode(CDataPackage &bytes, CTPPdu &found)
{
    using Pdu = std::variant_alternative_t<Type, CTPPdu>;
    // The type number is also the index, so a variant in another order must not compile.
    static_assert(Pdu::type == Type);

    if (bytes.GetPackageLength() < HeaderLength<Pdu>())
        return UC_ERROR_INSUFFICIENT;
    bytes.SavePackageReadPtr();
    bytes.AdvancePackageReadPtr(sizeof(TPPduType));
    auto &pdu = found.emplace<Type>();
    CByteStreamT stream(bytes);
    stream >> pdu.fields();
    if constexpr (requires { pdu.payload; }) {
        const std::size_t length = pdu.length * lengthUnit<Pdu>;
        // Checked before waiting for the payload, so that nobody collects bytes for an absurd
        // length. A full NACK stays within it: 255 numbers of 4 bytes are 1020.
        if (length > (IsSequenced(Type) ? longestPart : longestMessage))
            return UC_ERROR_WRONG_STATE;
        if (bytes.GetPackageLength() < length) {
            // Back to the type byte, so that the next attempt, with more bytes, starts at the
            // header again.
            bytes.RewindPackage();
            return UC_ERROR_INSUFFICIENT;
        }
        bytes.DropReadBlocks();
        pdu.payload = std::exchange(bytes, bytes.Disjoint(length));
    }
    return UC_OK;
}

constexpr auto decoders = []<std::size_t... Type>(std::index_sequence<Type...>) { return std::array{&decode<Type>...}; }
(std::make_index_sequence<std::variant_size_v<CTPPdu>>());

} // namespace

CTPPduNACK::CTPPduNACK(bool ofChannels, std::span<const std::uint32_t> missing) : ofChannels(ofChannels)
{
    // Of 300 missing numbers, the first 45 are left out.
    const auto sent = missing.last(std::min<std::size_t>(missing.size(), std::numeric_limits<decltype(length)>::max()));
    payload = CDataPackage(std::string_view(reinterpret_cast<const char *>(sent.data()), sent.size_bytes()));
}

std::vector<std::uint32_t> CTPPduNACK::missing() const
{
    std::vector<std::uint32_t> numbers(payload.GetPackageLength() / sizeof(std::uint32_t));
    payload.Peek(numbers.data(), numbers.size() * sizeof(std::uint32_t));
    return numbers;
}

CDataPackage EncodeData(CDataPackage message)
{
    // 255 bytes still go into the short type, 256 need the long one.
    if (message.GetPackageLength() <= std::numeric_limits<std::uint8_t>::max())
        return EncodePdu(CTPPduData<TP_PDU_DATA>{.payload = std::move(message)});
    return EncodePdu(CTPPduData<TP_PDU_DATA_LONG>{.payload = std::move(message)});
}

int DecodePdu(CDataPackage &bytes, CTPPdu &pdu)
{
    TPPduType type;
    if (bytes.Peek(&type, sizeof type) != UC_OK)
        return UC_ERROR_INSUFFICIENT;
    return type < decoders.size() ? decoders[type](bytes, pdu) : UC_ERROR_WRONG_STATE;
}
