#pragma once

#include "media/H264Decoder.h"
#include "messaging/base/Shared.h"
#include "messaging/calls/pictures/AccessUnitBuilder.h"
#include "platform/base/Conveyor.h"

#include <QImage>

#include <chrono>

class CallRecorder;

/// Makes pictures of the other party's RTP packets: it decodes on one thread, and on another hands them on at an even
/// pace. Without a decoder it shows nothing. One thread at a time brings the packets; any may ask.
class VideoPlayer
{
public:
    /// Called on the player's thread; the picture tells its own size.
    using Render = std::function<void(const QImage &picture)>;

    /// The recorder outlives the player.
    VideoPlayer(Render render, CallRecorder &recorder);

    void Start();
    /// Nothing is rendered once this, or the destructor, has returned.
    void Stop();

    /// A whole datagram, in the order of the sequence numbers. False when it is no RTP packet with a payload.
    bool OnRtpPacket(media::ByteSpan datagram);

    /// Saves the next picture as JPEG; without a path, where the last one went. Then it tells, on the player's thread,
    /// whether that worked.
    using Saved = std::function<void(bool isSaved)>;
    void TakePicture(const QString &path, Saved done = {});

    /// 0 by 0 until the first picture.
    QSize size() const { return decodedSize(); }
    /// The pictures of the last full second.
    int framerate() const;

private:
    using Time = std::chrono::steady_clock::time_point;
    struct Second {
        Time start;
        int pictures = 0, picturesBefore = 0;
    };
    struct Snapshot {
        QString path;
        Saved done = {};
        bool isWanted = false;
    };

    void PutNalu(const media::Bytes &units);
    void DecodeNalu(const media::Bytes &units);
    void show(const QImage &picture);
    void saveIfWanted(const QImage &picture);
    Time nextTurn();

    const Render render;
    CallRecorder &recorder;

    AccessUnitBuilder builder;
    /// They come on their own, and go to the decoder in front of the next picture.
    media::Bytes parameterSets;
    bool hasOverflowed = false;
    std::optional<std::unique_ptr<media::H264Decoder>> decoder;

    Shared<QSize> decodedSize{QSize(0, 0)};
    Shared<Second> second;
    Shared<Snapshot> snapshot;

    Conveyor<QImage> pictures{30};
    Conveyor<media::Bytes> accessUnits{30};
};
