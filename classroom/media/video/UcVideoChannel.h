#pragma once

#include "classroom/media/codec/UcVideoCodec.h"
#include "classroom/media/common/FrameStatistics.h"
#include "classroom/media/common/RTPPacket.h"
#include "classroom/media/video/FramePacer.h"
#include "classroom/media/video/videoInterfaces.h"

#include <deque>
#include <mutex>

/// The video of one other user, from its packets to its renderer. After a gap nothing is shown until a key frame.
/// OnDecode belongs to one decoding thread, everything else to the engine's main thread.
class CUcVideoChannel
{
public:
    struct Info {
        int qpType = 0;
        int frameRate = 25;
        RenderParam m_VideoParam;
    };

    CUcVideoChannel(std::int64_t userId, IRenderer &renderer);

    void VideoData(VideoDataType type, const CDataPackage &packet);
    /// Works on the oldest packet, unless its time has not come. True while packets wait.
    bool OnDecode();
    /// From the next key frame on the renderer gets H.264 with start codes, and decodes it itself.
    void SetHardDecoder(bool on);
    Info GetInfo() const;
    /// Waits for a running OnDecode; after that the renderer is left alone.
    void Close();

private:
    struct Packet {
        VideoDataType type;
        std::string data;
    };

    struct Step {
        Packet packet;
        bool shown = true;
        bool hardware = false;
    };

    void KeepOnlyNewestHeader();
    std::optional<Step> NextStep();
    bool IsInOrder(bool key, std::uint16_t sequence);
    void TakeSequenceHeader(media::ByteSpan packet);
    void Decode(bool key, media::ByteSpan frame, bool shown);
    void PassOn(bool key, media::ByteSpan frame);
    RenderParam Describe(const FrameShape &shape);

    const std::int64_t userId;
    CFrameStatistics statistics;

    mutable std::mutex mutex;
    std::deque<Packet> packets;
    CFramePacer pacer;
    Info info;
    bool m_bHardDecoder = false;
    bool waitsForKey = true;
    std::uint16_t lastSequence = 0;

    std::recursive_mutex stepMutex; // a renderer may close its own channel
    IRenderer *renderer;
    CUcVideoCodec decoder{CUcVideoCodec::Mode::Decoder};
    media::Bytes parameterSets; // with start codes
    media::Bytes hardwareFrame;
};
