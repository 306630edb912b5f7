#include "media/Picture.h"

#include <libyuv/convert.h>

#include <algorithm>

namespace media {

std::optional<PictureView> PictureView::over(ByteSpan bytes, int width, int height, int pitch)
{
    if (pitch == 0)
        pitch = width;
    if (!isPictureSize(width, height) || pitch < width || pitch > maxPictureSide
        || bytes.size() < packedSize(pitch, height))
        return std::nullopt;
    const Plane y{bytes.data(), pitch};
    const Plane u{y.row(height), chromaSide(pitch)};
    return PictureView{width, height, y, u, {u.row(chromaSide(height)), u.stride}};
}

PictureView PictureView::cropped(int left, int top, int newWidth, int newHeight) const
{
    left = std::max(left, 0) & ~1;
    top = std::max(top, 0) & ~1;
    newWidth = std::min(newWidth, width - left);
    newHeight = std::min(newHeight, height - top);
    if (newWidth <= 0 || newHeight <= 0)
        return {};
    const auto from = [](Plane plane, int column, int row) { return Plane{plane.row(row) + column, plane.stride}; };
    return {newWidth, newHeight, from(y, left, top), from(u, left / 2, top / 2), from(v, left / 2, top / 2)};
}

PictureView PictureView::upsideDown() const
{
    if (empty())
        return {};
    const auto turned = [](Plane plane, int rows) { return Plane{plane.row(rows - 1), -plane.stride}; };
    return {width, height, turned(y, height), turned(u, chromaSide(height)), turned(v, chromaSide(height))};
}

void PictureView::packInto(Bytes &bytes, int pitch) const
{
    pitch = std::max(pitch, width);
    bytes.resize(empty() ? 0 : packedSize(pitch, height));
    if (empty())
        return;
    const int chromaPitch = chromaSide(pitch);
    std::uint8_t *toU = bytes.data() + std::size_t(pitch) * height;
    std::uint8_t *toV = toU + std::size_t(chromaPitch) * chromaSide(height);
    libyuv::I420Copy(y.data, y.stride, u.data, u.stride, v.data, v.stride, bytes.data(), pitch, toU, chromaPitch, toV,
                     chromaPitch, width, height);
}

Picture::Picture(int width, int height)
{
    if (!isPictureSize(width, height))
        return;
    columns = width;
    rows = height;
    bytes.resize(lumaSize() + 2 * chromaSize());
    std::fill_n(u(), 2 * chromaSize(), 128);
}

Picture::Picture(const PictureView &source) : Picture(source.width, source.height)
{
    if (empty())
        return;
    libyuv::I420Copy(source.y.data, source.y.stride, source.u.data, source.u.stride, source.v.data, source.v.stride,
                     y(), lumaStride(), u(), chromaStride(), v(), chromaStride(), columns, rows);
}

PictureView Picture::view() const
{
    if (empty())
        return {};
    const std::uint8_t *blue = bytes.data() + lumaSize();
    return {columns, rows, {bytes.data(), lumaStride()}, {blue, chromaStride()}, {blue + chromaSize(), chromaStride()}};
}

}
