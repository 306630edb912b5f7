/*
 * Sends generated pictures through the encoder and straight on to the decoder, and checks the
 * helpers that cut streams and records into units. The decoder takes units behind start codes, so
 * stream() joins them that way.
 */
#include "media/H264Decoder.h"
#include "media/H264Encoder.h"
#include "media/conversions.h"
#include "tests/media/specimen.h"

#include <gmock/gmock.h>

using namespace media;
using testing::ElementsAre;

namespace {

Bytes stream(const H264Encoder::Frame &frame)
{
    Bytes bytes;
    for (const ByteSpan unit : frame.units)
        h264::appendWithStartCode(bytes, unit);
    return bytes;
}

}

TEST(H264, EveryPictureComesOutAtOnceAlsoAfterAChangeOfSize)
{
    const auto decoder = H264Decoder::create();
    // One decoder serves both sizes, while each size has an encoder of its own. The second size is
    // odd: only the even part, 174 by 142, is compared.
    for (const auto [width, height] : {h264::Size{320, 180}, {175, 143}}) {
        const auto encoder = H264Encoder::create({.width = width, .height = height, .options = {{"qp", "26"}}});
        ASSERT_TRUE(encoder && decoder);
        for (int number = 0; number < 5; ++number) {
            const Picture picture = specimen::film(width, height, number);
            const auto frame = encoder->encode(picture, number == 3);
            ASSERT_TRUE(frame);
            // A key frame comes first and wherever it is asked for, here at number 3.
            EXPECT_EQ(frame->key, number == 0 || number == 3);
            const auto result = decoder->decode(stream(*frame));
            ASSERT_TRUE(result);
            EXPECT_FALSE(result->damaged);
            EXPECT_GT(psnr(result->picture, picture.view().cropped(0, 0, width & ~1, height & ~1)), 36);
        }
        const Bytes whole = stream(*encoder->encode(specimen::film(width, height, 5), true));
        // Half a frame still yields a result, but one marked as damaged. The next size has to
        // decode cleanly after it.
        EXPECT_TRUE(decoder->decode(std::span(whole).first(whole.size() / 2))->damaged);
        EXPECT_FALSE(encoder->encode(Picture(64, 64)));
    }
}

TEST(H264, RefusesWhatItCannotDo)
{
    EXPECT_FALSE(H264Encoder::create({}));
    EXPECT_FALSE(H264Encoder::create({.width = 64, .height = 64, .options = {{"no such option", "1"}}}));
    // A slice that depends on earlier pictures, given to a decoder that has seen no parameter
    // sets.
    EXPECT_FALSE(H264Decoder::create()->decode(Bytes{0, 0, 0, 1, 0x41, 0x9a, 0x20}));
}

TEST(H264, ReadsTheCodedSizeInEveryProfile)
{
    for (const char *profile : {"baseline", "high"}) {
        const auto encoder = H264Encoder::create({.width = 640, .height = 360, .profile = profile});
        const Bytes &sps = encoder->parameterSets().sps;
        // Coded in blocks of 16: 360 is 22.5 of them, so 23 are used, which makes 368.
        EXPECT_EQ(h264::codedSize(sps), (h264::Size{640, 368})) << profile;
        EXPECT_FALSE(h264::codedSize(std::span(sps).first(6))) << profile;
    }
}

TEST(H264, SplitsUnits)
{
    // The 9 before the first start code is dropped, the zero after 7, 7 belongs to the next one,
    // and start codes with nothing behind them give no empty unit.
    EXPECT_THAT(h264::splitAtStartCodes(Bytes{9, 0, 0, 1, 7, 7, 0, 0, 0, 1, 0, 0, 1, 8, 0, 0, 1}),
                ElementsAre(testing::SizeIs(2), testing::SizeIs(1)));
    EXPECT_EQ(h264::splitAtLengths(Bytes{0, 0, 0, 1, 7, 0, 0, 0, 2, 8, 8})->size(), 2u);
    EXPECT_FALSE(h264::splitAtLengths(Bytes{0, 0, 0, 2, 7}));
    // With its four bytes of prefix this length would wrap to 0 in 32 bits.
    EXPECT_FALSE(h264::splitAtLengths(Bytes{0xff, 0xff, 0xff, 0xfc, 7}));
}

TEST(H264, ARecordIsReadOnlyWhenItIsWhole)
{
    const Bytes record{1, 66, 0xc0, 30, 0xff, 0xe1, 0, 4, 0x67, 66, 0xc0, 30, 1, 0, 2, 0x68, 0xce};
    // Writing the record again must give the same bytes, and every shorter piece, even the empty
    // one, is refused.
    EXPECT_EQ(h264::ParameterSets::fromRecord(record)->record(), record);
    for (std::size_t length = 0; length < record.size(); ++length)
        EXPECT_FALSE(h264::ParameterSets::fromRecord(std::span(record).first(length))) << length;
}
