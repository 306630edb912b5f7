#pragma once

#include "classroom/media/codec/ColorSpaceZoom.h"

/// The converter to use: each Init chooses the one that does the work.
class CUcVideoColorZoomWrapper final : public IColorSpaceZoom
{
public:
    int Init(const FrameShape &source, const FrameShape &destination, bool flip = false) override;
    media::ByteSpan ConvertPicture(const PicturePlanes &source) override;

private:
    std::unique_ptr<IColorSpaceZoom> m_pColorSpace;
};
