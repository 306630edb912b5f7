#pragma once

#include "classroom/media/audio/UcAudioEngine.h"
#include "classroom/media/video/UcVideoEngine.h"

/// What a screen of sound and camera settings hears, on the main thread.
class IMultimediaManagerSink : public CWaveLevelIndication, public CAudioTestDevEvent, public CUcDeviceManagerSink
{
protected:
    ~IMultimediaManagerSink() = default;
};

/// Owns the audio engine and the video engine, and serves a screen of settings: devices, tests and a preview. For the
/// engine's main thread. Without a sink, only the preview works.
class CUcMultimediaManager final : private IMultimediaManagerSink, private IVideoDataSink
{
public:
    /// Null ends the tests. The video settings become those in force.
    void SetSink(IMultimediaManagerSink *sink);
    /// Reports every device as added.
    bool RefreshDevices();
    bool SetMicVolume(unsigned volume) { return sink && audio.SetMicVolume(volume) == UC_OK; }
    bool SetSpeakerVolume(unsigned volume) { return sink && audio.SetSpeakerVolume(volume) == UC_OK; }
    /// Hands the two settings to the engines.
    bool ApplyChange();

    bool StartTestMic(const CDevice *microphone, const CDevice *speaker, std::uint32_t milliseconds);
    bool EndTestMic();
    bool StartTestMic(const CDevice *microphone) { return Test() && Test()->TestMicLevel(microphone, this); }
    bool StopTestMic();
    bool StartTestSpeaker(const CDevice *speaker, const std::string &path)
    {
        return Test() && Test()->TestSpeaker(speaker, path, this);
    }
    bool StopTestSpeaker() { return Test() && Test()->StopTestSpeaker(); }

    bool StartPreview(const CDevice &camera, IRenderer &renderer);
    void StopPreview() { video.StopPreview(); }

    VideoChange videoSettings{.capture = {.width = 352, .height = 288, .frameRate = 20}, .widescreen = true};
    AudioSettings audioSettings;

    CUcAudioEngine audio{*this, *this};
    CUcVideoEngine video{*this};

private:
    CAudioDeviceTest *Test() { return sink ? audio.DeviceTest() : nullptr; }

    int OnVideoData(const CaptureParam &description, media::ByteSpan frame) override;
    void OnDeviceAddNotice(CDevice &device, int count) override
    {
        Relay(&CUcDeviceManagerSink::OnDeviceAddNotice, device, count);
    }
    void OnDeviceRemoveNotice(CDevice &device, int count) override
    {
        Relay(&CUcDeviceManagerSink::OnDeviceRemoveNotice, device, count);
    }
    void OnMicWaveLevel(unsigned level) override { Relay(&CWaveLevelIndication::OnMicWaveLevel, level); }
    void OnSpeakerWaveLevel(unsigned level) override { Relay(&CWaveLevelIndication::OnSpeakerWaveLevel, level); }
    void OnTestEnd() override { Relay(&CAudioTestDevEvent::OnTestEnd); }

    void Relay(auto notice, auto &...arguments)
    {
        if (sink)
            (sink->*notice)(arguments...);
    }

    IMultimediaManagerSink *sink = nullptr;
    IRenderer *previewRenderer = nullptr;
};

/// The one manager, which lives for as long as anybody holds it or one of its engines.
std::shared_ptr<CUcMultimediaManager> GetMultimediaManager();
