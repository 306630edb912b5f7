#pragma once

#include "media/RtpHeader.h"

/// An RTP packet as the classroom reads it: any version, no padding, and an extension that is a single word unless its
/// first half is 0.
class CRTPPacket
{
public:
    /// Nothing when there is not even a fixed header. The bytes stay the caller's.
    [[nodiscard]] static std::optional<CRTPPacket> Read(media::ByteSpan bytes);
    /// The header, this one word as its extension, and the payload. The word's upper half must not be 0.
    [[nodiscard]] static media::Bytes WithExtension(media::RtpHeader header, std::uint32_t word,
                                                    media::ByteSpan payload);

    media::RtpHeader header;
    std::size_t headerLength = 0; // as the header claims
    media::ByteSpan payload;      // empty when the header claims more than there is
};
