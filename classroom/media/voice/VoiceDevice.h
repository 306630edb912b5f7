#pragma once

#include "classroom/media/voice/PcmCache.h"
#include "classroom/media/voice/VoiceEngineBase.h"

/// Called on the devices' threads and without a lock: it may make and delete channels.
class IVoiceDeviceSink
{
public:
    struct Sound {
        media::SampleSpan samples; // until the next call
        PcmFormat format;
    };

    virtual void OnCapturedData(int channel, const Sound &sound) = 0;
    /// A play channel has less than 10 ms left.
    virtual std::optional<Sound> OnNeedPlayData(int channel) = 0;

protected:
    ~IVoiceDeviceSink() = default;
};

/// A voice object whose channels take and give plain sound in place of packets.
class CVoiceDevice final : public CVoiceEngineBase
{
public:
    CVoiceDevice() : CVoiceEngineBase(AudioDeviceModule::Create()) {}
    ~CVoiceDevice() override { Terminate(); }

    int CreateWriteChann(int &channel) override;
    int CreateReaderChann(int &channel);
    /// Fails on a capture channel; sound for a channel that is not there is dropped.
    int PutData(int channel, media::SampleSpan samples, PcmFormat format);

    IVoiceDeviceSink *sink = nullptr; // set before anything is started

private:
    void Send(media::SampleSpan piece, bool voiced) override;
    void AddToPlayout(std::span<std::int16_t> piece) override;
    int DeleteChannel(int channel) override;

    using Cache = std::optional<CPcmCache>; // a capture channel has none
    int Enter(int result, int channel, Cache cache);
    /// A copy, to be walked without the lock.
    std::vector<int> ChannelsWhere(bool (*fits)(const Cache &));

    std::mutex cacheMutex;
    std::map<int, Cache> caches;
};
