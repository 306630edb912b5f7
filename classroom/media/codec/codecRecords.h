#pragma once

#include "classroom/media/codec/ColorSpaceZoom.h"

// Frames travel as NAL units behind their lengths, and the parameter sets as a record of their own.

struct codec_param {
    /// The value of m_iQP that turns the frames of an encoder with a converter upside down.
    static constexpr int bottomUp = 20;

    int cx = 320;
    int cy = 240;
    int keyInterval = 300;
    VideoFormat m_iInColorFormat = VIDEO_FORMAT_BGR24;
    VideoFormat m_iOuColorFormat = VIDEO_FORMAT_BGR24;
    int m_iQP = 0;
    /// 0 is the baseline profile with one quantiser for all. Anything else is the high profile at an even quality; when
    /// positive, of at most so many kbit/s.
    int bitrate = 0;
};

/// The bytes of both stay until the coder's next call.
struct EncodedFrame {
    bool key = false;
    media::ByteSpan data;
};

struct DecodedPicture {
    FrameShape shape;
    media::ByteSpan data; // without gaps; empty when the frame made no picture
};
