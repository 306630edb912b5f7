#pragma once

#include "media/RtpHeader.h"
#include "media/VoiceProcessor.h"
#include "messaging/calls/sockets/BitrateMeter.h"
#include "messaging/calls/sockets/MediaLink.h"
#include "messaging/calls/voice/CallSound.h"
#include "messaging/calls/voice/OpusCodec.h"

#include <mutex>

/// The voice of one call: Opus over RTP, freed of the speaker's echo on the way out and evened by a jitter buffer on
/// the way in. It is made and ended on the thread that reads its socket; any thread may ask it the rest.
class VoeClient
{
public:
    static constexpr std::uint8_t payloadType = 120;

    /// Listening and playing, but not yet sending. Null when there is no engine or no socket.
    static std::unique_ptr<VoeClient> Register(const MediaRoute &route, KeptSockets &kept, CallSound &sound,
                                               const CallSound::Failed &failed);

    void FullDuplexSpeech() { isSending = true; }
    /// Mutes the own voice.
    void Stop() { isSending = false; }

    /// Of the own voice, 0 to 9.
    int GetAudioLevel() const { return level; }
    /// In kbit/s, with the RTP headers. These alone are more than 4, so a quiet voice is not taken for a bad network.
    int GetLocalBitrate() const { return sent.kilobits(); }
    int GetRemoteBitrate() const { return received.kilobits(); }
    bool NetworkDisconnected() const;

private:
    VoeClient(const MediaRoute &route, int soundDelayMs);

    bool createEngine();
    void hear(media::SampleSpan piece);
    void sendFrame();
    void receive(media::ByteSpan datagram);
    void play(std::span<std::int16_t> piece);
    void everySecond();

    MediaLink link;
    Alarm nextSecond;
    BitrateMeter sent, received;
    std::atomic<Clock::Duration> lastSignOfLife = Clock::now();
    std::atomic<bool> isSending = false;
    std::atomic<int> level = 0;

    const std::chrono::milliseconds soundDelay;
    const std::uint32_t ssrc;
    std::unique_ptr<media::VoiceProcessor> processor;

    // The microphone's.
    std::unique_ptr<VoiceEncoder> encoder;
    media::Samples frame;
    media::RtpHeader header;
    int recentPeak = 0;

    std::mutex jitterLock;
    std::optional<media::JitterBuffer> jitterBuffer;

    // Last, so that they end first.
    CallSound::Device speaker, microphone;
};
