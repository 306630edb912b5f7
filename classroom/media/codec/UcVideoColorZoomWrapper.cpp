/*
 * Picks a converter at each Init and hands every picture to it: the one with tables for planar
 * 4:2:0 to RGB565 of the same size, the general one for the rest.
 */
#include "classroom/media/codec/UcVideoColorZoomWrapper.h"

#include "classroom/media/codec/UcVideoColorZoom.h"
#include "classroom/media/codec/UcVideoColorZoom420To565.h"

int CUcVideoColorZoomWrapper::Init(const FrameShape &source, const FrameShape &destination, bool flip)
{
    from = source;
    to = destination;
    if (from.format == VIDEO_FORMAT_I420 && to == FrameShape{from.width, from.height, VIDEO_FORMAT_RGB565})
        m_pColorSpace = std::make_unique<CUcVideoColorZoom420To565>();
    else
        m_pColorSpace = std::make_unique<CUcVideoColorZoom>();
    return m_pColorSpace->Init(from, to, flip);
}

media::ByteSpan CUcVideoColorZoomWrapper::ConvertPicture(const PicturePlanes &source)
{
    // Before the first Init there is no converter, and the answer is an empty span.
    return m_pColorSpace ? m_pColorSpace->ConvertPicture(source) : media::ByteSpan();
}
