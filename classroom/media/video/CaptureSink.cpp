/*
 * Runs one camera and passes its frames on. They enter at OnVideoData: H.264 goes straight to
 * Deliver, while other formats become I420 in ToI420, get the wanted size from the scaler and then
 * go out. The mutex guards the parameters, the widescreen mark and the consumers, which may change
 * while frames arrive; the buffer and the converters are used by the camera's thread alone and
 * need no lock.
 */
#include "classroom/media/video/CaptureSink.h"

#include <algorithm>
#include <utility>

bool CaptureSink::Run(const std::string &uniqueName, const CaptureParam &deviceParam, const CaptureParam &wanted)
{
    // Fewer frames need no restart: while 30 a second are running, a wish for 15 changes nothing,
    // and `param` keeps the 30.
    if (running && wanted.width == param.width && wanted.height == param.height && wanted.frameRate <= param.frameRate
        && wanted.qpType == param.qpType)
        return true;
    Stop();
    std::unique_lock lock(mutex);
    param = wanted;
    // Unlocked before the camera starts, since a frame that comes in meanwhile needs this mutex in
    // Output.
    lock.unlock();
    m_pVideoOperate->SetDeviceParam(deviceParam);
    running = m_pVideoOperate->StartCapture(*this, uniqueName, wanted.width, wanted.height, wanted.frameRate) == 0;
    return running;
}

void CaptureSink::Stop()
{
    // The mark is cleared in the same step, so a repeated Stop does not reach the camera.
    if (std::exchange(running, false))
        m_pVideoOperate->StopCapture();
}

void CaptureSink::SetWidescreen(bool on)
{
    const std::lock_guard lock(mutex);
    widescreen = on;
}

void CaptureSink::AddExternalSink(IVideoDataSink &consumer)
{
    const std::lock_guard lock(mutex);
    if (!std::ranges::count(consumers, &consumer))
        consumers.push_back(&consumer);
}

std::size_t CaptureSink::RemoveExternalSink(IVideoDataSink &consumer)
{
    const std::lock_guard lock(mutex);
    std::erase(consumers, &consumer);
    return consumers.size();
}

int CaptureSink::OnVideoData(const CaptureParam &description, media::ByteSpan frame)
{
    if (isH264(description.format)) {
        Deliver(description, frame);
        return UC_OK;
    }
    // One copy serves the whole frame, so the scaler's size and the description given to consumers
    // agree even if SetWidescreen comes in between.
    const CaptureParam output = Output();
    const media::ByteSpan planar = ToI420(description, frame);
    if (planar.empty()
        || scaler.InitIfNeed({description.width, std::abs(description.height), VIDEO_FORMAT_I420},
                             {output.width, output.height, VIDEO_FORMAT_I420})
            != UC_OK)
        return UC_ERROR_FAILURE;
    Deliver(output, scaler.Convert(planar));
    return UC_OK;
}

CaptureParam CaptureSink::Output()
{
    const std::lock_guard lock(mutex);
    CaptureParam output = param;
    output.format = VIDEO_FORMAT_I420;
    output.pitch = 0;
    output.bitCount = 16;
    // The height for 16:9, rounded up to a multiple of 16: a width of 640 gives 360 and then 368,
    // and 1280 gives 720, which stays.
    if (widescreen)
        output.height = (output.width * 9 / 16 + 15) / 16 * 16;
    return output;
}

media::ByteSpan CaptureSink::ToI420(const CaptureParam &description, media::ByteSpan frame)
{
    const int width = description.width, height = std::abs(description.height);
    const VideoFormat format = description.format;
    if (format == VIDEO_FORMAT_YV12 || (format == VIDEO_FORMAT_I420 && description.pitch > width)) {
        auto picture = media::PictureView::over(frame, width, height, description.pitch).value_or(media::PictureView());
        if (format == VIDEO_FORMAT_YV12)
            std::swap(picture.u, picture.v);
        picture.packInto(repacked);
        return repacked;
    }
    const bool bottomUp = format == VIDEO_FORMAT_BGR24 || format == VIDEO_FORMAT_RGBA;
    const bool ready =
        converter.InitIfNeed({width, height, format}, {width, height, VIDEO_FORMAT_I420}, bottomUp) == UC_OK;
    return ready ? converter.Convert(frame) : media::ByteSpan();
}

void CaptureSink::Deliver(const CaptureParam &description, media::ByteSpan frame)
{
    // Held during the calls, so once RemoveExternalSink has returned, that consumer is not called
    // any more. A consumer that called back would lock the mutex a second time.
    const std::lock_guard lock(mutex);
    for (IVideoDataSink *consumer : consumers)
        consumer->OnVideoData(description, frame);
}
