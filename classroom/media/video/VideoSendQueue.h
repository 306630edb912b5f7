#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/media/common/FrameStatistics.h"
#include "classroom/media/video/SequenceHeader.h"
#include "classroom/media/video/videoInterfaces.h"

#include <deque>
#include <mutex>

/// Not 0: the packet is offered again later.
using IUcSendChannelSink = std::function<int(VideoDataType, const CDataPackage &)>;

/// Makes packets of encoded frames, on any thread, and hands them to the sink every 50 ms on the thread that made it.
class CVideoSendQueue
{
public:
    explicit CVideoSendQueue(IUcSendChannelSink sink);

    void SetSrcId(std::uint32_t srcId);
    /// The next key frame goes out behind its sequence header.
    void RepeatHeader();
    /// Before the first key frame, and after Clear, other frames are of no use to anybody and are dropped.
    void Add(const SequenceHeader &header, bool key, media::ByteSpan frame);
    std::size_t Size() const;
    void Clear();

private:
    struct Packet {
        VideoDataType type;
        CDataPackage data;
    };

    void OnTimer();

    const IUcSendChannelSink sink;
    CFrameStatistics statistics;
    mutable std::mutex mutex;
    std::deque<Packet> packets;
    unsigned clearings = 0;
    std::uint16_t sequence = 0;
    std::uint32_t ssrc = 0;
    bool m_bInitAvg = false;
    bool keySent = false;
    CTimerWrapper timer;
};
