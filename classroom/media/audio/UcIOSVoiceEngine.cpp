/*
 * Turns recorded samples into RTP packets for the sink and leaves playing to the player.
 * OnRecordData gathers samples until a packet is full, and SendPacket encodes and delivers it,
 * both on the microphone's thread. Without a microphone from the host, the operations here fail,
 * those for playing included.
 */
#include "classroom/media/audio/UcIOSVoiceEngine.h"

#include "classroom/base/LogWrapper.h"

CUcIOSVoiceEngine::CUcIOSVoiceEngine()
{
    if (microphone)
        microphone->engineSink = this;
    else
        UC_LOG(Error, "CUcIOSVoiceEngine can not create IIOSAudioEngine this=" << this);
}

// The microphone calls this object from its own thread, so it must be stopped before the members
// go.
CUcIOSVoiceEngine::~CUcIOSVoiceEngine() { StopReader(sendChannel); }

int CUcIOSVoiceEngine::CreateWriteChann(int &channel)
{
    if (!microphone)
        return VOE_FAILED;
    const int result = player->CreateWriteChann(channel);
    if (result != 0)
        UC_LOG(Error, "m_pWriterEngine->CreateWriteChann failed this=" << this);
    return result;
}

int CUcIOSVoiceEngine::GetSpeechOutputLevel(int channel, unsigned &level)
{
    return microphone ? player->GetSpeechOutputLevel(channel, level) : VOE_FAILED;
}

int CUcIOSVoiceEngine::ReceivedRTPPacket(int channel, media::ByteSpan bytes)
{
    return microphone ? player->ReceivedRTPPacket(channel, bytes) : VOE_FAILED;
}

int CUcIOSVoiceEngine::CreateReaderChann(int &channel, int, PcmFormat)
{
    if (microphone)
        sendChannel = channel = channelCount++;
    return voeResult(microphone != nullptr);
}

int CUcIOSVoiceEngine::StartReader(int)
{
    // A restart shows no level from the previous recording until new samples arrive.
    inputLevel = 0;
    return voeResult(microphone && microphone->StartSend());
}

int CUcIOSVoiceEngine::PauseReader(int channel, bool paused)
{
    if (!microphone || !paused)
        return StartReader(channel);
    microphone->PauseSend();
    return 0;
}

int CUcIOSVoiceEngine::StopReader(int)
{
    if (microphone)
        microphone->StopSend();
    return voeResult(microphone != nullptr);
}

int CUcIOSVoiceEngine::GetSpeechInputLevel(unsigned &level)
{
    level = inputLevel;
    return voeResult(microphone != nullptr);
}

int CUcIOSVoiceEngine::SetLocalSSRC(std::uint32_t ssrc)
{
    localSsrc = ssrc;
    return voeResult(microphone != nullptr);
}

void CUcIOSVoiceEngine::OnRecordData(media::SampleSpan samples, bool isOrganizer)
{
    if (samples.empty())
        return;
    const int level = media::speechLevel(media::peak(samples));
    // An organizer's silence becomes 2, which the audio engine reports as 20.
    inputLevel = level == 0 && isOrganizer ? 2 : level;
    while (!samples.empty()) {
        // Never takes more than the packet still lacks, so the test for equality below cannot be
        // missed. If a packet held 320 samples, 500 would send one and leave 180 waiting.
        const std::size_t taken = std::min(samples.size(), encoder->packetSamples() - waiting.size());
        waiting.insert(waiting.end(), samples.begin(), samples.begin() + taken);
        samples = samples.subspan(taken);
        if (waiting.size() == encoder->packetSamples())
            SendPacket();
    }
}

void CUcIOSVoiceEngine::SendPacket()
{
    player->CleanCaptured(waiting);
    header.ssrc = localSsrc;
    // Leaves room for the header in front of the payload. OnSendData cuts the packet at the same
    // offset.
    packet.assign(payloadOffset, 0);
    std::ranges::copy(header.bytes(), packet.begin());
    media::append(packet, encoder->Encode(waiting));
    ++header.sequence;
    // Counts samples, so it must come before waiting is cleared. Sequence and timestamp advance
    // even for packets that a muted microphone drops later.
    header.timestamp += waiting.size();
    waiting.clear();
    if (sink)
        sink->OnSendData(sendChannel, packet);
}
