/*
 * Checks RTP header parsing, colour conversion, the H.264 codec and the desktop coder, mostly on
 * inputs small enough to work out by hand. Colour tests pass frames of one or two pixels through a
 * fresh converter. Codec tests hand the encoder's parameter record and frames on to a decoder, in
 * that order, since a decoder without the record refuses its first key frame.
 */
#include "classroom/base/Error.h"
#include "classroom/media/common/RTPPacket.h"
#include "classroom/media/share/h264_coderbase.h"
#include "media/conversions.h"
#include "tests/media/specimen.h"

#include <gmock/gmock.h>

using media::Bytes;
using media::h264::Size;
using testing::ElementsAre;
using Mode = CUcVideoCodec::Mode;

namespace {

// The result is copied, because the converter that made it ends with this function.
Bytes convert(const Bytes &frame, FrameShape from, FrameShape to, bool flip = false)
{
    CUcVideoColorZoomWrapper converter;
    converter.Init(from, to, flip);
    const media::ByteSpan out = converter.ConvertBuffer(frame);
    return {out.begin(), out.end()};
}

// Allows for the rounding of a conversion to YUV and back, and for formats with few bits per
// colour.
auto near(int value) { return testing::AllOf(testing::Ge(value - 8), testing::Le(value + 8)); }

} // namespace

// Overwrites the first byte of a plain 12-byte header, which holds the flags and the count of
// sources, and returns the lengths of header and payload that were read.
TEST(RTPPacket, KnowsBothFormsOfExtensionAndNeverReadsBeyondItsBytes)
{
    const auto lengths = [](std::uint8_t first, Bytes rest) {
        Bytes bytes = media::RtpHeader().packetWith(rest);
        bytes[0] = first;
        const CRTPPacket packet = *CRTPPacket::Read(bytes);
        return std::pair(int(packet.headerLength), int(packet.payload.size()));
    };
    EXPECT_EQ(lengths(0x80, {}), std::pair(12, 0));
    // Two sources of 4 bytes each make 12 + 8 = 20, and one of the 9 bytes is left.
    EXPECT_EQ(lengths(0x82, Bytes(9)), std::pair(20, 1));
    // With 0, 0 in front, the 3 counts words: 12 + 4 + 3 * 4 = 28. That is more than the 16 bytes
    // present, so the payload has to be empty.
    EXPECT_EQ(lengths(0x90, {0, 0, 0, 3}), std::pair(28, 0));
    // With 0, 5 in front, the 3 is not a count of words, and the extension is just its 4 bytes.
    EXPECT_EQ(lengths(0x90, {0, 5, 0, 3, 9}), std::pair(16, 1));
    EXPECT_EQ(lengths(0x90, {0}), std::pair(16, 0));
    EXPECT_FALSE(CRTPPacket::Read(Bytes(11)));
}

TEST(ColorZoom, EverySourceFormatShowsTheSameOrange)
{
    const std::uint8_t y = 162, u = 54, v = 175;
    // The same pixel in each format. Planar formats still need one U and one V for a single pixel,
    // which makes 3 bytes. BGR555 has only 5 bits a colour and comes no closer than near() allows.
    const std::pair<VideoFormat, Bytes> frames[] = {
        {VIDEO_FORMAT_BGR24, {20, 160, 245}},     {VIDEO_FORMAT_RGB24, {245, 160, 20}},
        {VIDEO_FORMAT_RGBA, {245, 160, 20, 255}}, {VIDEO_FORMAT_BGRA, {20, 160, 245, 255}},
        {VIDEO_FORMAT_BGR555, {0x7e, 0x0a}},      {VIDEO_FORMAT_YUYV, {y, u, y, v}},
        {VIDEO_FORMAT_UYVY, {u, y, v, y}},        {VIDEO_FORMAT_YUV411, {y, u, v}},
        {VIDEO_FORMAT_I420, {y, u, v}},           {VIDEO_FORMAT_YV12, {y, u, v}},
        {VIDEO_FORMAT_NV12, {y, u, v}},           {VIDEO_FORMAT_NV21, {y, v, u}}};
    for (const auto &[format, frame] : frames) {
        SCOPED_TRACE(format);
        EXPECT_THAT(convert(frame, {1, 1, format}, {1, 1, VIDEO_FORMAT_RGBA}),
                    ElementsAre(near(245), near(160), near(20), 255));
        EXPECT_THAT(convert(frame, {1, 1, format}, {1, 1, VIDEO_FORMAT_BGR24}),
                    ElementsAre(near(20), near(160), near(245)));
        // Two pixels wide, because YUYV stores pixels in pairs that share one U and one V.
        EXPECT_THAT(convert(frame, {1, 1, format}, {2, 1, VIDEO_FORMAT_YUYV}),
                    ElementsAre(near(y), near(u), near(y), near(v)));
        // A frame that is one byte short gives nothing, rather than a picture with a guessed end.
        EXPECT_THAT(convert(Bytes(frame.begin(), frame.end() - 1), {1, 1, format}, {1, 1, VIDEO_FORMAT_I420}),
                    ElementsAre());
    }
}

TEST(ColorZoom, MakesRgb565ByTablesAtTheSameSizeAndBigEndianOtherwise)
{
    const FrameShape dot{1, 1, VIDEO_FORMAT_I420}, same{1, 1, VIDEO_FORMAT_RGB565};
    EXPECT_THAT(convert({255, 128, 128}, dot, same), ElementsAre(0xff, 0xff));
    EXPECT_THAT(convert({0, 128, 128}, dot, same), ElementsAre(0, 0));
    // The word is 0xf930, low byte first: red 31 of 31, green 9 of 63, blue 16 of 31. Red has been
    // cut off at its maximum and has not wrapped.
    EXPECT_THAT(convert({128, 128, 255}, dot, same), ElementsAre(0x30, 0xf9));
    // Pure red is 0xf800. The target is wider than the source, so the high byte comes first here.
    EXPECT_THAT(convert({81, 90, 240}, dot, {2, 1, VIDEO_FORMAT_RGB565}), ElementsAre(0xf8, 0, 0xf8, 0));
}

TEST(ColorZoom, FlipsAndRefuses)
{
    const FrameShape column{1, 2, VIDEO_FORMAT_RGB24}, planar{1, 2, VIDEO_FORMAT_I420};
    EXPECT_THAT(convert({1, 2, 3, 4, 5, 6}, column, column, true), ElementsAre(4, 5, 6, 1, 2, 3));
    // Two rows of brightness change places, but a height of 2 has a single row of U and V, which
    // stays.
    EXPECT_THAT(convert({1, 2, 3, 4}, planar, planar, true), ElementsAre(2, 1, 3, 4));
    CUcVideoColorZoomWrapper converter;
    EXPECT_EQ(converter.Init({1, 2, VideoFormat(5)}, column), UC_ERROR_FAILURE);
    // NV12 can be read, as the formats above show, but not written.
    EXPECT_EQ(converter.Init(column, {1, 2, VIDEO_FORMAT_NV12}), UC_ERROR_FAILURE);
    EXPECT_EQ(converter.Init({3000, 2000, VIDEO_FORMAT_I420}, {3000, 2000, VIDEO_FORMAT_RGB565}), UC_ERROR_FAILURE);
    EXPECT_FALSE(converter.ConvertToPicture({}));
}

TEST(VideoCodec, AFrameIsOneSliceBehindItsLengthAndThePictureKeepsItsSize)
{
    CUcVideoCodec encoder(Mode::Encoder), decoder(Mode::Decoder);
    ASSERT_EQ(encoder.Init({.cx = 640, .cy = 360, .m_iInColorFormat = VIDEO_FORMAT_I420}), UC_OK);
    const Bytes record = encoder.GetAvgData();
    // An avcC record: version 1, profile 66 (baseline), then 0xff for lengths of four bytes and
    // 0xe1 for one sequence parameter set.
    EXPECT_THAT(std::span(record).first(6), ElementsAre(1, 66, testing::_, testing::_, 0xff, 0xe1));
    const media::Picture picture = specimen::film(640, 360);
    Bytes frame;
    picture.view().packInto(frame);
    const auto first = encoder.EncodeFrame(frame);
    ASSERT_TRUE(first && first->key);
    // Copied, because the encoder is used again before this frame is decoded.
    const Bytes key(first->data.begin(), first->data.end());
    // The length covers all that follows it, so the frame holds a single unit, and 0x65 is a slice
    // of a key frame.
    EXPECT_EQ(media::bigEndian(std::span(key).first(4)), key.size() - 4);
    EXPECT_EQ(key[4], 0x65);

    DecodedPicture decoded;
    decoder.Init({.m_iOuColorFormat = VIDEO_FORMAT_I420});
    EXPECT_EQ(decoder.DecodeFrame(key, true, decoded), UC_ERROR_FAILURE);
    decoder.SetAvgData(record);
    // Coded sizes are multiples of 16, so 360 rows become 368 here, while the decoded picture
    // below has its 360 again.
    EXPECT_EQ(decoder.GetVideoInfo(), (Size{640, 368}));
    // Even with the record, decoding has to begin with a key frame.
    EXPECT_EQ(decoder.DecodeFrame(encoder.EncodeFrame(frame)->data, false, decoded), UC_ERROR_FAILURE);
    ASSERT_EQ(decoder.DecodeFrame(key, true, decoded), UC_OK);
    EXPECT_GT(media::psnr(*media::PictureView::over(decoded.data, decoded.shape.width, decoded.shape.height), picture),
              38);
    EXPECT_FALSE(encoder.EncodeFrame(std::span(frame).first(1000)));
}

TEST(VideoCodec, AnswersItsBitrateAndItsFailures)
{
    CUcVideoCodec decoder(Mode::Decoder);
    for (const auto &[width, bitrate] : {std::pair{176, 70}, {800, 1000}, {2560, 0}}) {
        decoder.Init({.cx = width});
        EXPECT_EQ(decoder.GetDefaultBitrate(), bitrate);
    }
    EXPECT_EQ(decoder.Init({.cy = -240}), UC_ERROR_INVALID_ARGUMENT);
    EXPECT_EQ(decoder.SetAvgData(Bytes{1, 2, 3}), UC_ERROR_FAILURE);
    EXPECT_EQ(CUcVideoCodec(Mode::Encoder).Init({.cx = 0, .m_iInColorFormat = VIDEO_FORMAT_I420}), UC_ERROR_FAILURE);
}

TEST(VideoCodec, PutsStartCodesInThePlaceOfLengths)
{
    Bytes out;
    // The record holds one set of each kind, 0x67 and 0x68, and two units follow. The last
    // promises 2 bytes and has one, so it is left out.
    AvccToAnnexB(Bytes{1, 66, 0, 30, 0xff, 0xe1, 0, 1, 0x67, 1, 0, 1, 0x68, 0, 0, 0, 2, 0x65, 7, 0, 0, 0, 2, 0x41},
                 out);
    EXPECT_THAT(out, ElementsAre(0, 0, 0, 1, 0x67, 0, 0, 0, 1, 0x68, 0, 0, 0, 1, 0x65, 7));
}

TEST(DesktopShare, WideScreensAreMadeSmaller)
{
    // 1920 becomes 1440, which would make 1080 rows 810, cut to 800 as a multiple of 16. A width
    // of 1024 is left alone.
    for (const auto &[screen, real] :
         {std::pair{Size{1920, 1080}, Size{1440, 800}}, {{1280, 720}, {1024, 576}}, {{1024, 768}, {1024, 768}}}) {
        const H264_ENCODER encoder(screen.width, screen.height, true);
        EXPECT_EQ((Size{encoder.RealWidth(), encoder.RealHeight()}), real);
        EXPECT_EQ(encoder.GetAvgData().at(1), 100); // the high profile
    }
}

TEST(DesktopShare, AScreenArrivesTheRightWayUpInItsColoursAndTellsItsTrueSize)
{
    // Without scaling, 203 x 101 goes to 208 x 100. With it, 1280 becomes 1024 and 90 rows become
    // 72, cut to 64.
    for (const auto &[width, height, scaled, shape] :
         {std::tuple{203, 101, false, FrameShape{208, 100, VIDEO_FORMAT_RGB24}},
          {1280, 90, true, {1024, 64, VIDEO_FORMAT_RGB24}}}) {
        // The screen is given from its bottom row up, with blue as the first byte of a pixel. The
        // decoded picture runs from the top down with red first, so both orders are turned on the
        // way.
        Bytes screen(width * height * 3);
        for (int pixel = 0; pixel < width * height; ++pixel)
            screen[3 * pixel + (pixel < width * height / 2 ? 0 : 2)] = 200; // blue below, red above
        H264_ENCODER encoder(width, height, scaled);
        // The decoder is made for the encoder's real size, which differs from the screen's.
        H264_DECODER decoder(encoder.RealWidth(), encoder.RealHeight());
        ASSERT_TRUE(decoder.SetAvgData(encoder.GetAvgData()));
        encoder.encode(screen);
        EXPECT_FALSE(encoder.encode(screen)->key);
        // Acts on the next encode(); without it the second frame was no key frame.
        encoder.ForceKey();
        const auto frame = encoder.encode(screen);
        ASSERT_TRUE(frame->key);
        const auto picture = decoder.decode(frame->data, true);
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->shape, shape);
        EXPECT_EQ(picture->data.size(), shape.Length());
        EXPECT_THAT(picture->data.first(3), ElementsAre(near(200), near(0), near(0)));
        EXPECT_THAT(picture->data.last(3), ElementsAre(near(0), near(0), near(200)));
    }
}
