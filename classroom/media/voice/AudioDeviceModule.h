#pragma once

#include "classroom/media/devices/Device.h"
#include "media/sound.h"

#include <chrono>
#include <functional>
#include <memory>

/// Devices and voice engine meet in pieces of 10 ms of 16 kHz mono.
constexpr int voiceRate = 16000;
constexpr std::size_t voicePiece = voiceRate / 100;

/// What a device gives its pieces to and takes them from, on threads of its own.
class AudioTransport
{
public:
    virtual void RecordedDataIsAvailable(media::SampleSpan piece) = 0;
    virtual void NeedMorePlayData(std::span<std::int16_t> piece) = 0;

protected:
    ~AudioTransport() = default;
};

/// The sound devices of the host. When a Stop returns, the transport is no longer called.
class AudioDeviceModule
{
public:
    /// Set by the host before the first engine is made.
    static inline std::function<std::unique_ptr<AudioDeviceModule>()> factory;
    /// Null when the host has none.
    static std::unique_ptr<AudioDeviceModule> Create() { return factory ? factory() : nullptr; }

    virtual ~AudioDeviceModule() = default;

    virtual std::vector<DeviceInfo> RecordingDevices() = 0;
    virtual std::vector<DeviceInfo> PlayoutDevices() = 0;
    /// -1 is the system's default.
    virtual bool SetRecordingDevice(int index) = 0;
    virtual bool SetPlayoutDevice(int index) = 0;

    virtual bool StartRecording(AudioTransport &transport) = 0;
    virtual void StopRecording() = 0;
    virtual bool StartPlayout(AudioTransport &transport) = 0;
    virtual void StopPlayout() = 0;
    /// From the transport's hand through speaker and microphone back to it. Any thread asks.
    virtual std::chrono::milliseconds EchoDelay() const { return {}; }
};

/// A device that agrees to everything and does nothing.
class ExternAudioDeviceModuleImpl : public AudioDeviceModule
{
public:
    std::vector<DeviceInfo> RecordingDevices() override { return {}; }
    std::vector<DeviceInfo> PlayoutDevices() override { return {}; }
    bool SetRecordingDevice(int) override { return true; }
    bool SetPlayoutDevice(int) override { return true; }
    bool StartRecording(AudioTransport &) override { return true; }
    void StopRecording() override {}
    bool StartPlayout(AudioTransport &) override { return true; }
    void StopPlayout() override {}
};
