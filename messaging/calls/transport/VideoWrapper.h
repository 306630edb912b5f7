#pragma once

#include "messaging/calls/pictures/VideoPlayer.h"
#include "messaging/calls/pictures/X264Codec.h"
#include "messaging/calls/sockets/BitrateMeter.h"
#include "messaging/calls/sockets/MediaLink.h"
#include "messaging/calls/wire/Packetizer.h"
#include "messaging/calls/wire/ReorderBuffer.h"

/// The video of one call: the own pictures go through the encoder and out as RTP, the other side's packets are put in
/// order for the player, and probes measure the way. It is made and ended on the thread that reads its socket; any
/// thread may ask it the rest.
class VideoWrapper
{
public:
    struct Options {
        MediaRoute route;
        QSize size;
        int bitrate;
        VideoPlayer::Render render;
        /// Both outlive the video.
        CallRecorder &recorder;
        const std::atomic<bool> &isAdaptive;
    };

    /// Null when there is no socket.
    static std::unique_ptr<VideoWrapper> StartVideo(const Options &options, KeptSockets &kept);

    /// Dropped while the video is paused or the relay does not know it.
    void DeliverYUV(media::Picture picture);
    void SetVideoEncodeFlag(bool sending) { encodes = sending; }
    void TakeRemotePicture(const QString &path, VideoPlayer::Saved done) { player.TakePicture(path, std::move(done)); }

    /// Half the way there and back, in milliseconds.
    int GetVideoTimedelay() const { return delay; }
    int GetVideoFramerate() const { return player.framerate(); }
    int GetVideoLostcnt() const { return lossCount; }
    int GetVideoWidth() const { return player.size().width(); }
    int GetVideoHeight() const { return player.size().height(); }
    int GetVideoRemoteBitrate() const { return received.kilobits(); }
    int GetVideoLocalBitrate() const { return sent.kilobits(); }

private:
    explicit VideoWrapper(const Options &options);

    void SendVideoData(media::ByteSpan unit, bool isLastOfPicture);
    void RecvProc(media::ByteSpan datagram);
    void takeProbe(const video::Probe &probe, media::ByteSpan datagram);
    void QosProc();
    void everySecond(int second);
    void adapt();

    MediaLink link;
    video::Packetizer packetizer;
    video::ReorderBuffer incoming;
    Alarm nextSecond, nextMending;

    const std::atomic<bool> &isAdaptive;
    const std::uint32_t probeId;
    unsigned ownEchoes = 0, peerProbes = 0;
    BitrateMeter sent, received;
    std::atomic<int> delay = 0, lossCount = 0;
    std::atomic<bool> encodes = true;

    // Last, so that their threads end first.
    VideoPlayer player;
    X264Codec encoder;
};
