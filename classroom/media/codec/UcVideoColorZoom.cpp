/*
 * Converts a frame's format and size in one call, along one of two roads. Destinations in colour
 * go through ScaledBgra, the others through ScaledYuv, and each road accepts both kinds of source.
 * Init checks the formats and sizes the output; an empty output marks a converter that is not
 * ready. The steps hand each other views into the member buffers, which therefore must outlive the
 * call and are overwritten by the next one.
 */
#include "classroom/media/codec/UcVideoColorZoom.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "media/conversions.h"

#include <libyuv.h>

#include <algorithm>
#include <map>

namespace {

using media::PixelLayout;
using PackedConversion = int (*)(const std::uint8_t *, int, std::uint8_t *, int, int, int);

// libyuv takes the upper five colour bits for red, but here they are blue, so the first and third
// bytes are exchanged afterwards. For 0x001F it writes full blue, which the swap makes full red.
// The top bit would become alpha; 255 makes each pixel opaque.
int bgr555ToBgra(const std::uint8_t *source, int sourceStride, std::uint8_t *out, int stride, int width, int height)
{
    libyuv::ARGB1555ToARGB(source, sourceStride, out, stride, width, height);
    for (int y = 0; y < height; ++y)
        for (std::uint8_t *pixel = out + y * stride, *end = pixel + 4 * width; pixel != end; pixel += 4) {
            std::swap(pixel[0], pixel[2]);
            pixel[3] = 255;
        }
    return 0;
}

int bgraToBigEndian565(const std::uint8_t *source, int sourceStride, std::uint8_t *out, int stride, int width,
                       int height)
{
    libyuv::ARGBToRGB565(source, sourceStride, out, stride, width, height);
    // libyuv writes the low byte of each 16-bit pixel first. Exchanging the bytes in pairs makes
    // it big-endian: pure red, 0xF800, goes from 00 F8 to F8 00. The width counts pairs, which
    // here are pixels.
    libyuv::SwapUVPlane(out, stride, out, stride, width, height);
    return 0;
}

// libyuv names the bytes of a pixel from the last to the first.
const std::map<VideoFormat, PackedConversion> colourSources{{VIDEO_FORMAT_BGR24, libyuv::RGB24ToARGB},
                                                            {VIDEO_FORMAT_RGB24, libyuv::RAWToARGB},
                                                            {VIDEO_FORMAT_RGBA, libyuv::ABGRToARGB},
                                                            {VIDEO_FORMAT_BGRA, libyuv::ARGBCopy},
                                                            {VIDEO_FORMAT_BGR555, bgr555ToBgra}};
// An entry here is what makes a colour format writable for Init. BGRA and BGR555 have none, so
// they can be read but not written.
const std::map<VideoFormat, PackedConversion> colourDestinations{{VIDEO_FORMAT_BGR24, libyuv::ARGBToRGB24},
                                                                 {VIDEO_FORMAT_RGB24, libyuv::ARGBToRAW},
                                                                 {VIDEO_FORMAT_RGBA, libyuv::ARGBToABGR},
                                                                 {VIDEO_FORMAT_RGB565, bgraToBigEndian565}};
// Layouts that media::fromPixels reads directly. Those with a second plane get it from source[1].
const std::map<VideoFormat, PixelLayout> cameraSources{{VIDEO_FORMAT_YUYV, PixelLayout::Yuyv},
                                                       {VIDEO_FORMAT_UYVY, PixelLayout::Uyvy},
                                                       {VIDEO_FORMAT_NV21, PixelLayout::Nv21},
                                                       {VIDEO_FORMAT_NV12, PixelLayout::Nv12}};

media::Picture from411(const PicturePlanes &planes, int width, int height)
{
    media::Picture picture(width, height);
    libyuv::CopyPlane(planes[0].data, planes[0].stride, picture.y(), picture.lumaStride(), width, height);
    // Chroma of 4:1:1 has a quarter of the width and the full height, that of 4:2:0 half of both.
    // For 8 by 4 pixels each plane goes from 2 by 4 to 4 by 2. The source width must round up just
    // as planeSizes does.
    for (const auto &[plane, out] : {std::pair(planes[1], picture.u()), std::pair(planes[2], picture.v())})
        libyuv::ScalePlane(plane.data, plane.stride, (width + 3) / 4, height, out, picture.chromaStride(),
                           media::chromaSide(width), media::chromaSide(height), libyuv::kFilterBilinear);
    return picture;
}

} // namespace

int CUcVideoColorZoom::Init(const FrameShape &source, const FrameShape &destination, bool upsideDown)
{
    // RGB565 has a valid length but no conversion to read it with, so it is excluded by name.
    const bool readable = source.Length() > 0 && source.format != VIDEO_FORMAT_RGB565;
    const bool writable = destination.Length() > 0
        && (isPlanar420(destination.format) || destination.format == VIDEO_FORMAT_YUYV
            || colourDestinations.contains(destination.format));
    // One unusable side empties both shapes. The output then has length 0, which is what
    // ConvertPicture tests, and nothing of an earlier Init remains.
    from = readable && writable ? source : FrameShape();
    to = readable && writable ? destination : FrameShape();
    flip = upsideDown;
    output.resize(to.Length());
    UC_LOG(Info,
           "CUcVideoColorZoom::Init m_wSrcWidth " << source.width << " m_wSrcHeight " << source.height
                                                  << " m_wDstWidth = " << destination.width << " m_wDstHeight "
                                                  << destination.height << ",outColur=" << destination.format
                                                  << ",inColor=" << source.format << " this=" << this);
    return output.empty() ? UC_ERROR_FAILURE : UC_OK;
}

media::ByteSpan CUcVideoColorZoom::ConvertPicture(const PicturePlanes &source)
{
    UC_CHECK(!output.empty(), {});
    // PlanesAt is used for the length of the first row alone.
    const int stride = to.PlanesAt(output.data())[0].stride;
    if (const auto pack = colourDestinations.find(to.format); pack != colourDestinations.end()) {
        const media::Plane colours = ScaledBgra(source);
        // The picture is made in the condition itself, so ScaledYuv does not run for colour
        // destinations, and both remaining branches can use it.
        pack->second(colours.data, colours.stride, output.data(), stride, to.width, to.height);
    } else if (const media::PictureView picture = ScaledYuv(source); to.format == VIDEO_FORMAT_YUYV) {
        libyuv::I420ToYUY2(picture.y.data, picture.y.stride, picture.u.data, picture.u.stride, picture.v.data,
                           picture.v.stride, output.data(), stride, to.width, to.height);
    } else {
        picture.packInto(output);
    }
    return output;
}

media::PictureView CUcVideoColorZoom::ScaledYuv(const PicturePlanes &source)
{
    // Starts as a view of the caller's planes. A planar source of the right size stays one,
    // without a copy; the other cases move the view to yuv, which keeps the pixels alive after the
    // return.
    media::PictureView picture{from.width, from.height, source[0], source[1], source[2]};
    if (colourSources.contains(from.format))
        picture = yuv = media::fromPixels({PixelLayout::Bgra, from.width, from.height, Bgra(source[0])});
    else if (const auto layout = cameraSources.find(from.format); layout != cameraSources.end())
        picture = yuv = media::fromPixels({layout->second, from.width, from.height, source[0], source[1]});
    else if (from.format == VIDEO_FORMAT_YUV411)
        picture = yuv = from411(source, from.width, from.height);

    // The picture may be a view of yuv itself. That works because the scaled copy is complete
    // before the assignment replaces the old pixels.
    if (from.width != to.width || from.height != to.height)
        picture = yuv = media::scaled(picture, to.width, to.height);
    return flip ? picture.upsideDown() : picture;
}

media::Plane CUcVideoColorZoom::ScaledBgra(const PicturePlanes &source)
{
    const int stride = to.width * 4;
    scaledBgra.resize(std::size_t(stride) * to.height);
    // Colour sources are scaled as BGRA, without the detour through 4:2:0 that would cost colour
    // resolution.
    if (colourSources.contains(from.format)) {
        const media::Plane colours = Bgra(source[0]);
        // A negative source height makes libyuv read the rows from the bottom up, so flipping
        // needs no pass of its own. The other branch must not flip again, as ScaledYuv has already
        // done it.
        libyuv::ARGBScale(colours.data, colours.stride, from.width, flip ? -from.height : from.height,
                          scaledBgra.data(), stride, to.width, to.height, libyuv::kFilterBox);
    } else {
        media::toBgra(ScaledYuv(source), scaledBgra.data(), stride);
    }
    return {scaledBgra.data(), stride};
}

media::Plane CUcVideoColorZoom::Bgra(media::Plane source)
{
    const int stride = from.width * 4;
    bgra.resize(std::size_t(stride) * from.height);
    // Both callers look the format up first; for one without an entry, at would throw. The result
    // has the source's size and lasts until the next call.
    colourSources.at(from.format)(source.data, source.stride, bgra.data(), stride, from.width, from.height);
    return {bgra.data(), stride};
}
