#pragma once

#include "media/bytes.h"

#include <cstddef>
#include <optional>

namespace media {

/// Rows of bytes, `stride` bytes apart. A negative stride walks upwards.
struct Plane {
    const std::uint8_t *data = nullptr;
    int stride = 0;

    const std::uint8_t *row(int y) const { return data + std::ptrdiff_t(y) * stride; }
};

/// No picture is wider or higher than this, whatever a peer claims.
constexpr int maxPictureSide = 8192;

constexpr bool isPictureSize(int width, int height)
{
    return width > 0 && height > 0 && width <= maxPictureSide && height <= maxPictureSide;
}

/// How many colour samples cover so many pixels of a row or a column.
constexpr int chromaSide(int pixels) { return (pixels + 1) / 2; }

/// The bytes of a 4:2:0 picture whose planes and rows follow each other without gaps.
constexpr std::size_t packedSize(int width, int height)
{
    return std::size_t(width) * height + 2 * std::size_t(chromaSide(width)) * chromaSide(height);
}

/// Looks at a planar YUV 4:2:0 picture that somebody else keeps.
struct PictureView {
    int width = 0;
    int height = 0;
    Plane y, u, v;

    /// Y, U and V one after the other, with rows `pitch` bytes apart (0: the width) and half that for the colours.
    /// Nothing when the size is none or the bytes are too few.
    static std::optional<PictureView> over(ByteSpan bytes, int width, int height, int pitch = 0);

    bool empty() const { return width <= 0 || height <= 0; }
    /// The part of the rectangle that lies within the picture; its corner moves to even numbers.
    PictureView cropped(int left, int top, int width, int height) const;
    PictureView upsideDown() const;
    /// Replaces `bytes` by the three planes as over() takes them: without gaps, unless the pitch is more than the
    /// width.
    void packInto(Bytes &bytes, int pitch = 0) const;
};

/// A planar YUV 4:2:0 picture in memory, as a value. Its rows are padded, so that vector instructions may run over
/// their ends; odd sizes are fine.
class Picture
{
public:
    Picture() = default;
    /// Black, or empty when that is no picture's size.
    Picture(int width, int height);
    explicit Picture(const PictureView &source);

    int width() const { return columns; }
    int height() const { return rows; }
    bool empty() const { return bytes.empty(); }

    PictureView view() const;
    operator PictureView() const { return view(); }

    std::uint8_t *y() { return bytes.data(); }
    std::uint8_t *u() { return bytes.data() + lumaSize(); }
    std::uint8_t *v() { return u() + chromaSize(); }
    int lumaStride() const { return (columns + 63) / 64 * 64; }
    int chromaStride() const { return lumaStride() / 2; }

private:
    std::size_t lumaSize() const { return std::size_t(lumaStride()) * rows; }
    std::size_t chromaSize() const { return std::size_t(chromaStride()) * chromaSide(rows); }

    int columns = 0;
    int rows = 0;
    Bytes bytes;
};

}
