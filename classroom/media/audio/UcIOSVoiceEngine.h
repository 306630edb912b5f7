/*
 * Divides a voice engine's calls between two objects: writer channels and the speaker go to
 * player, the microphone's volume to microphone. Captured samples come back through the private
 * callback OnRecordData, on the microphone's thread, which has the encoder and the packet buffers
 * to itself. Channel, SSRC and level are atomics, so that both sides can reach them without a
 * lock. The processing flags are stored and read back here without being passed to either object.
 */
#pragma once

#include "classroom/media/audio/IOSAudioEngine.h"
#include "classroom/media/voice/voiceObjects.h"

/// The classroom's voice engine. It makes speex packets of 60 ms of the host's microphone itself, and leaves playing to
/// the shared engine, which also takes its own echo out. The processing flags and the microphone's mute are only kept.
class CUcIOSVoiceEngine final : public IVOE_Engine, private IIOSAudioEngineSink
{
public:
    /// Its packets have version 3, and this many bytes before the payload: zeros behind the fixed header.
    static constexpr std::size_t payloadOffset = 20;

    CUcIOSVoiceEngine();
    ~CUcIOSVoiceEngine() override;

    // A null microphone is an expected state: what depends on it answers VOE_FAILED, while playing
    // goes on working.
    int SetMicVolume(unsigned volume) override { return microphone ? microphone->SetEngineParam(volume) : VOE_FAILED; }
    int GetMicVolume() override { return microphone ? microphone->GetEngineParam() : VOE_FAILED; }
    int SetMicMute(bool muted) override { return microphone ? Keep(micMuted, muted) : VOE_FAILED; }
    int GetMicMute(bool &muted) override { return microphone ? Keep(muted, micMuted) : VOE_FAILED; }
    int SetSpeakerVolume(unsigned volume) override { return player->SetSpeakerVolume(volume); }
    int GetSpeakerVolume() override { return player->GetSpeakerVolume(); }
    int SetSpeakerMute(bool muted) override { return player->SetSpeakerMute(muted); }
    int GetSpeakerMute(bool &muted) override { return player->GetSpeakerMute(muted); }

    // Unlike the mute above, these flags need no microphone, so setting and reading them succeeds
    // without one.
    int SetEcStatus(bool on) override { return Keep(ec, on); }
    int GetEcStatus(bool &on) override { return Keep(on, ec); }
    int SetAgcStatus(bool on) override { return Keep(agc, on); }
    int GetAgcStatus(bool &on) override { return Keep(on, agc); }
    int SetNsStatus(bool on) override { return Keep(ns, on); }
    int GetNsStatus(bool &on) override { return Keep(on, ns); }
    int SetVadStatus(bool on) override { return Keep(vad, on); }
    int GetVadStatus(bool &on) override { return Keep(on, vad); }
    // Nothing is stored for a received channel: after a set to true the getter still reports
    // false, and both calls return 0.
    int SetRxNsStatus(int, bool) override { return 0; }
    int GetRxNsStatus(int, bool &on) override { return Keep(on, false); }
    int SetRxAgcStatus(int, bool) override { return 0; }
    int GetRxAgcStatus(int, bool &on) override { return Keep(on, false); }
    int SetRecordingDevice(int, const std::string &) override { return 0; }
    int SetPlayoutDevice(int, const std::string &) override { return 0; }

    int CreateWriteChann(int &channel) override;
    int DeleteWriteChann(int channel) override { return player->DeleteWriteChann(channel); }
    int StartWriter(int channel) override { return player->StartWriter(channel); }
    int StopWriter(int channel) override { return player->StopWriter(channel); }
    int GetSpeechOutputLevel(int channel, unsigned &level) override;
    int ReceivedRTPPacket(int channel, media::ByteSpan packet) override;

    /// The encoder is fixed, whatever is asked for.
    int CreateReaderChann(int &channel, int payloadType, PcmFormat format) override;
    // The channel number is ignored and no state changes; the answer depends on whether there is a
    // microphone.
    int DeleteReaderChann(int) override { return voeResult(microphone != nullptr); }
    int StartReader(int channel) override;
    int PauseReader(int channel, bool paused) override;
    int StopReader(int channel) override;
    int GetSpeechInputLevel(unsigned &level) override;
    int SetLocalSSRC(std::uint32_t ssrc) override;

private:
    // Serves setters and getters alike, by the order of the arguments: Keep(ec, on) stores the
    // flag, Keep(on, ec) hands it out through the caller's reference.
    static int Keep(bool &to, bool from)
    {
        to = from;
        return 0;
    }

    void OnRecordData(media::SampleSpan samples, bool isOrganizer) override;
    void SendPacket();

    // Members are destroyed in reverse order, so the packet buffers and the encoder go before the
    // microphone. No callback may still be running by then.
    const std::shared_ptr<CVOE_Engine> player = CreateVoiceEngine();
    const std::unique_ptr<IIOSAudioEngine> microphone = CreateIOSAudioEngine();
    // Plain variables, so a flag must not be read on the microphone's thread while a setter may
    // run.
    bool ec = false, agc = false, ns = false, vad = false, micMuted = false;
    int channelCount = 0;
    // Each atomic is consistent by itself, not together with the others: a reader may see a new
    // channel along with the old SSRC.
    std::atomic<int> sendChannel = -1;
    std::atomic<std::uint32_t> localSsrc = 0;
    std::atomic<unsigned> inputLevel = 0;

    /// Of the microphone's thread.
    const std::unique_ptr<IVoiceEncoder> encoder = CreateVoiceEncoder(PAYLOAD_SPEEX_WB);
    // The payload type has to name the codec that the encoder above was created for; change both
    // together.
    media::RtpHeader header{.version = 3, .payloadType = PAYLOAD_SPEEX_WB};
    media::Samples waiting;
    media::Bytes packet;
};
