/*
 * Describes how the planes of a frame lie one behind the other in memory. Both Length and PlanesAt
 * take their numbers from planeSizes, so a buffer of that length holds just the planes that are
 * handed out. The converter's two convenience calls use them to check a source buffer and to find
 * the planes in a result.
 */
#include "classroom/media/codec/ColorSpaceZoom.h"

namespace {

struct PlaneSize {
    int rowBytes = 0;
    int rows = 0;
};

std::array<PlaneSize, 3> planeSizes(const FrameShape &shape)
{
    const int width = shape.width, height = shape.height;
    if (!media::isPictureSize(width, height))
        return {};
    // Chroma of 4:1:1 keeps the full height and rounds its width up: 6 pixels need (6 + 3) / 4 = 2
    // bytes per row.
    const PlaneSize luma{width, height}, half{media::chromaSide(width), media::chromaSide(height)},
        quarter{(width + 3) / 4, height};
    switch (shape.format) {
    case VIDEO_FORMAT_RGBA:
    case VIDEO_FORMAT_BGRA: return {{{width * 4, height}}};
    case VIDEO_FORMAT_BGR24:
    case VIDEO_FORMAT_RGB24: return {{{width * 3, height}}};
    case VIDEO_FORMAT_RGB565:
    case VIDEO_FORMAT_BGR555: return {{{width * 2, height}}};
    case VIDEO_FORMAT_YUYV:
    case VIDEO_FORMAT_UYVY: return {{{half.rowBytes * 4, height}}};
    case VIDEO_FORMAT_YUV411: return {luma, quarter, quarter};
    case VIDEO_FORMAT_I420:
    case VIDEO_FORMAT_YV12: return {luma, half, half};
    case VIDEO_FORMAT_NV21:
    // U and V alternate in one plane, hence twice the bytes per row and no third plane.
    case VIDEO_FORMAT_NV12: return {luma, {half.rowBytes * 2, half.rows}};
    default: return {};
    }
}

} // namespace

std::size_t FrameShape::Length() const
{
    std::size_t length = 0;
    for (const auto [rowBytes, rows] : planeSizes(*this))
        length += std::size_t(rowBytes) * rows;
    return length;
}

PicturePlanes FrameShape::PlanesAt(const std::uint8_t *frame) const
{
    PicturePlanes planes;
    // The row after a plane's last one is where the next plane begins. Planes that the format
    // lacks get a stride of 0.
    for (auto plane = planes.begin(); const auto [rowBytes, rows] : planeSizes(*this)) {
        *plane = {frame, rowBytes};
        frame = plane++->row(rows);
    }
    return planes;
}

media::ByteSpan IColorSpaceZoom::ConvertBuffer(media::ByteSpan source)
{
    // Before a successful Init the required length is 0, so the check lets everything through and
    // ConvertPicture has to return the empty result.
    return source.size() < from.Length() ? media::ByteSpan() : ConvertPicture(from.PlanesAt(source.data()));
}

std::optional<PicturePlanes> IColorSpaceZoom::ConvertToPicture(const PicturePlanes &source)
{
    const media::ByteSpan frame = ConvertPicture(source);
    return frame.empty() ? std::nullopt : std::optional(to.PlanesAt(frame.data()));
}
