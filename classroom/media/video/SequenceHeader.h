#pragma once

#include "classroom/base/DataPackage.h"
#include "media/bytes.h"

#include <optional>

/// What a receiver needs before a key frame. It has no RTP header, and its numbers are little-endian.
struct SequenceHeader {
    std::uint16_t width = 0;
    std::uint16_t height = 0;
    int frameRate = 0;
    int qpType = 0;
    media::ByteSpan record; // the parameter sets

    /// Nothing when the fields are not all there. A record is cut to the bytes that are.
    static std::optional<SequenceHeader> Read(media::ByteSpan packet);
    CDataPackage Write() const;
};
