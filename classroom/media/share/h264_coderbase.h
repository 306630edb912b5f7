#pragma once

#include "classroom/media/codec/UcVideoCodec.h"

/// What the two coders of a shared desktop have in common: the size that they work on, and a codec set up for screens.
class h264_coderbase
{
public:
    int RealWidth() const { return real.width; }
    int RealHeight() const { return real.height; }

protected:
    h264_coderbase(CUcVideoCodec::Mode mode, int width, int height, bool scalingAllowed);

    const media::h264::Size real;
    CUcVideoCodec codec;
};

/// Takes screens as BGR24 with the bottom row first. Where scaling is allowed, wide ones are made smaller.
class H264_ENCODER : public h264_coderbase
{
public:
    H264_ENCODER(int width, int height, bool scalingAllowed)
        : h264_coderbase(CUcVideoCodec::Mode::Encoder, width, height, scalingAllowed)
    {
    }

    std::optional<EncodedFrame> encode(media::ByteSpan screen) { return codec.EncodeFrame(screen); }
    void ForceKey() { codec.ForceKey(); }
    /// Empty when the encoder could not be made.
    media::Bytes GetAvgData() const { return codec.GetAvgData(); }
};

/// Gives screens as RGB24 with the top row first.
class H264_DECODER : public h264_coderbase
{
public:
    H264_DECODER(int width, int height) : h264_coderbase(CUcVideoCodec::Mode::Decoder, width, height, false) {}

    bool SetAvgData(media::ByteSpan record) { return codec.SetAvgData(record) == 0; }
    /// A picture may have fewer rows than this says before the first one: go by its own shape.
    media::h264::Size GetVideoInfo() const { return codec.GetVideoInfo(); }
    std::optional<DecodedPicture> decode(media::ByteSpan frame, bool key);
};
