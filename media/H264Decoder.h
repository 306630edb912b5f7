#pragma once

#include "media/Picture.h"

#include <memory>

namespace media {

/// libavcodec's decoder without delay, on the caller's thread. It follows changes of size. For one thread at a time.
class H264Decoder
{
public:
    struct Result {
        PictureView picture;  // until the next call; empty when the units made none
        bool damaged = false; // parts of the picture are guessed
    };

    /// Null when libavcodec is missing.
    static std::unique_ptr<H264Decoder> create();
    virtual ~H264Decoder() = default;

    /// Takes the units of one picture, with start codes; parameter sets go in front of a key frame. Nothing when they
    /// cannot be decoded, or not into 8-bit 4:2:0.
    virtual std::optional<Result> decode(ByteSpan units) = 0;
};

}
