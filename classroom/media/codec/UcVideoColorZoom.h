#pragma once

#include "classroom/media/codec/ColorSpaceZoom.h"

/// Converts and scales through libyuv: colours as BGRA, everything else as planar 4:2:0 of video range. Its RGB565 is
/// big-endian.
class CUcVideoColorZoom final : public IColorSpaceZoom
{
public:
    int Init(const FrameShape &source, const FrameShape &destination, bool flip = false) override;
    media::ByteSpan ConvertPicture(const PicturePlanes &source) override;

private:
    /// The source at the destination's size, the right way up.
    media::PictureView ScaledYuv(const PicturePlanes &source);
    media::Plane ScaledBgra(const PicturePlanes &source);
    media::Plane Bgra(media::Plane source);

    bool flip = false;
    media::Picture yuv;
    media::Bytes bgra;
    media::Bytes scaledBgra;
    media::Bytes output;
};
