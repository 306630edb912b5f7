#include "media/JitterBuffer.h"
#include "media/Resampler.h"
#include "media/VoiceProcessor.h"
#include "tests/media/specimen.h"

#include <gmock/gmock.h>

#include <map>
#include <numeric>

using namespace media;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

// At 1000 Hz a sample is a millisecond. A packet sounds as its number for 60 ms, what is concealed as -1, and what the
// next packet mends as -2.
struct NumberDecoder : VoiceDecoder {
    explicit NumberDecoder(int loudness) : loudness(loudness) {}
    int sampleRate() const override { return 1000; }
    int duration(ByteSpan) const override { return 60; }
    void decode(ByteSpan payload, std::span<std::int16_t> out) override
    {
        std::ranges::fill(out, payload[0] * loudness);
    }
    void conceal(std::span<std::int16_t> out) override { std::ranges::fill(out, -1); }
    void recover(ByteSpan, std::span<std::int16_t> out) override { std::ranges::fill(out, -2); }
    const int loudness;
};

struct Line {
    // Packet `number` is spoken at 60 ms times its number.
    void send(int number, int lateBy = 0, std::uint32_t clock = 0xfffffe00)
    {
        arrivals.emplace(number * 60 + lateBy, std::pair(number, clock + number * 60));
    }

    Samples listen()
    {
        JitterBuffer buffer(std::make_unique<NumberDecoder>(loudness));
        Samples heard(arrivals.rbegin()->first / 10 * 10 + 1000);
        for (int now = 0; now < int(heard.size()); now += 10) {
            for (; !arrivals.empty() && arrivals.begin()->first <= now; arrivals.erase(arrivals.begin()))
                buffer.put(arrivals.begin()->second.second, Bytes{std::uint8_t(arrivals.begin()->second.first)});
            if (now < speakerStall.first || now >= speakerStall.second)
                buffer.read(std::span(heard).subspan(now, 10));
        }
        return heard;
    }

    std::multimap<int, std::pair<int, std::uint32_t>> arrivals;
    std::pair<int, int> speakerStall = {};
    int loudness = 1;
};

int delayOf(int number, const Samples &heard, int loudness = 1)
{
    return int(std::ranges::find(heard, number * loudness) - heard.begin()) - number * 60;
}

}

TEST(JitterBuffer, PlaysAnEvenStreamWholeAfterItsMargin)
{
    Line line;
    for (int number = 1; number <= 100; ++number)
        line.send(number);
    const Samples heard = line.listen();
    for (int number = 1; number <= 100; ++number) {
        ASSERT_EQ(std::ranges::count(heard, number), 60) << number;
        ASSERT_EQ(delayOf(number, heard), 40) << number;
    }
    EXPECT_EQ(heard.back(), 0);
}

TEST(JitterBuffer, ConcealsLossAndPlaysRepeatsOnce)
{
    Line line;
    for (int number = 1; number <= 20; ++number)
        if (number != 7)
            line.send(number);
    line.send(10, 10);
    line.send(20, 500);
    const Samples heard = line.listen();
    EXPECT_EQ(heard[7 * 60 + 70], -1);
    for (int number = 8; number <= 20; ++number)
        EXPECT_EQ(std::ranges::count(heard, number), 60) << number;
}

TEST(JitterBuffer, LearnsToWaitForPacketsOutOfOrder)
{
    Line line;
    for (int number = 1; number <= 200; ++number)
        line.send(number, number % 4 == 0 ? 100 : 0);
    const Samples heard = line.listen();
    for (int number = 30; number <= 200; ++number) {
        ASSERT_EQ(std::ranges::count(heard, number), 60) << number;
        ASSERT_LE(delayOf(number, heard), 180) << number;
    }
}

TEST(JitterBuffer, CatchesUpAfterAStallAndFollowsANewClock)
{
    Line line;
    for (int number = 1; number <= 100; ++number)
        line.send(number, number >= 10 && number < 20 ? (20 - number) * 60 : 0, number < 80 ? 0 : 5'000'000);
    const Samples heard = line.listen();
    for (const int number : {75, 90, 100})
        EXPECT_THAT(delayOf(number, heard), testing::AllOf(testing::Ge(0), testing::Le(60))) << number;
}

TEST(JitterBuffer, CatchesUpSoonAfterTheSpeakerHasStalled)
{
    Line line;
    line.speakerStall = {3000, 3300};
    for (int number = 1; number <= 120; ++number)
        line.send(number);
    const Samples heard = line.listen();
    EXPECT_EQ(delayOf(56, heard), 340);
    EXPECT_EQ(delayOf(100, heard), 40);
}

TEST(JitterBuffer, IsOnTimeSoonAfterABreakOfTheLine)
{
    Line line;
    line.loudness = 100; // without a pause in which the delay could change unheard
    for (int number = 1; number <= 250; ++number)
        line.send(number, number >= 20 && number < 187 ? (187 - number) * 60 : 0);
    EXPECT_LE(delayOf(215, line.listen(), 100), 100);
}

TEST(JitterBuffer, LosesNoWordThatTheLineKeptBackAndIsOnTimeSoon)
{
    for (const int stall : {2, 4, 15, 25}) {
        Line line;
        line.loudness = 100; // without a pause
        for (int number = 1; number <= 250; ++number)
            line.send(number, number >= 20 && number < 20 + stall ? (20 + stall - number) * 60 : 0);
        const Samples heard = line.listen();
        for (int number = 1; number <= 250; ++number)
            EXPECT_GT(std::ranges::count(heard, number * 100), 0) << number;
        EXPECT_LE(delayOf(250, heard, 100), 150) << stall;
        EXPECT_EQ(std::ranges::count(std::span(heard).subspan(1000, 10'000), 0) > 0, stall > 2)
            << "a silence tears words";
    }
}

TEST(JitterBuffer, CutsNoWordOutBehindAPauseOfALateVoice)
{
    Line line;
    line.loudness = 128;
    for (int number = 100; number <= 340; ++number) // 256 to 259 are the pause
        line.send(number, number >= 180 && number < 186 ? (186 - number) * 60 : 0);
    const Samples heard = line.listen();
    for (int number = 260; number <= 340; ++number)
        EXPECT_GT(std::ranges::count(heard, (number - 256) * line.loudness), 0) << number;
}

TEST(JitterBuffer, MendsWhatWasLostAlsoInALateVoice)
{
    Line line;
    for (int number = 1; number <= 60; ++number)
        if (number != 22)
            line.send(number, number >= 20 && number < 45 ? (45 - number) * 60 : 0);
    EXPECT_EQ(std::ranges::count(line.listen(), -2), 20);
}

TEST(Sound, MixesWithoutWrappingAround)
{
    Samples mix{100, 30000, -30000, 7};
    mixInto(mix, Samples{-3, 30000, -30000}, 0.5f);
    EXPECT_THAT(mix, ElementsAre(98, 32767, -32768, 7));
    EXPECT_THAT(withChannels(Samples{1, 2, 32767, 32767}, 2, 1), ElementsAre(2, 32767));
}

TEST(Sound, HasALevel)
{
    for (const auto &[sample, level] : {std::pair{999, 0}, {1000, 1}, {5999, 4}, {6000, 5}, {21999, 8}, {-32768, 9}})
        EXPECT_EQ(speechLevel(peak(Samples{0, std::int16_t(sample)})), level) << sample;
}

TEST(Sound, IsResampledWithoutSeams)
{
    const Samples said = specimen::speech(500, 140, 48000), expected = specimen::speech(400);
    Resampler resampler(48000, 16000);
    Samples heard;
    for (std::size_t at = 0; at < said.size(); at += 1000)
        resampler.convert(std::span(said).subspan(at, 1000), heard);
    EXPECT_EQ(heard.size(), 8000u);
    EXPECT_GT(specimen::find(expected, heard).likeness, 0.99);
}

TEST(VoiceProcessor, RemovesTheEchoAndKeepsTheVoice)
{
    const auto processor = VoiceProcessor::create(16000);
    ASSERT_TRUE(processor);
    processor->configure({.cancelEcho = true});
    constexpr int second = 16000, echoDelay = second * 80 / 1000;
    Samples far = specimen::speech(5000), microphone(7 * second);
    far.resize(microphone.size());
    mixInto(std::span(microphone).subspan(echoDelay), far, 0.5f);
    mixInto(std::span(microphone).last(second), specimen::speech(1000, 210));

    Samples cleaned = microphone;
    for (std::size_t at = 0; at < far.size(); at += 320) {
        processor->played(std::span(far).subspan(at, 320));
        processor->clean(std::span(cleaned).subspan(at, 320), 80ms);
    }
    const auto lost = [&](int from) {
        return specimen::decibels(std::span(microphone).subspan(from * second, second))
            - specimen::decibels(std::span(cleaned).subspan(from * second, second));
    };
    EXPECT_GT(lost(4), 25);
    EXPECT_LT(lost(6), 3);
}
