/*
 * Adds two streams of application sound to the voice engine: AddToCaptured mixes micStream into
 * what is sent, AddToPlayout mixes playStream into what is heard. A stream gets its sound from Put
 * calls or from a function it calls itself, which Puller or the wave file's player supplies.
 * playChannel is made once, then started and stopped with the local sound; sendChannel is the
 * reader channel made last, or -1 without one.
 */
#include "classroom/media/voice/VOE_Engine.h"

#include "classroom/media/voice/waveFile.h"

#include <fstream>

CVOE_Engine::CVOE_Engine() : CVoiceEngineBase(AudioDeviceModule::Create())
{
    SetPlayoutDevice(0, {});
    SetRecordingDevice(0, {});
    SetEcStatus(true);
    CreateWriteChann(playChannel);
}

CVOE_Engine::~CVOE_Engine()
{
    // Stopping the streams frees writers that wait in a Put. Terminate follows while the overrides
    // can still be called; in the base's destructor they no longer could.
    StopExternalMic();
    StopLocalPlay();
    Terminate();
}

int CVOE_Engine::CreateReaderChann(int &channel, int payloadType, PcmFormat format)
{
    if (CreateChannelWithCodec(channel, payloadType, format) != 0)
        return VOE_FAILED;
    sendChannel = channel;
    return SetSSRC(sendChannel, localSsrc);
}

int CVOE_Engine::SetLocalSSRC(std::uint32_t ssrc)
{
    localSsrc = ssrc;
    // Without a send channel the number is kept for CreateReaderChann to apply.
    return sendChannel < 0 ? 0 : SetSSRC(sendChannel, ssrc);
}

int CVOE_Engine::StartExternalMic(PcmFormat input, bool mixWithMicrophone, Feed feed)
{
    keepsMicrophone = mixWithMicrophone;
    return voeResult(micStream.Start(input, Puller(feed, &IVOE_EngineSink::ReadMicData)));
}

int CVOE_Engine::StartLocalPlay(PcmFormat input, Feed feed)
{
    return Play(input, Puller(feed, &IVOE_EngineSink::ReadPlayData));
}

int CVOE_Engine::StartLocalPlay(const std::string &waveFile)
{
    std::ifstream file(waveFile, std::ios::binary);
    auto sound = ReadWave(std::string(std::istreambuf_iterator(file), {}));
    if (!sound)
        return VOE_FAILED;
    return Play(sound->format, [samples = std::move(sound->samples), at = std::size_t()](auto out) mutable {
        // A file of 4000 samples at 16 kHz mono is given out as 1600, 1600 and 800, then 0 for as
        // long as the stream runs.
        const std::size_t count = std::min(out.size(), samples.size() - at);
        std::copy_n(samples.begin() + at, count, out.begin());
        at += count;
        return count;
    });
}

void CVOE_Engine::StopLocalPlay()
{
    playStream.Stop();
    StopWriter(playChannel);
}

bool CVOE_Engine::AddToCaptured(std::span<std::int16_t> piece)
{
    if (!micStream.IsRunning())
        return false;
    if (!keepsMicrophone)
        std::ranges::fill(piece, 0);
    micStream.MixInto(piece);
    return true;
}

void CVOE_Engine::SendPacket(int channel, media::ByteSpan packet)
{
    if (sink)
        sink->OnSendData(channel, packet);
}

int CVOE_Engine::DeleteChannel(int channel)
{
    if (channel == sendChannel)
        sendChannel = -1;
    return CVoiceEngineBase::DeleteChannel(channel);
}

CInStream::CInStreamSink CVOE_Engine::Puller(Feed feed, std::size_t (IVOE_EngineSink::*read)(std::span<std::int16_t>))
{
    if (feed == Feed::Push)
        return {};
    return [this, read](std::span<std::int16_t> out) { return sink ? (sink->*read)(out) : 0; };
}

int CVOE_Engine::Play(PcmFormat input, CInStream::CInStreamSink from)
{
    if (playStream.Start(input, std::move(from)) && StartWriter(playChannel) == 0)
        return 0;
    // Reached for an unknown format as well as for a channel that does not start; in the second
    // case the stream is already running.
    StopLocalPlay();
    return VOE_FAILED;
}
