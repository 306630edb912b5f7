#pragma once

#include "classroom/media/codec/FFcodec.h"
#include "classroom/media/codec/H264Decoder.h"

/// The engine's H.264 coder, for one direction and for frames of any colour format. For one thread at a time.
class CUcVideoCodec
{
public:
    enum class Mode { Encoder, Decoder };

    explicit CUcVideoCodec(Mode mode) : mode(mode) {}

    int Init(const codec_param &param) { return InitWithSource(param, param.cx, param.cy); }
    /// For frames of another size than the encoded one.
    int InitWithSource(const codec_param &param, int sourceWidth, int sourceHeight);
    media::h264::Size GetVideoInfo() const;
    /// In kbit/s for the present width; 0 beyond 1920.
    int GetDefaultBitrate() const;

    void ForceKey() { encoder.ForceKey(); }
    /// Nothing when the frame is too short, or the encoder fails.
    std::optional<EncodedFrame> EncodeFrame(media::ByteSpan frame);
    /// The record of the parameter sets, from Init on.
    media::Bytes GetAvgData() const { return encoder.GetAvgData(); }

    /// Starts a new decoder; nothing is decoded without one.
    int SetAvgData(media::ByteSpan record);
    int DecodeFrame(media::ByteSpan frame, bool key, DecodedPicture &picture);

private:
    const Mode mode;
    codec_param m_codec_param;
    CFFcodec encoder;
    std::optional<CUcVideoColorZoomWrapper> converter;
    std::optional<CH264Decoder> decoder;
};
