/*
 * Feeds a video channel with RTP packets, as the network would, and checks which frames reach its
 * renderer. The sequence header has to come first, then a key frame, then frames without a gap.
 * Packets are queued by VideoData() and taken out by OnDecode(), which also paces them, so the
 * tests move the clock between calls. The last test judges the pacer alone.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/media/video/SequenceHeader.h"
#include "classroom/media/video/UcVideoChannel.h"
#include "media/conversions.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/classroom/support/VideoRoom.h"
#include "tests/media/specimen.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using media::Bytes;
using testing::ElementsAre;
using enum CFramePacer::Verdict;

namespace {

// A film of 20 frames, 100 ms apart, with a key frame every five. Its sequence numbers wrap after the second.
class VideoChannel : public testing::Test
{
protected:
    static constexpr int width = 96, height = 64;

    // Encodes the film anew for each test. The record taken here is what header() sends later.
    VideoChannel()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
        CFFcodec encoder;
        encoder.Init({.cx = width, .cy = height});
        record = encoder.GetAvgData();
        for (int number = 0; number < 20; ++number) {
            if (number % 5 == 0)
                encoder.ForceKey();
            const auto frame = encoder.EncodeFrame(specimen::film(width, height, number));
            frames.emplace_back(frame->data.begin(), frame->data.end());
        }
    }

    void header(media::ByteSpan sets)
    {
        channel.VideoData(VIDEO_DATA_SEQUENCE_HEADER, SequenceHeader{width, height, 10, 3, sets}.Write());
    }

    // Frame 0 has sequence number 65534, so frame 2 wraps to 0. Timestamps grow by 100 a frame,
    // and the packet type follows the number alone, whatever the payload is.
    void queue(int number, media::ByteSpan payload)
    {
        const media::RtpHeader rtp{.sequence = std::uint16_t(65534 + number), .timestamp = 1000u + 100 * number};
        channel.VideoData(number % 5 ? VIDEO_DATA_FRAME : VIDEO_DATA_KEY_FRAME,
                          CDataPackage(media::asText(rtp.packetWith(payload))));
    }

    // Moves the clock before each call, so that a frame that was held becomes due and the queue
    // runs empty.
    void work()
    {
        do
            clock.advance(100ms);
        while (channel.OnDecode());
    }

    void play(std::initializer_list<int> numbers)
    {
        for (const int number : numbers) {
            queue(number, frames[number]);
            work();
        }
    }

    // Which frames of the film were shown; -1 for a spoilt one.
    std::vector<int> seen() const
    {
        std::vector<int> numbers;
        for (const auto &[format, data] : shown) {
            // Tries the film's frames for the best likeness, starting from the last. Even the best
            // has to pass 33 dB, or the picture counts as spoilt.
            int number = 19;
            for (int other = 0; other < 20; ++other)
                if (likeness(data, other) > likeness(data, number))
                    number = other;
            numbers.push_back(likeness(data, number) > 33 ? number : -1);
        }
        return numbers;
    }

    static double likeness(const Bytes &data, int number)
    {
        return media::psnr(*media::PictureView::over(data, width, height), specimen::film(width, height, number));
    }

    FakeClock clock;
    Bytes record;
    std::vector<Bytes> frames;
    std::vector<std::pair<VideoFormat, Bytes>> shown;
    FunctionRenderer screen{[this](const RenderParam &description, media::ByteSpan frame) {
        shown.emplace_back(description.format, Bytes(frame.begin(), frame.end()));
    }};
    // Declared last and so destroyed first, while the renderer and the list that it fills still
    // exist.
    CUcVideoChannel channel{7, screen};
};

} // namespace

TEST_F(VideoChannel, ShowsNothingSpoiltAndComesBackWithTheNextKeyFrame)
{
    play({0});
    header(record);
    // 4 has no key frame before it. The second 6 is a repeat, 8 and 9 follow the lost 7, and 12
    // comes before 11, which still fits behind 10. 13 then lacks its 12, and 16 has to wait for
    // the key frame 15.
    play({4, 5, 6, 6, 8, 9, 10, 12, 11, 13, 16, 15, 16});
    EXPECT_THAT(seen(), ElementsAre(5, 6, 10, 11, 15, 16));
}

TEST_F(VideoChannel, FollowsSequenceNumbersAroundTheirEnd)
{
    header(record);
    play({0, 1, 2, 3});
    EXPECT_THAT(seen(), ElementsAre(0, 1, 2, 3));
}

TEST_F(VideoChannel, AKeyFrameClearsABacklogButNotItsHeader)
{
    // The header waits in the same backlog as the frames. Were it cleared with them, frame 10
    // could not be decoded.
    header(record);
    for (int number = 0; number <= 10; ++number)
        queue(number, frames[number]);
    work();
    EXPECT_THAT(seen(), ElementsAre(10));
}

TEST_F(VideoChannel, AFloodWithoutKeyFramesIsNotKept)
{
    header(record);
    // The same frame over and over, none of them a key frame, so nothing but a limit can empty the
    // queue.
    for (int i = 0; i < 5000; ++i)
        queue(1, frames[1]);
    int waiting = 0;
    while (channel.OnDecode())
        ++waiting;
    EXPECT_LE(waiting, 1000);
    play({5, 6});
    EXPECT_THAT(seen(), testing::ElementsAre(5, 6));
}

TEST_F(VideoChannel, AFrameThatIsHeldKeepsItsPlace)
{
    header(record);
    play({0, 5});
    queue(6, frames[6]);
    queue(7, frames[7]);
    // Frame 6 is stamped 100 ms after frame 5, and 79 ms is still too early. OnDecode() answers
    // true because frames wait, and the one held has to come out before 7.
    clock.advance(79ms);
    EXPECT_TRUE(channel.OnDecode());
    EXPECT_EQ(shown.size(), 2u);
    work();
    EXPECT_THAT(seen(), ElementsAre(0, 5, 6, 7));
}

TEST_F(VideoChannel, SurvivesBrokenPackets)
{
    channel.VideoData(VIDEO_DATA_KEY_FRAME, CDataPackage("short"));
    channel.VideoData(VIDEO_DATA_SEQUENCE_HEADER, CDataPackage("short"));
    // The length at offset 6 claims 0xffff bytes of parameter sets, and one follows.
    channel.VideoData(VIDEO_DATA_SEQUENCE_HEADER, CDataPackage(std::string("\0\0\0\0\0\0\xff\xff\1", 9)));
    play({0});
    header(record);
    // Adding the 4 bytes of the length itself to 0xfffffffc gives 0 in 32 bits, so a careless
    // check would let it pass.
    queue(5, Bytes{0xff, 0xff, 0xff, 0xfc, 0x65});
    play({10});
    EXPECT_THAT(seen(), ElementsAre(10));
}

TEST_F(VideoChannel, PassesH264OnFromAKeyFrameWithSetsOfAnyLength)
{
    // 200 and 100 bytes make the record too long for a length of one byte.
    media::h264::ParameterSets sets{Bytes(200, 0x67), Bytes(100, 0x68)};
    header(sets.record());
    play({0});
    channel.SetHardDecoder(true);
    // Not a key frame, so the outside decoder gets nothing yet.
    play({1});
    // The key frame holds a unit of type 6 before its slice. What is passed on has the sets in
    // front and the slice alone behind them.
    queue(5, Bytes{0, 0, 0, 1, 6, 0, 0, 0, 2, 0x65, 7});
    queue(6, Bytes{0, 0, 0, 2, 0x41, 8});
    // Neither a length beyond the payload nor, in frame 8, a payload too short for a length is
    // passed on.
    queue(7, Bytes{0xff, 0xff, 0xff, 0xfd, 0x41, 8});
    queue(8, Bytes{0, 0});
    work();
    Bytes key = sets.withStartCodes();
    media::append(key, Bytes{0, 0, 0, 1, 0x65, 7});
    EXPECT_THAT(shown,
                ElementsAre(std::pair(VIDEO_FORMAT_H264_KEY, key),
                            std::pair(VIDEO_FORMAT_H264_FRAME, Bytes{0, 0, 0, 1, 0x41, 8})));
}

TEST_F(VideoChannel, AKeyFrameWithoutItsHeaderStartsNoOutsideDecoder)
{
    channel.SetHardDecoder(true);
    play({0, 1});
    EXPECT_TRUE(shown.empty());
    header(record);
    // Frame 2 is no key frame, so the two shown are 5 and 6.
    play({2, 5, 6});
    EXPECT_EQ(shown.size(), 2u);
}

TEST(FramePacer, JudgesAFrameAfterAKeyFrame)
{
    // gap is the frame's timestamp less the key frame's, passed the time since that was judged,
    // lag how far the newest packet received is ahead, and waiting the length of the queue. Of a
    // gap of 40 ms, 30 are too few and 32 enough. Four waiting frames let one go at 28, and a lag
    // over 500 or a gap of 301 at once.
    struct Case {
        int keyFrames;
        std::uint32_t gap, passed, lag, waiting;
        CFramePacer::Verdict verdict;
    };
    for (const Case &is : {Case{2, 40, 30, 0, 0, Hold},
                           {2, 40, 32, 0, 0, Show},
                           {2, 40, 28, 0, 4, Show},
                           {2, 301, 0, 0, 0, Show},
                           {2, 40, 0, 501, 0, Show},
                           {2, 40, 0, 500, 0, Hold},
                           {1, 40, 9, 0, 0, DecodeOnly},
                           {1, 51, 10, 0, 0, DecodeOnly},
                           {1, 50, 10, 0, 0, Show}}) {
        CFramePacer pacer;
        // 16 below the wrap of 32 bits, so that start + 40 is 24 and differences have to be taken
        // without sign or order.
        const std::uint32_t start = 0xfffffff0;
        for (int key = 0; key < is.keyFrames; ++key)
            EXPECT_EQ(pacer.Judge(true, start, start, 0), Show);
        pacer.OnReceived(start + is.gap + is.lag);
        EXPECT_EQ(pacer.Judge(false, start + is.gap, start + is.passed, is.waiting), is.verdict)
            << is.gap << " " << is.passed;
    }
}
