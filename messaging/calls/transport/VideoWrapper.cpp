/*
 * Runs pictures both ways over one MediaLink. DeliverYUV feeds the encoder, whose units return
 * through SendVideoData and are packetized on the link's thread; RecvProc sorts arriving datagrams
 * into probes, resend requests and video packets, which reach the player through the reorder
 * buffer. Beside this, everySecond sends probes and adapts the bitrate, and QosProc repeats for as
 * long as there are gaps. The encoder and the player start only once the link is open.
 */
#include "messaging/calls/transport/VideoWrapper.h"

#include "messaging/base/CPLogServer.h"

#include <QRandomGenerator>

using namespace std::chrono_literals;

namespace {

constexpr int probesPerSecond = 20, secondsBetweenAdaptations = 5;
constexpr auto mendingInterval = 20ms;

std::uint32_t anyNumber() { return QRandomGenerator::global()->generate(); }

std::uint32_t GetTickMs() { return std::uint32_t(Clock::now().count()); }

}

VideoWrapper::VideoWrapper(const Options &options)
    : link(options.route, MediaLink::Heartbeat::Plain, std::bind_front(&VideoWrapper::RecvProc, this)),
      packetizer(anyNumber(), std::uint16_t(anyNumber()), [this](media::ByteSpan packet) { link.send(packet); }),
      incoming([this](media::ByteSpan packet) { player.OnRtpPacket(packet); },
               [this](const video::ResendRequest &request) { link.send(request.bytes()); }),
      isAdaptive(options.isAdaptive), probeId(anyNumber()), player(options.render, options.recorder),
      encoder(options.size.width(), options.size.height(), options.bitrate,
              std::bind_front(&VideoWrapper::SendVideoData, this))
{
}

std::unique_ptr<VideoWrapper> VideoWrapper::StartVideo(const Options &options, KeptSockets &kept)
{
    std::unique_ptr<VideoWrapper> video(new VideoWrapper(options));
    if (!video->link.open(kept))
        return nullptr;
    video->encoder.Start();
    video->player.Start();
    video->everySecond(0);
    return video;
}

void VideoWrapper::DeliverYUV(media::Picture picture)
{
    if (encodes && link.isReady())
        encoder.PutYUV(std::move(picture));
}

// On the encoder's thread.
void VideoWrapper::SendVideoData(media::ByteSpan unit, bool isLastOfPicture)
{
    // The work runs after this call has returned, so it carries its own copy of the unit. Posting
    // it also keeps the packetizer on one thread, because RecvProc asks it to resend there.
    link.post([this, isLastOfPicture, unit = media::Bytes(unit.begin(), unit.end())] {
        if (link.isReady())
            packetizer.SendNalu(unit, isLastOfPicture);
        sent.count(unit.size());
    });
}

void VideoWrapper::RecvProc(media::ByteSpan datagram)
{
    if (const auto probe = video::Probe::read(datagram)) {
        takeProbe(*probe, datagram);
    } else if (const auto request = video::ResendRequest::read(datagram)) {
        packetizer.resend(*request);
    } else if (incoming.put(datagram, Clock::now())) {
        received.count(datagram.size());
        lossCount = incoming.lossCount();
        // QosProc sets its own alarm again while a gap remains, so a new chain begins only when
        // none is waiting.
        if (incoming.hasGap() && !nextMending.isSet())
            nextMending.set(mendingInterval, [this] { QosProc(); });
    }
}

void VideoWrapper::takeProbe(const video::Probe &probe, media::ByteSpan datagram)
{
    // The own id means that the other side has echoed the probe: sent at tick 1000 and back at
    // 1080, it gives a delay of 40. A probe with another id is the peer's and goes back unchanged,
    // so that the peer can measure likewise.
    if (probe.id == probeId) {
        ++ownEchoes;
        delay = int((GetTickMs() - probe.tick) / 2);
    } else {
        ++peerProbes;
        link.send(datagram);
    }
}

void VideoWrapper::QosProc()
{
    incoming.mendGaps(Clock::now(), Clock::Duration(delay));
    if (incoming.hasGap())
        nextMending.set(mendingInterval, [this] { QosProc(); });
}

void VideoWrapper::everySecond(int second)
{
    // Adapting comes before this second's probes: at second 5, the turns 0 to 4 have sent 100, and
    // ownEchoes comes near that when little is lost.
    if (second > 0 && second % secondsBetweenAdaptations == 0)
        adapt();
    const media::Bytes probe = video::Probe{probeId, GetTickMs()}.bytes();
    for (int count = 0; count < probesPerSecond; ++count)
        link.send(probe);
    sent.endStretch();
    received.endStretch();
    nextSecond.set(1s, [=, this] { everySecond(second + 1); });
}

void VideoWrapper::adapt()
{
    qCDebug(chirpaTrace, "video tscnt:%u,direct video ts cnt:%u,delay:%d", ownEchoes, peerProbes, delay.load());
    if (ownEchoes == 0)
        qCInfo(chirpa, "network is disconnected");
    // Both counters return to zero even when the bitrate is not adaptive, so that each decision
    // rests on its own five seconds.
    const auto step = video::adaptation(std::exchange(ownEchoes, 0), std::exchange(peerProbes, 0), delay);
    if (isAdaptive && step != video::Adaptation::Keep)
        encoder.AdjustBitrate(step == video::Adaptation::Raise);
}
