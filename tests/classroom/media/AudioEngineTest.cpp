/*
 * Drives a whole audio engine with a clock that the tests move and a sound device that they speak
 * into and listen to. Speech said to the device comes out as packets in the room. Many tests then
 * play such packets back through the same engine, as if another speaker had sent them, and compare
 * what was heard with what was said by level and by likeness. Playback, clock and timers have to
 * advance together, which pass() does. Sound is counted in samples, 16 to a millisecond.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/base/RelativeTimeStamp.h"
#include "classroom/media/engines.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/classroom/support/FakeSound.h"
#include "tests/media/specimen.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace std::chrono_literals;
using media::Samples;
using specimen::decibels;
using testing::ElementsAre;
using enum AudioDeviceStatus;

namespace {

// 960 samples are 60 ms at 16 samples per millisecond.
constexpr std::size_t packetSamples = 960;

class AudioEngine : public EngineTest
{
protected:
    AudioEngine()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
        // The four bytes return in order as 1, 2, 3, 4 at offset 8 of a sent packet, the place of
        // the SSRC in an RTP header.
        engine->SetSrcId(0x01020304);
        EXPECT_EQ(engine->Init(room), UC_OK);
    }

    // Runs the microphone just for this speech, so that calls one after another give separate
    // streams. They come from the same engine and carry its own source id, so relayed() has to
    // alter them before they can be heard.
    std::vector<std::string> packetsOf(const Samples &speech)
    {
        engine->StartMic();
        sound.say(speech);
        engine->StopMic();
        return room.take();
    }

    // Goes in steps of 10 ms, so that playback, clock and timers never drift apart by more than
    // one step. A duration that is no multiple of ten is rounded up: 15 gives two steps.
    void pass(int milliseconds)
    {
        for (; milliseconds > 0; milliseconds -= 10) {
            sound.play(10);
            clock.advance(10ms);
            pump();
        }
    }

    // How well a stretch of speech, from 300 ms on, is found in the first second of what was played.
    specimen::Match heard(const Samples &speech) const
    {
        // Both spans start at sample 4800, so the delay found is that of the playback alone. The
        // 2400 samples are sought in 5600, which allows delays up to 3200 samples, or 200 ms.
        auto match = specimen::find(std::span(speech).subspan(4800, 2400), std::span(sound.heard).subspan(4800, 5600));
        // From samples to milliseconds.
        match.delay /= 16;
        return match;
    }

    FakeClock clock;
    FakeSound sound;
    AudioRoom room;
    // Declared last, so that it is created after the clock, the sound device and the room, and let
    // go before they are destroyed.
    std::shared_ptr<IAudioEngine> engine = CreateAudioEngine();
};

} // namespace

// The three stretches make 500 + 500 + 920 = 1920 samples, which is exactly two packets. The first
// 500 fill none, so nothing may have been sent by then.
TEST_F(AudioEngine, SendsOnePacketForEvery60Milliseconds)
{
    // All four bytes differ, so the check below also fixes their order: the packet ends its header
    // with them, lowest byte first.
    CRelativeTimeStamp::SetRootTimestamp(0x0a0b0c0d);
    engine->StartMic();
    sound.say(Samples(500, 3000));
    EXPECT_TRUE(room.take().empty());
    sound.say(Samples(500, 3000));
    sound.say(Samples(920, 999), true);
    const auto packets = room.take();
    ASSERT_EQ(packets.size(), 2u);
    // Three frames of 412 bits.
    EXPECT_EQ(packets[0].size(), 20u + 155);
    // Sequence number and timestamp start at 0, and the 155 at offset 13 equals the size of the
    // payload behind the 20 bytes of header.
    EXPECT_THAT(media::asBytes(packets[0]).first(20),
                ElementsAre(0xd0, 97, 0, 0, 0, 0, 0, 0, 1, 2, 3, 4, 0, 155, 0, 3, 0x0d, 0x0c, 0x0b, 0x0a));
    // The sequence number is now 1 and the timestamp 0x3c0, which is 960: it counts samples, not
    // milliseconds.
    EXPECT_THAT(media::asBytes(packets[1]).first(16),
                ElementsAre(0xd0, 97, 0, 1, 0, 0, 3, 0xc0, 1, 2, 3, 4, 0, 155, 0, 2));
}

TEST_F(AudioEngine, SpeechComesOutAsItWentIn)
{
    const Samples speech = specimen::speech(1800);
    const auto packets = packetsOf(speech);
    engine->StartSpeaker();
    for (const std::string &packet : packets) {
        // The last argument is the key under which room.levels reports this speaker.
        EXPECT_EQ(engine->PlayData(relayed(packet, 3, 7)), 0);
        pass(60);
    }
    const auto [delay, likeness] = heard(speech);
    EXPECT_GT(likeness, 0.8);
    EXPECT_LE(delay, 60); // the jitter buffer's 40 ms, and the codec's look-ahead
    // Compares stretches of 20 ms, the played one moved by the delay found above. A delayed window
    // ends at most 960 + 320 = 1280 samples after its start in the speech, so stopping 1600 before
    // the end leaves room for it. Stretches below 60 dB are not compared.
    for (std::size_t at = 320; at + 1600 < speech.size(); at += 320) {
        const double said = decibels(std::span(speech).subspan(at, 320));
        const double played = decibels(std::span(sound.heard).subspan(at + delay * 16, 320));
        ASSERT_TRUE(said < 60 || std::abs(played - said) < 4) << at << ": " << played << " dB for " << said;
    }
    EXPECT_GT(std::ranges::max(room.levels[7]), 30);
}

// Spoils the stream between packets 5 and 30, then listens at 2000 ms. Packet 30 covers 1800 to
// 1860 ms, so the decoder has 140 ms to recover.
TEST_F(AudioEngine, SoundComesBackAfterLossRepeatsAndDisorder)
{
    const Samples speech = specimen::speech(3000);
    auto packets = packetsOf(speech);
    std::swap(packets[5], packets[6]);
    // Packet 9 is lost and packet 8 comes twice.
    packets[9] = packets[8];
    // Packets 15 to 24, 600 ms of speech, give way to repeats of packet 14.
    std::fill_n(packets.begin() + 15, 10, packets[14]);
    // Offset 20 is the first byte behind the header, so the packet is still accepted as one while
    // its payload is ruined.
    packets[30].replace(20, 100, 100, '\xff');
    engine->StartSpeaker();
    for (const std::string &packet : packets) {
        engine->PlayData(relayed(packet, 3, 7));
        pass(60);
    }
    const auto said = std::span(speech).subspan(32000, 1600);
    // This delay stays in samples, unlike that of heard(), hence the 60 * 16 below.
    const auto [delay, likeness] = specimen::find(said, std::span(sound.heard).subspan(32000, 4800));
    EXPECT_GT(likeness, 0.75);
    EXPECT_LE(delay, 60 * 16);
    EXPECT_NEAR(decibels(std::span(sound.heard).subspan(32000 + delay, 1600)), decibels(said), 2);
}

TEST_F(AudioEngine, MixesFourSpeakersKeepsAFifthSilentAndRefusesASixth)
{
    const Samples low = specimen::speech(900, 110), high = specimen::speech(900, 230);
    // As long as the low voice, so that the streams have a packet for each index that the loop
    // below uses.
    const auto lows = packetsOf(low), highs = packetsOf(high), silence = packetsOf(Samples(low.size()));
    const auto fifths = packetsOf(specimen::speech(900, 170));
    engine->StartSpeaker();
    for (std::size_t i = 0; i < lows.size(); ++i) {
        // Keys 0 to 4 are offered in this order in each round, so the fifth voice always finds
        // four others ahead of it. It is accepted with 0 but gets no level, while a sixth key is
        // refused with -1.
        for (int key = 0; const auto *stream : {&lows, &silence, &silence, &highs, &fifths}) {
            EXPECT_EQ(engine->PlayData(relayed((*stream)[i], 15 - key, key)), 0);
            ++key;
        }
        EXPECT_EQ(engine->PlayData(relayed(lows[i], 0, 9)), -1);
        pass(60);
    }
    // The mix expected holds the two voices with keys 0 and 3 alone. The fifth voice, were it
    // heard, would make the played sound less like it.
    Samples both = low;
    media::mixInto(both, high);
    EXPECT_GT(heard(both).likeness, 0.8);
    EXPECT_EQ(room.levels.size(), 4u);
    EXPECT_EQ(room.levels[1].back(), 0);
}

// A single packet of 60 ms is followed by 2000 ms without any. The speaker's level is reported
// four times in all and not once per timer run, and the playout level ends at 0.
TEST_F(AudioEngine, ReportsASpeakerWhoStoppedFourMoreTimes)
{
    engine->StartSpeaker();
    engine->PlayData(relayed(packetsOf(specimen::speech(60))[0], 1, 7));
    pass(2000);
    EXPECT_EQ(room.levels[7].size(), 4u);
    EXPECT_EQ(room.playoutLevel, 0);
}

TEST_F(AudioEngine, PlaysNeitherItsOwnPacketsNorShortOnesNorAnyWhileMuted)
{
    const std::string packet = packetsOf(specimen::speech(60))[0];
    engine->StartSpeaker();
    // The answer 0 does not mean that a packet will be heard: the engine's own packet, which was
    // not relayed, gets it too.
    EXPECT_EQ(engine->PlayData(CDataPackage(packet)), 0);
    // 19 bytes are one too few for the header and give -1, while 32 hold the header and 12 bytes
    // of payload and give 0.
    EXPECT_EQ(engine->PlayData(relayed(packet.substr(0, 19), 1, 7)), -1);
    EXPECT_EQ(engine->PlayData(relayed(packet.substr(0, 32), 1, 7)), 0);
    engine->MuteSpeaker(true);
    EXPECT_EQ(engine->PlayData(relayed(packet, 1, 7)), 0);
    EXPECT_EQ(media::peak(sound.play(300)), 0);
}

TEST_F(AudioEngine, AMutedMicrophoneSendsNothingAndShowsItsLevel)
{
    engine->StartMic();
    engine->MuteMic(true);
    // -32768 has no positive counterpart in 16 bits, so the level has to be computed in a wider
    // type. 20 * log10(32768) is 90.3, which agrees with the 90 expected.
    sound.say(Samples(packetSamples, -32768));
    pass(200);
    EXPECT_TRUE(room.take().empty());
    EXPECT_EQ(room.micLevel, 90);
}

TEST_F(AudioEngine, TheSpeakerFollowsItsVolume)
{
    const Samples speech = specimen::speech(600);
    const auto packets = packetsOf(speech);
    engine->StartSpeaker();
    engine->SetSpeakerVolume(50);
    for (const std::string &packet : packets)
        engine->PlayData(relayed(packet, 1, 7));
    // Half the amplitude is 20 * log10(0.5), about -6 dB. The ten packets were queued at once, and
    // 660 ms play their 600 ms with 60 to spare for the delay.
    EXPECT_NEAR(decibels(sound.play(660)), decibels(speech) - 6, 2);
    std::uint16_t volume = 0;
    engine->GetSpeakerVolume(volume);
    EXPECT_EQ(volume, 50);
}

TEST_F(AudioEngine, TheRoomDoesNotHearItsOwnEcho)
{
    const auto far = packetsOf(specimen::speech(4800));
    engine->StartSpeaker();
    engine->StartMic();
    // Gives the first echo enough to look back on: with the 60 ms in the loop there are 1920
    // samples, and the echo reaches back 1760.
    sound.play(60);
    for (const std::string &packet : far) {
        engine->PlayData(relayed(packet, 1, 7));
        sound.play(60);
        Samples echo(packetSamples);
        // The span starts 800 samples before the latest packet's worth, so the microphone gets the
        // played sound 50 ms late and at half its strength.
        media::mixInto(echo, std::span(sound.heard).last(packetSamples + 800), 0.5f);
        sound.say(echo);
    }
    // The level of the echo as it entered the microphone, 6 dB below the last second played.
    // Earlier sound is left out, which gives the canceller time to adapt.
    const double echo = decibels(std::span(sound.heard).last(16000)) - 6;
    engine->StopMic();
    // Plays out what is left of the far voice, which would otherwise count as returned sound
    // below.
    sound.play(1000);
    const auto returned = room.take();
    // 17 packets are 1020 ms, just enough to cover the 16000 samples measured at the end.
    for (const std::string &packet : std::span(returned).last(17)) {
        engine->PlayData(relayed(packet, 2, 8));
        sound.play(60);
    }
    EXPECT_LT(decibels(std::span(sound.heard).last(16000)), echo - 20);
}

TEST_F(AudioEngine, TellsWhatItsDevicesDo)
{
    engine->Init(room);
    engine->StartMic();
    engine->StartSpeaker();
    EXPECT_EQ(room.savedMic + room.savedSpeaker, "micphonespeaker");
    engine->StopMic();
    engine->StopSpeaker();
    EXPECT_FALSE(sound.listener || sound.player);

    sound.plugged = false;
    EXPECT_EQ(engine->StartMic(), UC_ERROR_FAILURE);
    EXPECT_EQ(engine->StartSpeaker(), UC_ERROR_FAILURE);
    // The two Available at the front belong to the Init() of the fixture and the one above. With
    // the devices unplugged, the speaker's list goes on to None and the microphone's does not.
    EXPECT_THAT(room.microphone, ElementsAre(Available, Available, Opened, Closed));
    EXPECT_THAT(room.speaker, ElementsAre(Available, Available, Opened, Closed, None));
}

TEST_F(AudioEngine, LetsGoOfItsRoomWithItsLastHolderThoughVideoGoesOn)
{
    auto video = CreateVideoEngine();
    // A weak pointer, since a shared one would itself keep the manager alive and hide who else
    // holds it.
    const std::weak_ptr manager = GetMultimediaManager();
    engine->StartMic();
    engine.reset();
    pass(400);
    EXPECT_FALSE(sound.listener);
    EXPECT_EQ(room.playoutLevel, -1);
    // A new engine does not inherit the room: without Init() its microphone will not start.
    EXPECT_EQ(CreateAudioEngine()->StartMic(), UC_ERROR_FAILURE);

    EXPECT_FALSE(manager.expired());
    video.reset();
    EXPECT_TRUE(manager.expired());
}

TEST_F(AudioEngine, TakesTheSettingsThatItHas)
{
    const auto manager = GetMultimediaManager();
    EXPECT_FALSE(manager->ApplyChange());
    manager->SetSink(&room);
    // Of these, agc and vad are read back below as they were set, while ns and aec read false
    // although they are set to true.
    manager->audioSettings = {.agc = false, .ns = true, .aec = true, .vad = true};
    manager->ApplyChange();
    // Each flag starts as the opposite of what is expected, so a getter that writes nothing is
    // noticed.
    bool agc = true, ns = true, aec = true, vad = false;
    EXPECT_EQ(engine->GetAgcFlag(agc) + engine->GetNsFlag(ns) + engine->GetAecFlag(aec) + engine->GetVadFlag(vad), 0);
    EXPECT_TRUE(!agc && !ns && !aec && vad);
}

// Records 1200 ms while the speech is said, then plays it back through the speaker given to
// StartTestMic().
TEST_F(AudioEngine, AMicrophoneTestIsPlayedBackWholeAndNotSent)
{
    const auto manager = GetMultimediaManager();
    manager->SetSink(&room);
    manager->RefreshDevices();
    ASSERT_TRUE(manager->StartTestMic(room.devices.at(0), room.devices.at(1), 1200));
    const Samples speech = specimen::speech(1200);
    for (std::size_t at = 0; at < speech.size(); at += packetSamples) {
        sound.say(std::span(speech).subspan(at, packetSamples));
        pass(60);
    }
    // From here on, positions in heard count from the start of the playback.
    sound.heard.clear();
    pass(2000);
    // The 1200 ms of speech lie in 2000 ms of sound, and this share of 0.6 lowers the mean level
    // by 2.2 dB.
    EXPECT_NEAR(decibels(sound.heard), decibels(speech) + 10 * std::log10(0.6), 2);
    // The filters on the way turn the phases, so the wave is less alike than its level.
    const auto end = std::span(speech).last(3200);
    // The last 3200 of 19200 samples begin at 16000, so a playback without delay would have them
    // at the start of this span.
    const auto [delay, likeness] = specimen::find(end, std::span(sound.heard).subspan(16000, 7000));
    EXPECT_GT(likeness, 0.5);
    EXPECT_NEAR(decibels(std::span(sound.heard).subspan(16000 + delay + 1600, 1600)), decibels(end.last(1600)), 2);
    EXPECT_TRUE(room.take().empty());
    EXPECT_TRUE(room.loudestMicWave > 0 && room.loudestSpeakerWave > 0);
    EXPECT_EQ(room.testsEnded, 1);
    EXPECT_FALSE(sound.listener || sound.player);
}

TEST_F(AudioEngine, ATestEndsWithItsDevice)
{
    const auto manager = GetMultimediaManager();
    manager->SetSink(&room);
    manager->RefreshDevices();
    // Without a speaker to play it back, the recorded sound goes to the room as packets.
    ASSERT_TRUE(manager->StartTestMic(room.devices.at(0)));
    sound.say(Samples(packetSamples));
    EXPECT_EQ(room.take().size(), 1u);
    manager->audio.GetDevices(AV_DEVICE_TYPE_MIC)
        ->OnDeviceChanged({"", "micphone"}, CUcDeviceManager::Change::Removal, 0);
    EXPECT_FALSE(sound.listener);
    EXPECT_EQ(room.microphone.back(), None);
    EXPECT_EQ(engine->StartMic(), UC_ERROR_FAILURE);
}

TEST_F(AudioEngine, ASpeakerTestRepeatsItsFile)
{
    const auto manager = GetMultimediaManager();
    manager->SetSink(&room);
    manager->RefreshDevices();
    // The process id keeps runs at the same time from sharing a file.
    const std::string path = testing::TempDir() + "speaker" + std::to_string(getpid());
    EXPECT_FALSE(manager->StartTestSpeaker(room.devices.at(1), path));
    // 200 samples last 12.5 ms, so the more than 2000 awaited below can be reached only by
    // repeating the file. With its bytes swapped a sample would be 0x2010 and would not count.
    const Samples file(200, 0x1020);
    std::ofstream(path).write(reinterpret_cast<const char *>(file.data()), 400);
    ASSERT_TRUE(manager->StartTestSpeaker(room.devices.at(1), path));
    // The test has to go on without the file's name once it has started.
    std::filesystem::remove(path);

    const auto isFile = [](int sample) { return std::abs(sample - 0x1020) < 20; };
    EXPECT_TRUE(pumpUntil([&] {
        pass(10);
        return std::ranges::count_if(sound.heard, isFile) > 2000;
    }));
    EXPECT_TRUE(manager->StopTestSpeaker());
    EXPECT_FALSE(sound.player);
}

// 60 bytes become three packets of 12 + 20 bytes. The mark at frames[20] opens the second payload,
// and the extension flag is gone from the first byte.
TEST(VoicePackets, ASplitPacketBecomesThreeThatCountOn)
{
    voicePackets::Splitter splitter;
    media::Bytes frames(60);
    frames[20] = 2;
    const media::RtpHeader header{.extension = true, .payloadType = 97, .timestamp = 6400, .ssrc = 7};
    const auto packets = splitter.Split(header, frames);
    EXPECT_EQ(packets[1].size(), 32u);
    // 0x1b80 is 7040, so the timestamp grows by 640 per packet from 6400.
    EXPECT_THAT(std::span(packets[1]).first(13), ElementsAre(0x80, 97, 0, 1, 0, 0, 0x1b, 0x80, 0, 0, 0, 7, 2));
    // The same header is given again, yet the count goes on at sequence 3 and 6400 + 3 * 640: the
    // splitter keeps its own count and does not restart from the header.
    const auto next = *media::RtpHeader::read(splitter.Split(header, frames)[0]);
    EXPECT_EQ(std::pair(next.sequence + 0, next.timestamp + 0), std::pair(3, 6400u + 1920));
}
