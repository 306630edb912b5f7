#include "classroom/media/video/UcVideoSendChannel.h"

#include "classroom/base/LogWrapper.h"

using namespace media::h264;

namespace {

constexpr int hardwareFrameRate = 20;
// A camera that encodes cannot be slowed down. After so many packets that nobody takes, it goes on from a key frame.
constexpr std::size_t longestHardwareQueue = 100;

} // namespace

void CUcVideoSendChannel::StartSend(int frameRate)
{
    UC_LOG(Info, "CUcVideoSendChannel::StartSend fps (" << frameRate << ") this=" << this);
    settings.frameRate = std::min(unsigned(frameRate), 30u);
    const std::lock_guard lock(mutex);
    if (encoding)
        return;
    queue.RepeatHeader();
    encoding = std::make_unique<CVideoEncoding>(settings, queue);
}

void CUcVideoSendChannel::StopSend()
{
    UC_LOG(Info, "CUcVideoSendChannel::StopSend this=" << this);
    const std::lock_guard lock(mutex);
    encoding.reset();
    queue.Clear();
}

void CUcVideoSendChannel::ForceKeyFrame(bool withSequenceHeader)
{
    UC_LOG(Info, "CUcVideoSendChannel::ForceKeyFrame(" << withSequenceHeader << ") this=" << this);
    const std::lock_guard lock(mutex);
    if (withSequenceHeader)
        queue.RepeatHeader();
    if (encoding)
        encoding->ForceKey();
}

int CUcVideoSendChannel::OnVideoData(const CaptureParam &description, media::ByteSpan frame)
{
    const std::lock_guard lock(mutex);
    if (isH264(description.format))
        PacketRTPPacketBYHARD(description, frame);
    else if (encoding)
        encoding->Offer(description, frame);
    return UC_OK;
}

void CUcVideoSendChannel::PacketRTPPacketBYHARD(const CaptureParam &description, media::ByteSpan stream)
{
    const auto units = splitAtStartCodes(stream);
    if (description.format == VIDEO_FORMAT_H264_SETS) {
        const auto sets = ParameterSets::fromUnits(units);
        if (!sets)
            UC_LOG(Error,
                   "CUcVideoSendChannel::PacketRTPPacketBYHARD, error Invalid dwLength=" << stream.size()
                                                                                         << " this=" << this);
        else if (sets->record() != std::exchange(hardwareRecord, sets->record()))
            queue.RepeatHeader();
        return;
    }
    const int type = units.empty() ? 0 : typeOf(units.front());
    if (type != Slice && type != KeySlice) {
        UC_LOG(Info,
               "CUcVideoSendChannel::PacketRTPPacketBYHARD df=" << type << ",length=" << stream.size()
                                                                << " this=" << this);
        return;
    }
    if (queue.Size() >= longestHardwareQueue)
        queue.Clear();
    media::Bytes frame;
    for (const media::ByteSpan unit : units)
        appendWithLength(frame, unit);
    queue.Add({std::uint16_t(description.width), std::uint16_t(description.height), hardwareFrameRate, settings.qpType,
               hardwareRecord},
              type == KeySlice, frame);
}
