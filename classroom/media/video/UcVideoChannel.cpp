#include "classroom/media/video/UcVideoChannel.h"

#include "classroom/base/EngineClock.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/media/video/SequenceHeader.h"

using namespace media::h264;

namespace {

constexpr std::size_t longestBacklog = 10;
constexpr std::size_t mostPackets = 1000; // more than a newcomer gets at once

} // namespace

CUcVideoChannel::CUcVideoChannel(std::int64_t userId, IRenderer &renderer) : userId(userId), renderer(&renderer)
{
    UC_LOG(Info, "CUcVideoChannel::CUcVideoChannel(" << userId << ") this=" << this);
    statistics.Start("video_channel " + std::to_string(std::int32_t(userId)), 10'000);
}

void CUcVideoChannel::VideoData(VideoDataType type, const CDataPackage &package)
{
    Packet packet{type, package.FlattenPackage()};
    const auto header = media::RtpHeader::read(media::asBytes(packet.data));
    if (type != VIDEO_DATA_SEQUENCE_HEADER && !(header && (type == VIDEO_DATA_KEY_FRAME || type == VIDEO_DATA_FRAME)))
        return;
    statistics.Count();

    const std::lock_guard lock(mutex);
    if (type == VIDEO_DATA_SEQUENCE_HEADER)
        pacer.OnSequenceHeader();
    else
        pacer.OnReceived(header->timestamp);
    if (type != VIDEO_DATA_FRAME && packets.size() > longestBacklog)
        std::erase_if(packets, [](const Packet &old) { return old.type != VIDEO_DATA_SEQUENCE_HEADER; });
    if (packets.size() >= mostPackets)
        KeepOnlyNewestHeader();
    packets.push_back(std::move(packet));
}

// For a sender that is faster than any decoder. The gap in the numbers makes the picture go on from a key frame.
void CUcVideoChannel::KeepOnlyNewestHeader()
{
    std::erase_if(packets, [](const Packet &old) { return old.type != VIDEO_DATA_SEQUENCE_HEADER; });
    if (!packets.empty())
        packets.erase(packets.begin(), packets.end() - 1);
}

bool CUcVideoChannel::OnDecode()
{
    const std::lock_guard running(stepMutex);
    if (const auto step = renderer ? NextStep() : std::nullopt) {
        const media::ByteSpan bytes = media::asBytes(step->packet.data);
        const bool key = step->packet.type == VIDEO_DATA_KEY_FRAME;
        if (step->packet.type == VIDEO_DATA_SEQUENCE_HEADER)
            TakeSequenceHeader(bytes);
        else if (step->hardware)
            PassOn(key, CRTPPacket::Read(bytes)->payload);
        else
            Decode(key, CRTPPacket::Read(bytes)->payload, step->shown);
    }
    const std::lock_guard lock(mutex);
    return !packets.empty();
}

void CUcVideoChannel::SetHardDecoder(bool on)
{
    UC_LOG(Info, "CUcVideoChannel::SetHardDecoder,bEnable=" << on << " this=" << this);
    const std::lock_guard lock(mutex);
    m_bHardDecoder = on;
    waitsForKey = true;
}

CUcVideoChannel::Info CUcVideoChannel::GetInfo() const
{
    const std::lock_guard lock(mutex);
    return info;
}

void CUcVideoChannel::Close()
{
    const std::lock_guard running(stepMutex);
    renderer = nullptr;
}

// Takes the oldest packet out, unless it is held; nothing for one that is dropped.
std::optional<CUcVideoChannel::Step> CUcVideoChannel::NextStep()
{
    const std::lock_guard lock(mutex);
    if (packets.empty())
        return std::nullopt;
    Step step{std::move(packets.front()), true, m_bHardDecoder};
    packets.pop_front();
    if (step.packet.type == VIDEO_DATA_SEQUENCE_HEADER)
        return step;

    const CRTPPacket frame = *CRTPPacket::Read(media::asBytes(step.packet.data));
    const bool key = step.packet.type == VIDEO_DATA_KEY_FRAME;
    if (!IsInOrder(key, frame.header.sequence))
        return std::nullopt;
    const auto verdict = pacer.Judge(key, frame.header.timestamp, GetTickCount(), packets.size());
    if (verdict == CFramePacer::Verdict::Hold) {
        packets.push_front(std::move(step.packet));
        return std::nullopt;
    }
    if (frame.payload.empty())
        return std::nullopt;
    lastSequence = frame.header.sequence;
    step.shown = verdict == CFramePacer::Verdict::Show;
    return step;
}

bool CUcVideoChannel::IsInOrder(bool key, std::uint16_t sequence)
{
    waitsForKey = waitsForKey && !key;
    const std::uint16_t expected = lastSequence + 1;
    if (key || waitsForKey || sequence == expected)
        return !waitsForKey;
    UC_LOG(Error,
           "video recv CUcVideoChannel::OnDecode() user " << userId << " expect " << expected << " but recv "
                                                          << sequence << " this=" << this);
    return false;
}

void CUcVideoChannel::TakeSequenceHeader(media::ByteSpan packet)
{
    UC_LOG(Info, "video recv CUcVideoChannel::OnDecode() user " << userId << "recv  avg this=" << this);
    const auto header = SequenceHeader::Read(packet);
    UC_CHECK(header, );
    decoder.Init({.cx = header->width, .cy = header->height, .m_iOuColorFormat = VIDEO_FORMAT_I420});
    decoder.SetAvgData(header->record);
    const auto sets = ParameterSets::fromRecord(header->record);
    parameterSets = sets ? sets->withStartCodes() : media::Bytes();

    const auto [width, height] = decoder.GetVideoInfo();
    const std::lock_guard lock(mutex);
    const float ratio = header->height ? float(header->width) / header->height : info.m_VideoParam.displayRatio;
    info = {header->qpType, header->frameRate, {width, height, VIDEO_FORMAT_I420, ratio}};
}

void CUcVideoChannel::Decode(bool key, media::ByteSpan frame, bool shown)
{
    DecodedPicture picture;
    if (decoder.DecodeFrame(frame, key, picture) != UC_OK || picture.data.empty())
        return;
    const RenderParam description = Describe(picture.shape);
    if (shown)
        renderer->Render(description, picture.data);
}

// Only the last unit of a frame is passed on: its slice.
void CUcVideoChannel::PassOn(bool key, media::ByteSpan frame)
{
    const auto units = splitAtLengths(frame);
    UC_CHECK(units && !units->empty(), );
    if (key && parameterSets.empty()) { // it was under way before we asked for the video; the next one has its header
        const std::lock_guard lock(mutex);
        waitsForKey = true;
        return;
    }
    hardwareFrame.assign(parameterSets.begin(), key ? parameterSets.end() : parameterSets.begin());
    appendWithStartCode(hardwareFrame, units->back());
    const RenderParam known = GetInfo().m_VideoParam;
    renderer->Render(Describe({known.width, known.height, key ? VIDEO_FORMAT_H264_KEY : VIDEO_FORMAT_H264_FRAME}),
                     hardwareFrame);
}

RenderParam CUcVideoChannel::Describe(const FrameShape &shape)
{
    const std::lock_guard lock(mutex);
    info.m_VideoParam = {shape.width, shape.height, shape.format, info.m_VideoParam.displayRatio};
    return info.m_VideoParam;
}
