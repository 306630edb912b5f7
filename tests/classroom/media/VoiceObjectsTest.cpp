#include "classroom/media/voice/voiceObjects.h"
#include "classroom/media/voice/VoiceDevice.h"
#include "tests/classroom/support/FakeSound.h"
#include "tests/media/specimen.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <future>

using media::Samples;
using testing::Each;
using testing::ElementsAre;
using Feed = CVOE_Engine::Feed;

namespace {

struct VoiceEngine : testing::Test, IVOE_EngineSink {
    VoiceEngine() { engine->sink = this; }

    void OnSendData(int, media::ByteSpan packet) override { sent.emplace_back(packet.begin(), packet.end()); }
    std::size_t ReadPlayData(std::span<std::int16_t> out) override
    {
        std::ranges::fill(out, 77);
        return out.size();
    }

    void send(int payloadType)
    {
        int channel = -1;
        ASSERT_EQ(engine->CreateReaderChann(channel, payloadType, {}), 0);
        ASSERT_EQ(engine->StartReader(channel), 0);
    }

    int lastSample() const { return int(media::bigEndian(std::span(sent.back()).last(2))); }

    FakeSound sound;
    std::shared_ptr<CVOE_Engine> engine = CreateVoiceEngine();
    std::vector<media::Bytes> sent;
};

} // namespace

TEST_F(VoiceEngine, ScalesVolumes)
{
    for (const auto &[volume, ofDevice] : {std::pair{0, 0u}, {50, 128}, {90, 230}, {100, 255}}) {
        EXPECT_EQ(CVOE_Engine::ToDeviceVolume(volume), ofDevice);
        EXPECT_EQ(CVOE_Engine::FromDeviceVolume(ofDevice), volume);
    }
    EXPECT_EQ(CVOE_Engine::ToDeviceVolume(4'000'000'000), 255u);
}

TEST_F(VoiceEngine, IsOneForAllWhoHoldIt)
{
    EXPECT_EQ(CreateVoiceObject(VoiceObjectKind::Engine), engine);
    const std::weak_ptr released = engine;
    engine.reset();
    EXPECT_TRUE(released.expired());
}

TEST_F(VoiceEngine, ChoosesDevicesByNameElseBehindTheDefaultEntry)
{
    const auto list = std::dynamic_pointer_cast<IVoiceDeviceMgr>(CreateVoiceObject(VoiceObjectKind::DeviceMgr));
    ASSERT_EQ(list->RecordingDevices().size(), 3u);
    EXPECT_EQ(list->RecordingDevices()[0].uniqueName, "default device guid");
    for (const auto &[index, name, chosen] : {std::tuple{0, "", -1}, {1, "b", 1}, {1, "gone", 0}, {-5, "", -1}}) {
        engine->SetRecordingDevice(index, name);
        EXPECT_EQ(sound.chosenMicrophone, chosen) << index << name;
    }
}

TEST_F(VoiceEngine, SendsWithTheCodecAndTheSourceThatItWasGiven)
{
    int channel = -1;
    EXPECT_EQ(engine->CreateReaderChann(channel, 97, {16000, 2}), -1);
    EXPECT_EQ(engine->SetVadStatus(true), -1);
    engine->SetLocalSSRC(0xabcd0001);
    send(97);
    sound.say(specimen::speech(120));
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_THAT(std::span(sent[1]).first(17),
                ElementsAre(0x90, 97, 0, 1, 0, 0, 3, 0xc0, 0xab, 0xcd, 0, 1, 0xbe, 0xde, 0, 1, 0x10));

    EXPECT_EQ(engine->SetVadStatus(true), 0);
    sound.say(Samples(19200));
    EXPECT_LT(sent.size(), 10u);
}

TEST_F(VoiceEngine, SendsTheApplicationsSoundWithTheMicrophonesOrInItsPlace)
{
    send(108);
    EXPECT_EQ(engine->StartExternalMic({7999, 1}, true, Feed::Push), -1);
    for (const auto &[mixed, expected] : {std::pair{true, 1300}, {false, 1000}}) {
        ASSERT_EQ(engine->StartExternalMic({44100, 2}, mixed, Feed::Push), 0);
        engine->ScaleExternalMic(0.5f);
        engine->PutExternalMicData(Samples(8820, 2000));
        sound.say(Samples(640, 300));
        EXPECT_NEAR(lastSample(), expected, 10);
    }
}

TEST_F(VoiceEngine, AWriterWaitsForRoomAndGivesUpAtAStop)
{
    ASSERT_EQ(engine->StartLocalPlay({}, Feed::Push), 0);
    engine->PutLocalPlayData(Samples(100'000, 5));
    auto writer = std::async(std::launch::async, [&] { engine->PutLocalPlayData(Samples(160, 6)); });
    EXPECT_THAT(sound.play(10), Each(5));
    writer.get();
    sound.play(3990);
    EXPECT_THAT(sound.play(10), Each(6));
    EXPECT_THAT(sound.play(10), Each(0));

    engine->PutLocalPlayData(Samples(64000));
    writer = std::async(std::launch::async, [&] { engine->PutLocalPlayData(Samples(160)); });
    engine->StopLocalPlay();
    writer.get();
    EXPECT_FALSE(sound.player);
}

TEST_F(VoiceEngine, PlaysWhatItPullsAndAFile)
{
    engine->StartLocalPlay({}, Feed::Pull);
    EXPECT_THAT(sound.play(200), Each(77));

    const std::string path = testing::TempDir() + "wave" + std::to_string(getpid());
    EXPECT_EQ(engine->StartLocalPlay(path), -1);
    std::ofstream(path) << std::string(
        "RIFF\0\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x80\x3e\0\0\0\x7d\0\0\2\0\x10\0data\xff\xff\xff\xff\1\0\2\0", 48);
    EXPECT_EQ(engine->StartLocalPlay(path), 0);
    std::filesystem::remove(path);
    EXPECT_THAT(sound.play(10).first(3), ElementsAre(1, 2, 0));
}

TEST(VoiceDevice, MixesTheFirstVoiceWholeAndTheOthersHalfAndKeepsTheNewestSecond)
{
    FakeSound sound;
    CVoiceDevice device;
    int first = -1, second = -1;
    ASSERT_EQ(device.CreateWriteChann(first) + device.CreateWriteChann(second) + device.StartWriter(first), 0);
    Samples tooLong(100'000, 9);
    std::fill_n(tooLong.end() - 16000, 16000, 1000);
    device.PutData(first, tooLong, {});
    device.PutData(second, Samples(320, 600), {16000, 2});
    EXPECT_THAT(sound.play(10), Each(1300));
    EXPECT_THAT(sound.play(990), Each(1000));
    EXPECT_THAT(sound.play(10), Each(0));
    EXPECT_EQ(device.PutData(first, tooLong, {22050, 1}), -1);
    EXPECT_EQ(device.PutData(99, tooLong, {}), 0);
}

TEST(VoiceDevice, ASinkMayDeleteChannelsWhileItIsCalled)
{
    struct Sink : IVoiceDeviceSink {
        void OnCapturedData(int channel, const Sound &) override
        {
            told.push_back(channel);
            device.DeleteReaderChann(channel);
            device.DeleteReaderChann(channel + 1);
        }
        std::optional<Sound> OnNeedPlayData(int) override { return std::nullopt; }
        CVoiceDevice device;
        std::vector<int> told;
    };
    FakeSound sound;
    Sink sink;
    sink.device.sink = &sink;
    int channel = -1;
    for (int count = 0; count < 3; ++count)
        ASSERT_EQ(sink.device.CreateReaderChann(channel), 0);
    EXPECT_EQ(sink.device.PutData(channel, Samples(160), {}), -1);
    sink.device.StartReader(channel);
    sound.say(Samples(160));
    EXPECT_THAT(sink.told, ElementsAre(0, 2));
}
