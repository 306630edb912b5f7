#pragma once

#include "classroom/media/common/formats.h"
#include "media/Picture.h"

#include <array>
#include <memory>

/// The planes of a picture; a packed format has only the first.
using PicturePlanes = std::array<media::Plane, 3>;

struct FrameShape {
    int width = 0;
    int height = 0;
    VideoFormat format = VIDEO_FORMAT_NONE;

    bool operator==(const FrameShape &) const = default;

    /// Of a frame without gaps; 0 when it is no picture.
    std::size_t Length() const;
    PicturePlanes PlanesAt(const std::uint8_t *frame) const;
};

/// Turns frames of one format and size into another.
class IColorSpaceZoom
{
public:
    virtual ~IColorSpaceZoom() = default;

    /// `flip` turns them upside down. UC_ERROR_FAILURE for formats or sizes that it cannot do.
    virtual int Init(const FrameShape &source, const FrameShape &destination, bool flip = false) = 0;

    /// The results lie without gaps, until the next conversion. They are empty when the source is too short, or Init
    /// has not succeeded.
    virtual media::ByteSpan ConvertPicture(const PicturePlanes &source) = 0;
    media::ByteSpan ConvertBuffer(media::ByteSpan source);
    std::optional<PicturePlanes> ConvertToPicture(const PicturePlanes &source);

protected:
    /// Empty until Init succeeds.
    FrameShape from;
    FrameShape to;
};
