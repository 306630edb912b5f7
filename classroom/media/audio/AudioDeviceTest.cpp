/*
 * Runs one of three tests on devices borrowed from the room and gives them back at the end. A
 * recording test goes from Recording to PlayingBack to Finishing on the timer's ticks: Takes
 * stores the microphone's packets, PlayBack feeds them to the test channel, and Finish clears up
 * and reports the end. The level test only takes the microphone, and the speaker test feeds a file
 * from a thread of its own. The order of State matters, as the code compares with `>
 * State::MicLevel`.
 */
#include "classroom/media/audio/AudioDeviceTest.h"

#include "classroom/base/LogWrapper.h"

#include <filesystem>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t recordedPacketMs = 60;
constexpr std::uint32_t filePacketMs = 20;
constexpr std::size_t filePacketBytes = 320;

// The signed difference survives the wrap of the tick counter: for a tick of 0xFFFFFFF0 and a
// count of 0x10 it is 32, so the tick has come.
bool hasCome(std::uint32_t tick) { return std::int32_t(GetTickCount() - tick) >= 0; }

} // namespace

bool CAudioDeviceTest::TestMic(const CDevice *microphone, const CDevice *speaker, std::uint32_t milliseconds,
                               CWaveLevelIndication *levels)
{
    UC_LOG(Info, "CUcAudioEngine TestMic this=" << this);
    if (state > State::MicLevel || !TakeMicrophone(microphone, levels))
        return false;
    if ((speaker && !TakeSpeaker(speaker, levels)) || timer.Schedule(55ms, 0, [this] { OnTimer(); }) != UC_OK) {
        ReturnMicrophone();
        ReturnSpeaker();
        state = State::None;
        return false;
    }
    speakerLevels = levels;
    due = GetTickCount() + milliseconds + 1;
    state = State::Recording;
    return true;
}

void CAudioDeviceTest::StopTest()
{
    if (state == State::Recording || state == State::PlayingBack)
        state = State::Finishing;
}

bool CAudioDeviceTest::TestMicLevel(const CDevice *microphone, CWaveLevelIndication *levels)
{
    UC_LOG(Info, "CUcAudioEngine TestMic this=" << this);
    if (state > State::MicLevel || !TakeMicrophone(microphone, levels))
        return false;
    state = State::MicLevel;
    return true;
}

void CAudioDeviceTest::StopTestMic()
{
    UC_LOG(Info, "CUcAudioEngine StopTestMic this=" << this);
    if (state == State::MicLevel) {
        ReturnMicrophone();
        state = State::None;
    } else if (testMicrophone) {
        Finish();
    }
}

bool CAudioDeviceTest::TestSpeaker(const CDevice *speaker, const std::string &path, CWaveLevelIndication *levels)
{
    UC_LOG(Info, "CUcAudioEngine::TestSpeaker this=" << this);
    std::error_code error;
    // On an error file_size returns the largest value, which passes the size check, so `error` is
    // tested too.
    if (state != State::None || std::filesystem::file_size(path, error) < filePacketBytes || error)
        return false;
    std::ifstream opened(path, std::ios::binary);
    if (!opened || !TakeSpeaker(speaker, levels))
        return false;
    file = std::move(opened);
    due = GetTickCount();
    state = State::Speaker;
    fileThread.emplace([this] {
        FeedSpeaker();
        return 9500us;
    });
    return true;
}

bool CAudioDeviceTest::StopTestSpeaker()
{
    UC_LOG(Info, "CUcAudioEngine StopTestSpeaker this=" << this);
    if (!fileThread)
        return false;
    // The thread ends first, since it reads the file and feeds the test channel.
    fileThread.reset();
    file.close();
    ReturnSpeaker();
    state = State::None;
    return true;
}

bool CAudioDeviceTest::Takes(const media::RtpHeader &header, media::ByteSpan speex)
{
    const std::lock_guard lock(mutex);
    // Under the lock, so that no packet slips in between Finish's clearing of the recording and
    // its change of state.
    if (state == State::Recording)
        recording.push_back(voicePackets::toRtp(header, speex));
    return state > State::MicLevel;
}

void CAudioDeviceTest::OnMicLevel(unsigned level)
{
    if (micLevels)
        micLevels->OnMicWaveLevel(level);
}

void CAudioDeviceTest::OnPlayoutLevel(unsigned level)
{
    if (speakerLevels)
        speakerLevels->OnSpeakerWaveLevel(level);
}

void CAudioDeviceTest::OnDeviceRemoved(const CDevice &device)
{
    // StopTestSpeaker answers false when no file is playing; then the device belongs to a
    // microphone test.
    if ((&device == testSpeaker || &device == testMicrophone) && !StopTestSpeaker())
        StopTestMic();
}

bool CAudioDeviceTest::TakeMicrophone(const CDevice *microphone, CWaveLevelIndication *levels)
{
    if (!microphone)
        return false;
    if (devices.SetCurrMicphone(microphone) != 0
        || (!devices.microphone.started && devices.voice.StartReader(devices.m_iReaderChannId) != 0)) {
        ReturnMicrophone();
        return false;
    }
    testMicrophone = microphone;
    micLevels = levels;
    return true;
}

void CAudioDeviceTest::ReturnMicrophone()
{
    devices.SetCurrMicphone(devices.microphone.manager.GetActiveDevice());
    if (!devices.microphone.started)
        devices.voice.StopReader(devices.m_iReaderChannId);
    testMicrophone = nullptr;
    micLevels = nullptr;
}

bool CAudioDeviceTest::TakeSpeaker(const CDevice *speaker, CWaveLevelIndication *levels)
{
    if (!speaker)
        return false;
    if (devices.SetCurrSpeaker(speaker) != 0 || devices.voice.StartWriter(devices.playout.TestChannel()) != 0) {
        ReturnSpeaker();
        return false;
    }
    testSpeaker = speaker;
    speakerLevels = levels;
    return true;
}

void CAudioDeviceTest::ReturnSpeaker()
{
    devices.voice.StopWriter(devices.playout.TestChannel());
    devices.SetCurrSpeaker(devices.speaker.manager.GetActiveDevice());
    testSpeaker = nullptr;
    speakerLevels = nullptr;
}

void CAudioDeviceTest::OnTimer()
{
    if (state == State::Finishing) {
        Finish();
    } else if (state == State::PlayingBack) {
        PlayBack();
    } else if (hasCome(due)) {
        state = State::PlayingBack;
        due = GetTickCount();
        // One last 0 empties the meter; with micLevels null, later levels go nowhere during the
        // playback.
        OnMicLevel(0);
        micLevels = nullptr;
    }
}

// At the pace of the speech: the jitter buffer would cut short what comes faster.
void CAudioDeviceTest::PlayBack()
{
    const std::lock_guard lock(mutex);
    // due moves on by 60 ms a packet, not to the present, so late ticks do not slow the speech:
    // ticks at 55, 110 and 165 ms send the packets due at 0, 60 and 120.
    for (; !recording.empty() && hasCome(due); recording.pop_front(), due += recordedPacketMs)
        devices.voice.ReceivedRTPPacket(devices.playout.TestChannel(), recording.front());
    // due is one packet past the last one sent, so this waits 120 ms from when that one was due,
    // which leaves time to play it.
    if (recording.empty() && hasCome(due + recordedPacketMs))
        state = State::Finishing;
}

void CAudioDeviceTest::Finish()
{
    timer.Cancel();
    OnMicLevel(0);
    OnPlayoutLevel(0);
    ReturnMicrophone();
    ReturnSpeaker();
    std::unique_lock lock(mutex);
    recording.clear();
    state = State::None;
    // Released before the call, with the state already None, so that the listener can start the
    // next test from OnTestEnd.
    lock.unlock();
    event.OnTestEnd();
}

void CAudioDeviceTest::FeedSpeaker()
{
    std::array<std::uint8_t, filePacketBytes> samples;
    const auto read = [&] { return bool(file.read(reinterpret_cast<char *>(samples.data()), samples.size())); };
    for (; hasCome(due); due += filePacketMs) {
        if (!read()) {
            // seekg fails while the fail bit is set, so it is cleared first. A tail shorter than
            // 320 bytes is dropped, and a failed restart still moves due on, so the loop ends.
            file.clear();
            if (!file.seekg(0) || !read())
                continue;
        }
        // L16 travels high byte first; the file has the low byte first.
        for (std::size_t i = 0; i < samples.size(); i += 2)
            std::swap(samples[i], samples[i + 1]);
        devices.voice.ReceivedRTPPacket(devices.playout.TestChannel(), fileHeader.packetWith(samples));
        ++fileHeader.sequence;
        // 160 samples are 20 ms at 8 kHz, the same step as that of due.
        fileHeader.timestamp += samples.size() / 2;
    }
}
