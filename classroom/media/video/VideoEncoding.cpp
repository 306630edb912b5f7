/*
 * Turns offered pictures into packets for the send queue on a worker thread. Offer leaves the
 * picture in a one-place buffer and wakes the thread; EncodeBlock_t checks the queue and the frame
 * clock, takes the picture, readies an encoder of its size and encodes. What EncodeBlock_t returns
 * is the rest before its next run.
 */
#include "classroom/media/video/VideoEncoding.h"

#include "classroom/base/LogWrapper.h"

using namespace std::chrono_literals;

namespace {

constexpr std::size_t fullQueue = 3;
constexpr std::uint32_t longestPause = 5000;

} // namespace

CVideoEncoding::CVideoEncoding(const Settings &settings, CVideoSendQueue &queue) : settings(settings), queue(queue)
{
    statistics.Start("CUcVideoSendChannel stat encode", 60'000);
    thread.emplace([this] { return EncodeBlock_t(); });
}

void CVideoEncoding::Offer(const CaptureParam &description, media::ByteSpan data)
{
    incoming.SetBuffer(description, data);
    thread->Wake();
}

std::chrono::milliseconds CVideoEncoding::EncodeBlock_t()
{
    // Asked before the picture is taken, so that a newer one can still replace it while the queue
    // is full.
    if (queue.Size() >= fullQueue)
        return 30ms;
    const int frameRate = settings.frameRate;
    const std::uint32_t now = GetTickCount(), interval = frameRate > 0 ? 1000 / frameRate : 0;
    const std::uint32_t passed = lastFrame ? now - *lastFrame : interval;
    if (lag + passed < interval)
        return CUCLnxThreadTaskImpl::shortestRest;
    if (!incoming.Swap(frame))
        return CUCLnxThreadTaskImpl::untilWoken;

    // At 25 frames the interval is 40 ms: a frame after 47 ms leaves a lag of 7, and the next is
    // due after 33. Beyond two intervals the lag is dropped, or a burst would follow the gap.
    lag = lag + passed > 2 * interval ? 0 : lag + passed - interval;
    lastFrame = now;
    if (passed > longestPause) {
        // Clear makes the queue refuse frames until a key frame comes, so one is forced with it.
        queue.Clear();
        forceKey = true;
    }
    if (PrepareEncoder())
        Encode(now);
    return CUCLnxThreadTaskImpl::untilWoken;
}

bool CVideoEncoding::PrepareEncoder()
{
    const CaptureParam &picture = frame.description;
    if (encoder && encoder->GetVideoInfo() == media::h264::Size{picture.width, picture.height})
        return true;
    queue.RepeatHeader();
    const codec_param param{
        .cx = picture.width, .cy = picture.height, .m_iInColorFormat = picture.format, .m_iQP = settings.qpType};
    if (encoder.emplace(CUcVideoCodec::Mode::Encoder).Init(param) != UC_OK)
        encoder.reset();
    return encoder.has_value();
}

void CVideoEncoding::Encode(std::uint32_t now)
{
    const auto [width, height] = encoder->GetVideoInfo();
    // lastKey moves only when a key frame comes out, so once the limit has passed, each frame asks
    // again until one does.
    if (forceKey.exchange(false) || now - lastKey > (width <= 640 ? 7000 : 14000))
        encoder->ForceKey();
    const auto encoded = encoder->EncodeFrame(frame.data);
    if (!encoded)
        return;
    media::Bytes record;
    if (encoded->key) {
        UC_LOG(Info,
               "CUcVideoSendChannel::SendVideoData, Key Frame dwrtptimestamp " << now - lastKey << " this=" << this);
        lastKey = now;
        record = encoder->GetAvgData();
    }
    statistics.Count();
    queue.Add({std::uint16_t(width), std::uint16_t(height), settings.frameRate, settings.qpType, record}, encoded->key,
              encoded->data);
}
