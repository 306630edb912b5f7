/*
 * Checks the H.264 codec against ffmpeg, so that an error shared by our encoder and decoder does
 * not go unseen. One test encodes a short film and lets ffmpeg decode it, the other takes the
 * opposite way. Both compare pictures with the film by PSNR. The ffmpeg program has to be on the
 * path, with libx264 for the second test.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/media/codec/UcVideoCodec.h"
#include "media/conversions.h"
#include "tests/media/specimen.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include <unistd.h>

using namespace media::h264;
using media::Bytes;

namespace {

// 100 rows are no multiple of 16, so the coded picture is higher and has to be cropped on
// decoding.
constexpr int width = 176, height = 100, frames = 6;

Bytes throughFfmpeg(const Bytes &input, const std::string &inputForm, const std::string &outputForm)
{
    const std::string path = std::filesystem::temp_directory_path() / ("tovani-film-" + std::to_string(getpid()));
    std::ofstream(path, std::ios::binary) << media::asText(input);
    FILE *ffmpeg =
        popen(("ffmpeg -nostdin -v error " + inputForm + " -i '" + path + "' " + outputForm + " -").c_str(), "r");
    // Read to the end before pclose(), as ffmpeg would otherwise block on a full pipe or lose its
    // output.
    Bytes output;
    for (int byte; (byte = std::fgetc(ffmpeg)) != EOF;)
        output.push_back(std::uint8_t(byte));
    EXPECT_EQ(pclose(ffmpeg), 0);
    std::filesystem::remove(path);
    return output;
}

Bytes filmFrame(int number)
{
    Bytes frame;
    media::PictureView(specimen::film(width, height, number)).packInto(frame);
    return frame;
}

// Counts a frame of the wrong size as 0, which fails the test without reading beyond its bytes.
double likeness(media::ByteSpan frame, int number)
{
    const auto picture = media::PictureView::over(frame, width, height);
    return picture ? media::psnr(*picture, specimen::film(width, height, number)) : 0;
}

}

TEST(OutsidePeer, FfmpegShowsWhatWeEncode)
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    CUcVideoCodec codec(CUcVideoCodec::Mode::Encoder);
    ASSERT_EQ(codec.Init({.cx = width, .cy = height, .m_iInColorFormat = VIDEO_FORMAT_I420}), 0);
    // The parameter sets go first, since the encoded frames do not contain them and ffmpeg could
    // not start without them.
    Bytes stream = ParameterSets::fromRecord(codec.GetAvgData())->withStartCodes();
    for (int number = 0; number < frames; ++number)
        AvccToAnnexB(codec.EncodeFrame(filmFrame(number)).value().data, stream);

    const Bytes shown = throughFfmpeg(stream, "-f h264", "-f rawvideo");
    const std::size_t length = filmFrame(0).size();
    ASSERT_EQ(shown.size(), frames * length);
    for (int number = 0; number < frames; ++number)
        EXPECT_GT(likeness(media::ByteSpan(shown).subspan(number * length, length), number), 33) << number;
}

TEST(OutsidePeer, WeShowWhatFfmpegEncodes)
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    Bytes film;
    for (int number = 0; number < frames; ++number)
        media::append(film, filmFrame(number));
    // Without B-frames (-bf 0) pictures are coded in the order in which they are shown, so number
    // can simply count up below.
    const Bytes stream = throughFfmpeg(film, "-f rawvideo -s 176x100", "-c:v libx264 -bf 0 -threads 1 -qp 25 -f h264");
    const auto units = splitAtStartCodes(stream);

    CUcVideoCodec codec(CUcVideoCodec::Mode::Decoder);
    codec.Init({.cx = width, .cy = height, .m_iOuColorFormat = VIDEO_FORMAT_I420});
    ASSERT_EQ(codec.SetAvgData(ParameterSets::fromUnits(units).value().record()), 0);
    int number = 0;
    // Takes each slice for a whole picture. Other units are skipped, as the parameter sets have
    // already gone in through the record.
    for (const media::ByteSpan unit : units) {
        if (!isSlice(unit))
            continue;
        Bytes frame;
        appendWithLength(frame, unit);
        DecodedPicture picture;
        ASSERT_EQ(codec.DecodeFrame(frame, typeOf(unit) == KeySlice, picture), 0);
        EXPECT_GT(likeness(picture.data, number), 33) << number;
        ++number;
    }
    EXPECT_EQ(number, frames);
}
