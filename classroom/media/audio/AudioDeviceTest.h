#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/media/audio/AudioDevices.h"
#include "classroom/media/common/UCLnxThreadTaskImpl.h"

#include <deque>
#include <fstream>

/// Shows the levels of a test, from 0 to 90.
class CWaveLevelIndication
{
public:
    virtual void OnMicWaveLevel(unsigned level) = 0;
    virtual void OnSpeakerWaveLevel(unsigned level) = 0;

protected:
    ~CWaveLevelIndication() = default;
};

class CAudioTestDevEvent
{
public:
    /// A recording has been played back, or was stopped.
    virtual void OnTestEnd() = 0;

protected:
    ~CAudioTestDevEvent() = default;
};

/// Lets a person try microphone and speaker, one test at a time. The starts answer whether the test began.
class CAudioDeviceTest
{
public:
    enum class State { None, MicLevel, Recording, PlayingBack, Finishing, Speaker };

    CAudioDeviceTest(CAudioDevices &devices, CAudioTestDevEvent &event) : devices(devices), event(event) {}

    /// Records for that long, then plays the recording back. The room hears nothing and is not heard meanwhile.
    bool TestMic(const CDevice *microphone, const CDevice *speaker, std::uint32_t milliseconds,
                 CWaveLevelIndication *levels);
    /// The timer finishes it.
    void StopTest();
    /// Only shows the level; the room is heard and spoken to as ever.
    bool TestMicLevel(const CDevice *microphone, CWaveLevelIndication *levels);
    void StopTestMic();
    /// Plays a file of 8 kHz mono 16-bit samples over and over.
    bool TestSpeaker(const CDevice *speaker, const std::string &path, CWaveLevelIndication *levels);
    bool StopTestSpeaker();

    bool LetsRoomPlay() const { return state == State::None || state == State::Speaker; }
    bool UsesMicrophone() const { return testMicrophone; }
    /// On the microphone's thread: true when the packet is not for the room.
    bool Takes(const media::RtpHeader &header, media::ByteSpan speex);
    void OnMicLevel(unsigned level);
    void OnPlayoutLevel(unsigned level);
    void OnDeviceRemoved(const CDevice &device);

private:
    bool TakeMicrophone(const CDevice *microphone, CWaveLevelIndication *levels);
    void ReturnMicrophone();
    bool TakeSpeaker(const CDevice *speaker, CWaveLevelIndication *levels);
    void ReturnSpeaker();
    void OnTimer();
    void PlayBack();
    void Finish();
    void FeedSpeaker();

    CAudioDevices &devices;
    CAudioTestDevEvent &event;
    std::atomic<State> state = State::None;
    const CDevice *testMicrophone = nullptr;
    const CDevice *testSpeaker = nullptr;
    CWaveLevelIndication *micLevels = nullptr;
    CWaveLevelIndication *speakerLevels = nullptr;
    /// The tick at which the recording ends, then that at which the next packet is due.
    std::uint32_t due = 0;
    CTimerWrapper timer;

    std::mutex mutex;
    std::deque<media::Bytes> recording;

    std::ifstream file;
    media::RtpHeader fileHeader{.marker = true, .payloadType = PAYLOAD_L16_8K};
    std::optional<CUCLnxThreadTaskImpl> fileThread; // last, so that it ends first
};
