#pragma once

#include "classroom/media/codec/ColorSpaceZoom.h"

/// Planar 4:2:0 of full range to RGB565 in the machine's order, by tables. It neither scales nor flips.
class CUcVideoColorZoom420To565 final : public IColorSpaceZoom
{
public:
    int Init(const FrameShape &source, const FrameShape &destination, bool flip = false) override;
    media::ByteSpan ConvertPicture(const PicturePlanes &source) override;

private:
    std::vector<std::uint16_t> pixels;
};
