#include "messaging/calls/wire/Packetizer.h"

#include <algorithm>

namespace video {

namespace {

constexpr std::size_t longestPayload = 1400;
constexpr std::uint8_t fragmentType = 28, firstFragment = 0x80, lastFragment = 0x40;

}

Packetizer::Packetizer(std::uint32_t ssrc, std::uint16_t firstSequence, Send send)
    : send(std::move(send)), header{.payloadType = payloadType, .sequence = firstSequence, .ssrc = ssrc}
{
}

void Packetizer::SendNalu(ByteSpan unit, bool isLastOfPicture)
{
    if (unit.empty())
        return;
    // The other side's player takes each parameter set as a whole of its own.
    const bool isParameterSet = unit[0] == 0x67 || unit[0] == 0x68;
    if (unit.size() <= longestPayload)
        return sendPacket({}, unit, isParameterSet || isLastOfPicture);

    std::uint8_t place = firstFragment;
    for (ByteSpan rest = unit.subspan(1); !rest.empty(); place = 0) {
        const ByteSpan piece = rest.first(std::min(rest.size(), longestPayload - 2));
        rest = rest.subspan(piece.size());
        if (rest.empty())
            place = lastFragment;
        const std::uint8_t prefix[] = {std::uint8_t((unit[0] & 0x60) | fragmentType),
                                       std::uint8_t(place | (unit[0] & 0x1f))};
        sendPacket(prefix, piece, isParameterSet || (isLastOfPicture && rest.empty()));
    }
}

void Packetizer::sendPacket(ByteSpan prefix, ByteSpan piece, bool marker)
{
    header.marker = marker;
    Bytes &packet = sent[header.sequence % window];
    packet.clear();
    for (const auto fixed = header.bytes(); const ByteSpan part : {ByteSpan(fixed), prefix, piece})
        media::append(packet, part);
    ++header.sequence;
    send(packet);
}

void Packetizer::resend(const ResendRequest &request) const
{
    for (unsigned sequence = request.first; sequence <= request.last; ++sequence) {
        const Bytes &packet = sent[sequence % window];
        if (const auto its = media::RtpHeader::read(packet); its && its->sequence == sequence)
            send(packet);
    }
}

}
