#pragma once

#include "classroom/media/codec/codecRecords.h"
#include "media/H264Encoder.h"

/// The classroom's settings of the H.264 encoder. A frame is one slice, without parameter sets.
class CFFcodec
{
public:
    int Init(const codec_param &param);
    void ForceKey() { forceKey = true; }
    std::optional<EncodedFrame> EncodeFrame(const media::PictureView &picture);
    /// The record of the parameter sets; empty before Init.
    media::Bytes GetAvgData() const { return encoder ? encoder->parameterSets().record() : media::Bytes(); }

private:
    std::unique_ptr<media::H264Encoder> encoder;
    bool forceKey = false;
    media::Bytes frame;
};
