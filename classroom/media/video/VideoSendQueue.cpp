/*
 * Puts an RTP header before each encoded frame and keeps the packets until the sink accepts them.
 * Add and OnTimer may run on different threads; the mutex guards what they share and is released
 * while the sink runs. A refusal ends the round, and the same packet is tried at the next tick.
 */
#include "classroom/media/video/VideoSendQueue.h"

#include "classroom/base/RelativeTimeStamp.h"
#include "media/RtpHeader.h"

#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::uint8_t h264PayloadType = 98;

} // namespace

CVideoSendQueue::CVideoSendQueue(IUcSendChannelSink sink) : sink(std::move(sink))
{
    statistics.Start("CUcVideoSendChannel stat send", 60'000);
    timer.Schedule(50ms, 0, [this] { OnTimer(); });
}

void CVideoSendQueue::SetSrcId(std::uint32_t srcId)
{
    const std::lock_guard lock(mutex);
    ssrc = srcId;
}

void CVideoSendQueue::RepeatHeader()
{
    const std::lock_guard lock(mutex);
    m_bInitAvg = false;
}

void CVideoSendQueue::Add(const SequenceHeader &header, bool key, media::ByteSpan frame)
{
    const std::lock_guard lock(mutex);
    keySent = keySent || key;
    // Frames dropped here use up no sequence number, so they leave no gap in the numbering.
    if (!keySent)
        return;
    if (key && !std::exchange(m_bInitAvg, true))
        packets.push_back({VIDEO_DATA_SEQUENCE_HEADER, header.Write()});
    const media::RtpHeader rtp{.payloadType = h264PayloadType,
                               .sequence = sequence++,
                               .timestamp = CRelativeTimeStamp::GetRelativeTimestamp(),
                               .ssrc = ssrc};
    packets.push_back({key ? VIDEO_DATA_KEY_FRAME : VIDEO_DATA_FRAME, CDataPackage(media::asText(rtp.bytes()))});
    packets.back().data.Append(CDataPackage(media::asText(frame)));
}

std::size_t CVideoSendQueue::Size() const
{
    const std::lock_guard lock(mutex);
    return packets.size();
}

void CVideoSendQueue::Clear()
{
    const std::lock_guard lock(mutex);
    // A header still waiting is lost with the rest, so the next key frame must bring it again; one
    // already sent need not be repeated.
    for (const Packet &packet : packets)
        m_bInitAvg = m_bInitAvg && packet.type != VIDEO_DATA_SEQUENCE_HEADER;
    packets.clear();
    keySent = false;
    ++clearings;
}

// A packet stays at the head until the sink has taken it.
void CVideoSendQueue::OnTimer()
{
    std::unique_lock lock(mutex);
    while (!packets.empty()) {
        const Packet packet = packets.front();
        const unsigned before = clearings;
        lock.unlock();
        if (sink(packet.type, packet.data) != 0)
            return;
        statistics.Count();
        lock.lock();
        // After a Clear during the sink's call the deque is empty or starts with another packet,
        // which must not be removed in place of the one sent.
        if (clearings == before)
            packets.pop_front();
    }
}
