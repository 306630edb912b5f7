/*
 * Gathers microphone pieces into Opus frames and sends them as RTP, while arriving voice waits in
 * a jitter buffer until the speaker asks for it. The device callbacks may run on threads of their
 * own: hear posts its packets to the link's thread, and jitterLock guards the buffer between
 * receive and play. Register creates the engine and opens the link before the devices, since their
 * callbacks use both at once. A report goes out every second, muted or not.
 */
#include "messaging/calls/voice/VoeClient.h"

#include "platform/base/Module.h"

#include <QRandomGenerator>

using namespace std::chrono_literals;

namespace {

// 48000 / 50 is 960 samples, or 20 ms, so two pieces of 480 fill a frame.
constexpr std::size_t frameSize = CallSound::rate / 50;
constexpr auto longestSilence = 5s;
// Long enough for the packet behind a lost one to come, which mends it.
constexpr auto jitterMargin = 30ms;
constexpr std::uint8_t senderReport = 200, receiverReport = 201;

std::uint32_t anyNumber() { return QRandomGenerator::global()->generate(); }

template <typename Factory>
auto fromOpus(const char *name)
{
    const auto make = modules::function<Factory>("messaging_calls_voice_opus", name);
    return std::unique_ptr<std::remove_pointer_t<decltype(make(0))>>(make ? make(CallSound::rate) : nullptr);
}

// RTCP shares the socket. Its least packet is how a muted party says that it is still there.
media::Bytes emptyReport(std::uint32_t ssrc)
{
    // Version 2 with no report blocks. The length field counts 32-bit words less one, so 1 stands
    // for the eight bytes of header and ssrc.
    media::Bytes report{0x80, receiverReport, 0, 1};
    media::appendBigEndian(report, ssrc, 4);
    return report;
}

bool isReport(media::ByteSpan datagram)
{
    return datagram.size() >= 8 && datagram[0] >> 6 == 2
        && (datagram[1] == senderReport || datagram[1] == receiverReport);
}

}

VoeClient::VoeClient(const MediaRoute &route, int soundDelayMs)
    : link(route, MediaLink::Heartbeat::Checked, [this](media::ByteSpan datagram) { receive(datagram); }),
      soundDelay(soundDelayMs), ssrc(anyNumber()), header{.marker = true,
                                                          .payloadType = payloadType,
                                                          .sequence = std::uint16_t(anyNumber()),
                                                          .timestamp = anyNumber() / 4,
                                                          .ssrc = ssrc}
{
}

std::unique_ptr<VoeClient> VoeClient::Register(const MediaRoute &route, KeptSockets &kept, CallSound &sound,
                                               const CallSound::Failed &failed)
{
    std::unique_ptr<VoeClient> client(new VoeClient(route, sound.delayMs()));
    if (!client->createEngine() || !client->link.open(kept))
        return nullptr;
    client->speaker = sound.openSpeaker(std::bind_front(&VoeClient::play, client.get()), failed);
    client->microphone = sound.openMicrophone(std::bind_front(&VoeClient::hear, client.get()), failed);
    client->everySecond();
    return client;
}

bool VoeClient::createEngine()
{
    auto decoder = fromOpus<decltype(newOpusDecoder)>("newOpusDecoder");
    encoder = fromOpus<decltype(newOpusEncoder)>("newOpusEncoder");
    processor = media::VoiceProcessor::create(CallSound::rate);
    if (!decoder || !encoder || !processor)
        return false;
    processor->configure({.cancelEcho = true, .gain = media::VoiceProcessor::Gain::Fixed});
    jitterBuffer.emplace(std::move(decoder), jitterMargin);
    return true;
}

// The microphone stays open while the voice is muted: the echo canceller and the time stamps keep their step.
void VoeClient::hear(media::SampleSpan piece)
{
    frame.insert(frame.end(), piece.begin(), piece.end());
    // Only the newest piece is cleaned, because the earlier one in the frame had its turn when it
    // came.
    processor->clean(std::span(frame).last(piece.size()), soundDelay);
    if (frame.size() < frameSize)
        return;
    const bool sends = isSending;
    // The peak falls by a quarter per frame at most: after 8000, silence gives 6000 and then 4500,
    // so the level sinks gently. Muting drops it to zero at once.
    recentPeak = sends ? std::max(media::peak(frame), recentPeak * 3 / 4) : 0;
    level = media::speechLevel(recentPeak);
    if (sends)
        sendFrame();
    // A muted frame sets the marker for the next one, so the first frame after a pause carries it.
    // The time stamp moves on by 960 even when nothing was sent, which keeps the pause at its true
    // length for the receiver.
    header.marker = !sends;
    header.timestamp += frame.size();
    frame.clear();
}

void VoeClient::sendFrame()
{
    const media::Bytes payload = encoder->encode(frame);
    if (payload.empty())
        return;
    link.post([this, packet = header.packetWith(payload)] {
        link.send(packet);
        sent.count(packet.size());
    });
    // Counts only packets handed to the link, so a muted stretch or a failed encoding does not
    // look like loss to the other side.
    ++header.sequence;
}

void VoeClient::receive(media::ByteSpan datagram)
{
    const auto packet = media::RtpPacket::read(datagram);
    const bool isVoice = packet && packet->header.payloadType == payloadType;
    // Reports count as well as voice, so a muted party does not seem gone; NetworkDisconnected
    // turns true after more than five seconds without either.
    if (isVoice || isReport(datagram))
        lastSignOfLife = Clock::now();
    if (!isVoice)
        return;
    received.count(datagram.size());
    const std::scoped_lock lock(jitterLock);
    jitterBuffer->put(packet->header.timestamp, packet->payload);
}

void VoeClient::play(std::span<std::int16_t> piece)
{
    {
        const std::scoped_lock lock(jitterLock);
        jitterBuffer->read(piece);
    }
    // Done after the lock is released, so that receive need not wait for the processor.
    processor->played(piece);
}

void VoeClient::everySecond()
{
    link.send(emptyReport(ssrc));
    sent.endStretch();
    received.endStretch();
    nextSecond.set(1s, [this] { everySecond(); });
}

bool VoeClient::NetworkDisconnected() const { return Clock::now() - lastSignOfLife.load() > longestSilence; }
