#pragma once

#include "classroom/media/audio/AudioDeviceTest.h"

struct AudioSettings {
    bool agc = true;
    bool ns = true;
    bool aec = true;
    bool vad = false;
};

/// Stands between the room and the voice engine: opens and closes the devices, puts the microphone's packets into the
/// form of the audio channel, plays those of others, and reports the levels five times a second.
class CUcAudioEngine final : public IAudioEngine, private IVOE_EngineSink, private CUcDeviceManagerSink
{
public:
    CUcAudioEngine(CUcDeviceManagerSink &deviceSink, CAudioTestDevEvent &testEvent)
        : deviceSink(deviceSink), testEvent(testEvent)
    {
    }
    ~CUcAudioEngine() override { DeInit(); }

    int Init(IAudioEngineSink &sink) override;
    int SetSrcId(std::uint32_t srcId) override;
    int CheckVoiceEngine() override;
    int StartSpeaker() override;
    int StopSpeaker() override;
    int MuteSpeaker(bool muted) override;
    int PlayData(const CDataPackage &packet) override;
    int StartMic() override;
    int StopMic() override;
    int MuteMic(bool muted) override;
    int SetSpeakerVolume(unsigned volume) override { return Ask(&IVoiceOptions::SetSpeakerVolume, volume); }
    int GetSpeakerVolume(std::uint16_t &volume) override { return AskVolume(&IVoiceOptions::GetSpeakerVolume, volume); }
    int SetMicVolume(unsigned volume) override { return Ask(&IVoiceOptions::SetMicVolume, volume); }
    int GetMicVolume(std::uint16_t &volume) override { return AskVolume(&IVoiceOptions::GetMicVolume, volume); }
    int SetAgcFlag(bool on) override;
    int GetAgcFlag(bool &on) override { return Ask(&IVoiceOptions::GetAgcStatus, on); }
    int SetVadFlag(bool on) override;
    int GetVadFlag(bool &on) override { return Ask(&IVoiceOptions::GetVadStatus, on); }
    int GetAecFlag(bool &on) override { return Ask(&IVoiceOptions::GetEcStatus, on); }
    int GetNsFlag(bool &on) override { return Ask(&IVoiceOptions::GetNsStatus, on); }

    /// Closes the devices and lets go of the sink.
    void DeInit();
    void RefreshDevices();
    /// Of microphones or speakers; null before Init.
    CUcDeviceManager *GetDevices(AvDeviceType type);
    /// Takes the flags, and goes over to the devices that have been made active.
    int ApplyChange(const AudioSettings &settings);
    /// Null before Init.
    CAudioDeviceTest *DeviceTest() { return IsInitialized() ? &*test : nullptr; }

private:
    void OnSendData(int channel, media::ByteSpan packet) override;
    void OnDeviceAddNotice(CDevice &device, int count) override;
    void OnDeviceRemoveNotice(CDevice &device, int count) override;

    /// Logs when it is not.
    bool IsInitialized() const;
    bool OpenChannels();
    void Report(AvDeviceType type, AudioDeviceStatus status);
    void ReportLevels();
    int AskVolume(int (IVoiceOptions::*operation)(), std::uint16_t &volume);

    template <class Argument>
    int Ask(int (IVoiceOptions::*operation)(Argument), std::type_identity_t<Argument> argument)
    {
        return IsInitialized() && (devices->voice.*operation)(argument) == 0 ? UC_OK : UC_ERROR_FAILURE;
    }

    CUcDeviceManagerSink &deviceSink;
    CAudioTestDevEvent &testEvent;
    std::atomic<IAudioEngineSink *> sink = nullptr;
    bool m_initialized = false;
    std::atomic<std::uint32_t> m_dwSrcId = 0;
    std::atomic<bool> micMuted = false;
    bool speakerMuted = false;
    CFrameStatistics sendStatistics;
    std::optional<CAudioDevices> devices;
    std::optional<CAudioDeviceTest> test;
    CTimerWrapper levelTimer;
};
