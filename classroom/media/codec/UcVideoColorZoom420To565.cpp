/*
 * Turns planar 4:2:0 into RGB565 of the same size with integer sums and tables. Init fixes the
 * size and allocates the pixels, ConvertPicture fills them row by row. The destination shape and
 * the flip are ignored, and the pixels have the machine's byte order.
 */
#include "classroom/media/codec/UcVideoColorZoom420To565.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"

#include <algorithm>

namespace {

constexpr std::int64_t mostPixels = 5'400'000;

constexpr std::array<int, 256> chromaTable(double factor)
{
    std::array<int, 256> table{};
    for (int chroma = 0; chroma < 256; ++chroma)
        table[chroma] = int((chroma - 128) * factor);
    return table;
}

// The factors of full-range BT.601, so luma enters the sums unscaled.
constexpr auto blueOfU = chromaTable(1.772), greenOfU = chromaTable(0.34414);
constexpr auto greenOfV = chromaTable(0.71414), redOfV = chromaTable(1.402);

// Sums can leave the range of a byte: 250 + 140 = 390 is clamped to 255, whose upper five bits are
// 31. Without that, a colour would run into its neighbour's bits.
int upperBits(int value, int count) { return std::clamp(value, 0, 255) >> (8 - count); }

} // namespace

int CUcVideoColorZoom420To565::Init(const FrameShape &source, const FrameShape &, bool)
{
    UC_LOG(Info,
           "CUcVideoColorZoomWrapper CUcVideoColorZoom420To565 srcw " << source.width << " srch " << source.height
                                                                      << " this=" << this);
    const bool fits = media::isPictureSize(source.width, source.height) && source.width * source.height <= mostPixels;
    // A refused size gives an empty shape, hence no pixels and an empty result from
    // ConvertPicture.
    from = fits ? FrameShape{source.width, source.height, VIDEO_FORMAT_I420} : FrameShape();
    to = {from.width, from.height, VIDEO_FORMAT_RGB565};
    pixels.resize(std::size_t(to.width) * to.height);
    return fits ? UC_OK : UC_ERROR_FAILURE;
}

media::ByteSpan CUcVideoColorZoom420To565::ConvertPicture(const PicturePlanes &source)
{
    auto pixel = pixels.begin();
    for (int row = 0; row < from.height; ++row) {
        // Two rows share one of chroma, as two columns do below: rows 2 and 3 both read chroma row
        // 1.
        const std::uint8_t *luma = source[0].row(row), *us = source[1].row(row / 2), *vs = source[2].row(row / 2);
        for (int column = 0; column < from.width; ++column) {
            const int y = luma[column], u = us[column / 2], v = vs[column / 2];
            *pixel++ = std::uint16_t(upperBits(y + redOfV[v], 5) << 11
                                     | upperBits(y - greenOfU[u] - greenOfV[v], 6) << 5 | upperBits(y + blueOfU[u], 5));
        }
    }
    // The length is in bytes, two for each pixel.
    return {reinterpret_cast<const std::uint8_t *>(pixels.data()), pixels.size() * 2};
}
