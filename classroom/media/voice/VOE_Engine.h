#pragma once

#include "classroom/media/voice/InStream.h"
#include "classroom/media/voice/VoiceEngineBase.h"

#include <atomic>

/// The voice engine on the host's sound device, with echo control on. Besides packets it takes sound of the
/// application's own, to send or to play.
class CVOE_Engine final : public CVoiceEngineBase, public IVOE_Engine
{
public:
    /// Whether the application hands its sound over, or the engine's sink is asked for it.
    enum class Feed { Pull, Push };

    CVOE_Engine();
    ~CVOE_Engine() override;

    int CreateReaderChann(int &channel, int payloadType, PcmFormat format) override;
    int SetLocalSSRC(std::uint32_t ssrc) override;
    int ReceivedRTPPacket(int channel, media::ByteSpan packet) override { return Receive(channel, packet); }
    int SetVadStatus(bool on) override { return sendChannel < 0 ? VOE_FAILED : CVoiceEngineBase::SetVadStatus(on); }
    int GetVadStatus(bool &on) override { return sendChannel < 0 ? VOE_FAILED : CVoiceEngineBase::GetVadStatus(on); }

    /// Sound that is sent together with the microphone's, or in its place. A Put waits while 4 seconds are queued.
    int StartExternalMic(PcmFormat input, bool mixWithMicrophone, Feed feed);
    void StopExternalMic() { micStream.Stop(); }
    void PutExternalMicData(media::SampleSpan samples) { micStream.Write(samples); }
    void ScaleExternalMic(float scale) { micStream.SetScale(scale); }

    /// Sound that is only played here.
    int StartLocalPlay(PcmFormat input, Feed feed);
    int StartLocalPlay(const std::string &waveFile);
    void StopLocalPlay();
    void PutLocalPlayData(media::SampleSpan samples) { playStream.Write(samples); }
    void ScaleLocalPlay(float scale) { playStream.SetScale(scale); }

private:
    bool AddToCaptured(std::span<std::int16_t> piece) override;
    void SendPacket(int channel, media::ByteSpan packet) override;
    void AddToPlayout(std::span<std::int16_t> piece) override { playStream.MixInto(piece); }
    int DeleteChannel(int channel) override;

    CInStream::CInStreamSink Puller(Feed feed, std::size_t (IVOE_EngineSink::*read)(std::span<std::int16_t>));
    int Play(PcmFormat input, CInStream::CInStreamSink from);

    std::uint32_t localSsrc = 0;
    int sendChannel = -1;
    int playChannel = -1;
    CInStream micStream;
    CInStream playStream;
    std::atomic<bool> keepsMicrophone = true;
};
