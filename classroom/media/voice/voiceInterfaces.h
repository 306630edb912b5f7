#pragma once

#include "classroom/media/devices/Device.h"
#include "media/bytes.h"
#include "media/sound.h"

/// The operations of voice objects answer 0, or this. A reader is a channel that sends, a writer one that plays.
constexpr int VOE_FAILED = -1;

constexpr int voeResult(bool done) { return done ? 0 : VOE_FAILED; }

struct PcmFormat {
    int rate = 16000;
    int channels = 1;

    bool operator==(const PcmFormat &) const = default;
};

/// What CreateVoiceObject makes.
class IVoiceObject
{
public:
    virtual ~IVoiceObject() = default;
};

/// What a voice engine and a voice device have in common. Volumes go from 0 to 100, levels from 0 to 9.
class IVoiceOptions : public IVoiceObject
{
public:
    virtual int SetMicVolume(unsigned volume) = 0;
    virtual int GetMicVolume() = 0;
    virtual int SetSpeakerVolume(unsigned volume) = 0;
    virtual int GetSpeakerVolume() = 0;
    virtual int SetMicMute(bool muted) = 0;
    virtual int GetMicMute(bool &muted) = 0;
    virtual int SetSpeakerMute(bool muted) = 0;
    virtual int GetSpeakerMute(bool &muted) = 0;

    /// Echo control, gain control, noise suppression and voice activity detection of what is sent.
    virtual int SetEcStatus(bool on) = 0;
    virtual int GetEcStatus(bool &on) = 0;
    virtual int SetAgcStatus(bool on) = 0;
    virtual int GetAgcStatus(bool &on) = 0;
    virtual int SetNsStatus(bool on) = 0;
    virtual int GetNsStatus(bool &on) = 0;
    virtual int SetVadStatus(bool on) = 0;
    virtual int GetVadStatus(bool &on) = 0;
    /// The same of what one channel plays.
    virtual int SetRxNsStatus(int channel, bool on) = 0;
    virtual int GetRxNsStatus(int channel, bool &on) = 0;
    virtual int SetRxAgcStatus(int channel, bool on) = 0;
    virtual int GetRxAgcStatus(int channel, bool &on) = 0;

    /// By the unique name, else by the index of a list whose first entry is the default device.
    virtual int SetRecordingDevice(int index, const std::string &uniqueName) = 0;
    virtual int SetPlayoutDevice(int index, const std::string &uniqueName) = 0;

    virtual int CreateWriteChann(int &channel) = 0;
    virtual int DeleteWriteChann(int channel) = 0;
    virtual int DeleteReaderChann(int channel) = 0;
    virtual int StartReader(int channel) = 0;
    virtual int PauseReader(int channel, bool paused) = 0;
    virtual int StopReader(int channel) = 0;
    virtual int StartWriter(int channel) = 0;
    virtual int StopWriter(int channel) = 0;

    virtual int GetSpeechInputLevel(unsigned &level) = 0;
    /// Of the whole mix for channel -1.
    virtual int GetSpeechOutputLevel(int channel, unsigned &level) = 0;
};

/// Called on the devices' threads.
class IVOE_EngineSink
{
public:
    virtual void OnSendData(int channel, media::ByteSpan packet) = 0;
    /// Sound for the streams that pull; they answer how many samples they wrote.
    virtual std::size_t ReadMicData(std::span<std::int16_t>) { return 0; }
    virtual std::size_t ReadPlayData(std::span<std::int16_t>) { return 0; }

protected:
    ~IVOE_EngineSink() = default;
};

/// Turns the microphone into RTP packets, and RTP packets into sound.
class IVOE_Engine : public virtual IVoiceOptions
{
public:
    virtual int CreateReaderChann(int &channel, int payloadType, PcmFormat format) = 0;
    virtual int SetLocalSSRC(std::uint32_t ssrc) = 0;
    virtual int ReceivedRTPPacket(int channel, media::ByteSpan packet) = 0;

    IVOE_EngineSink *sink = nullptr; // set before anything is started
};

class IVoiceDeviceMgr : public IVoiceObject
{
public:
    virtual std::vector<DeviceInfo> RecordingDevices() = 0;
    virtual std::vector<DeviceInfo> PlayoutDevices() = 0;
};
