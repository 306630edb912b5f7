#include "media/conversions.h"

#include <gmock/gmock.h>

#include <numeric>

using namespace media;
using testing::ElementsAre;

namespace {

Bytes packed(const PictureView &picture)
{
    Bytes bytes;
    picture.packInto(bytes);
    return bytes;
}

Bytes counting(std::size_t count)
{
    Bytes bytes(count);
    std::iota(bytes.begin(), bytes.end(), 0);
    return bytes;
}

}

TEST(Picture, KeepsEverySampleOfAnOddSize)
{
    const Bytes bytes = counting(5 * 3 + 2 * 3 * 2);
    EXPECT_EQ(packed(Picture(*PictureView::over(bytes, 5, 3))), bytes);
}

TEST(Picture, RefusesSizesThatItsBytesDoNotHold)
{
    const Bytes bytes(24);
    EXPECT_TRUE(PictureView::over(bytes, 4, 4));
    EXPECT_FALSE(PictureView::over(bytes, 4, 5));
    EXPECT_FALSE(PictureView::over(bytes, 4, 4, 8));
    EXPECT_FALSE(PictureView::over(bytes, -4, -4));
    EXPECT_TRUE(Picture(65535, 65535).empty());
}

TEST(Picture, IsCroppedTurnedAndMirrored)
{
    const Bytes bytes = counting(12);
    const PictureView picture = *PictureView::over(bytes, 4, 2);
    EXPECT_THAT(packed(picture.cropped(2, 0, 9, 9)), ElementsAre(2, 3, 6, 7, 9, 11));
    EXPECT_THAT(packed(picture.upsideDown()), ElementsAre(4, 5, 6, 7, 0, 1, 2, 3, 8, 9, 10, 11));
    EXPECT_THAT(packed(mirrored(picture)), ElementsAre(3, 2, 1, 0, 7, 6, 5, 4, 9, 8, 11, 10));
    EXPECT_THAT(packed(turned(picture, Turn::Clockwise)), ElementsAre(4, 0, 5, 1, 6, 2, 7, 3, 8, 9, 10, 11));
    EXPECT_TRUE(picture.cropped(4, 0, 2, 2).empty());
}

TEST(Picture, FillsAnotherShapeWithItsMiddle)
{
    const Bytes bytes = counting(18);
    EXPECT_THAT(packed(filled(*PictureView::over(bytes, 6, 2), 2, 2)), ElementsAre(2, 3, 8, 9, 13, 16));
}

TEST(Picture, OrangeStaysOrangeInEveryLayoutAndRange)
{
    const std::pair<PixelLayout, Bytes> cases[] = {{PixelLayout::Bgra, {20, 160, 245, 255}},
                                                   {PixelLayout::Rgba, {245, 160, 20, 255}},
                                                   {PixelLayout::Rgb, {245, 160, 20}},
                                                   {PixelLayout::Bgr, {20, 160, 245}}};
    const auto near = [](int value) { return testing::AllOf(testing::Ge(value - 3), testing::Le(value + 3)); };
    for (const auto &[layout, pixel] : cases)
        for (Range range : {Range::Video, Range::Full}) {
            Bytes out(4);
            toBgra(fromPixels({layout, 1, 1, {pixel.data(), 4}}, range), out.data(), 4, range);
            EXPECT_THAT(out, ElementsAre(near(20), near(160), near(245), 255)) << int(layout);
        }
}

TEST(Picture, TakesTheLayoutsOfCameras)
{
    const Bytes luma{1, 2, 3, 4}, chroma{5, 6}, yuyv{1, 5, 2, 6, 3, 5, 4, 6}, uyvy{5, 1, 6, 2, 5, 3, 6, 4};
    const Bytes expected{1, 2, 3, 4, 5, 6};
    EXPECT_EQ(packed(fromPixels({PixelLayout::Nv12, 2, 2, {luma.data(), 2}, {chroma.data(), 2}})), expected);
    EXPECT_EQ(packed(fromPixels({PixelLayout::Yuyv, 2, 2, {yuyv.data(), 4}})), expected);
    EXPECT_EQ(packed(fromPixels({PixelLayout::Uyvy, 2, 2, {uyvy.data(), 4}})), expected);
    EXPECT_THAT(packed(fromPixels({PixelLayout::Nv21, 2, 2, {luma.data(), 2}, {chroma.data(), 2}})),
                ElementsAre(1, 2, 3, 4, 6, 5));
}
