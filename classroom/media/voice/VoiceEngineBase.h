#pragma once

#include "classroom/media/voice/AudioDeviceModule.h"
#include "classroom/media/voice/VoiceReceiver.h"
#include "classroom/media/voice/VoiceSender.h"
#include "classroom/media/voice/voiceInterfaces.h"

#include <map>
#include <mutex>

/// Channels between a sound device and RTP, with the options of both directions. The speaker runs while a channel
/// plays, and the microphone while one sends. Packets may come from any thread; everything else is asked on one.
class CVoiceEngineBase : public virtual IVoiceOptions, public AudioTransport
{
public:
    /// Without a device no channel can be made.
    explicit CVoiceEngineBase(std::unique_ptr<AudioDeviceModule> device) : device(std::move(device)) {}
    ~CVoiceEngineBase() override { Terminate(); }

    /// The devices' volumes go from 0 to 255.
    static unsigned ToDeviceVolume(unsigned volume);
    static int FromDeviceVolume(unsigned volume);

    int SetMicVolume(unsigned volume) override { return Set(micVolume, ToDeviceVolume(volume)); }
    int GetMicVolume() override { return FromDeviceVolume(micVolume); }
    int SetSpeakerVolume(unsigned volume) override { return Set(speakerVolume, ToDeviceVolume(volume)); }
    int GetSpeakerVolume() override { return FromDeviceVolume(speakerVolume); }
    int SetMicMute(bool muted) override { return Set(micMuted, muted); }
    int GetMicMute(bool &muted) override { return Set(muted, micMuted); }
    int SetSpeakerMute(bool muted) override { return Set(speakerMuted, muted); }
    int GetSpeakerMute(bool &muted) override { return Set(muted, speakerMuted); }

    int SetEcStatus(bool on) override { return Set(processing.cancelEcho, on); }
    int GetEcStatus(bool &on) override { return Set(on, processing.cancelEcho); }
    int SetAgcStatus(bool on) override { return Set(processing.gain, on ? Gain::Adaptive : Gain::Off); }
    int GetAgcStatus(bool &on) override { return Set(on, processing.gain != Gain::Off); }
    int SetNsStatus(bool on) override { return Set(processing.suppressNoise, on); }
    int GetNsStatus(bool &on) override { return Set(on, processing.suppressNoise); }
    int SetVadStatus(bool on) override;
    int GetVadStatus(bool &on) override { return Set(on, processing.detection != Detection::Off); }
    int SetRxNsStatus(int channel, bool on) override;
    int GetRxNsStatus(int channel, bool &on) override;
    int SetRxAgcStatus(int channel, bool on) override;
    int GetRxAgcStatus(int channel, bool &on) override;

    int SetRecordingDevice(int index, const std::string &uniqueName) override;
    int SetPlayoutDevice(int index, const std::string &uniqueName) override;

    int CreateWriteChann(int &channel) override { return AddChannel(channel, {}); }
    int DeleteWriteChann(int channel) override { return DeleteChannel(channel); }
    int DeleteReaderChann(int channel) override { return DeleteChannel(channel); }
    int StartReader(int channel) override { return SetSending(channel, true); }
    int PauseReader(int channel, bool paused) override { return SetSending(channel, !paused); }
    int StopReader(int channel) override { return SetSending(channel, false); }
    int StartWriter(int channel) override { return SetPlaying(channel, true); }
    int StopWriter(int channel) override { return SetPlaying(channel, false); }

    int GetSpeechInputLevel(unsigned &level) override { return Set(level, inputMeter.level); }
    int GetSpeechOutputLevel(int channel, unsigned &level) override;

    /// Takes out of whole pieces of a microphone what the options say, the echo of what is played above all. False when
    /// voice activity detection hears nobody. For one thread at a time.
    bool CleanCaptured(std::span<std::int16_t> pieces);

    void RecordedDataIsAvailable(media::SampleSpan piece) override;
    void NeedMorePlayData(std::span<std::int16_t> piece) override;

protected:
    /// These are called on the devices' threads, without the lock; so a subclass's destructor calls Terminate first.
    /// Changes the cleaned piece of the microphone; true when it has put sound of its own there.
    virtual bool AddToCaptured(std::span<std::int16_t>) { return false; }
    virtual void Send(media::SampleSpan piece, bool voiced);
    virtual void SendPacket(int, media::ByteSpan) {}
    virtual void AddToPlayout(std::span<std::int16_t>) {}

    void Terminate();
    int CreateChannelWithCodec(int &channel, int payloadType, PcmFormat format);
    virtual int DeleteChannel(int channel);
    int SetSSRC(int channel, std::uint32_t ssrc);
    int Receive(int channel, media::ByteSpan packet);

private:
    using Gain = media::VoiceProcessor::Gain;
    using Detection = media::VoiceProcessor::Detection;

    struct Channel {
        CVoiceReceiver receiver;
        std::optional<CVoiceSender> sender;
    };

    template <class Value>
    int Set(Value &to, const Value &from)
    {
        const std::lock_guard lock(mutex);
        to = from;
        return 0;
    }

    /// Fails when there is no such channel, or the action answers false.
    int WithChannel(int channel, const std::function<bool(Channel &)> &action);
    int AddChannel(int &channel, Channel made);
    int SetSending(int channel, bool on);
    int SetPlaying(int channel, bool on);
    void RunDevices();

    const std::unique_ptr<AudioDeviceModule> device;
    bool recording = false;
    bool playing = false;

    std::mutex mutex;
    std::map<int, Channel> channels;
    unsigned micVolume = 255;
    unsigned speakerVolume = 255;
    bool micMuted = false;
    bool speakerMuted = false;
    CLevelMeter inputMeter;
    CLevelMeter outputMeter;
    media::VoiceProcessor::Options processing;
    /// Echo is found by counting the pieces of both directions, so a processor lasts only while both keep coming.
    std::shared_ptr<media::VoiceProcessor> processor;
    media::VoiceProcessor::Options configured;
    int playedAhead = 0; // pieces since the microphone's last
    bool hasEcho = false;
};
