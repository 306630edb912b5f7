/*
 * Moves video in two directions. Frames of other users are copied into a map under a mutex, from
 * any thread, and a queued call emits them on this object's thread. Pictures of the own camera go
 * straight through on the camera's thread: either to the encoder, whose units come back through
 * gotSpsPps() and gotEncodedData() within the same call, or as plain I420 to the data sink. Both
 * of these paths fill the same buffer, which has no lock because only that thread uses it.
 */
#include "classroom/ui/media/BKVideoRender.h"

#include "media/conversions.h"

void BKVideoRender::renderVideo(qint64 userID, int width, int height, media::ByteSpan frame)
{
    const auto picture = media::PictureView::over(frame, width, height);
    if (!picture)
        return qWarning("A video frame of %zu bytes is no picture of %d x %d", frame.size(), width, height);
    // The view only points into the caller's bytes, so the frame is copied before it waits, and
    // outside the lock to keep that short.
    BKVideoFrame copy(*picture);
    const std::scoped_lock lock(mutex);
    // An empty map means that no delivery is pending. Later frames join the one already queued:
    // three frames of one user before it runs give one signal, with the third.
    if (waiting.empty())
        QMetaObject::invokeMethod(this, &BKVideoRender::deliver, Qt::QueuedConnection);
    waiting[userID] = std::move(copy);
}

void BKVideoRender::deliver()
{
    std::unique_lock lock(mutex);
    // Taking the whole map lets the lock go before listeners run, so renderVideo() need not wait
    // for them, and its next frame queues a new delivery.
    const auto frames = std::exchange(waiting, {});
    lock.unlock();
    const QPointer alive(this); // a listener may leave the room
    for (const auto &[userID, frame] : frames)
        if (alive)
            emit renderVideoFrame(userID, frame);
}

void BKVideoRender::captureOutput(const CameraSample &sample)
{
    if (!flags.isCanCaptureCameraOut || !dataSink)
        return;
    // Without a session, for instance after the encoder has failed, pictures go out unencoded
    // instead of stopping.
    if (flags.hardwareAccelerateEncodeSupport && h264Encoder && h264Encoder->hasSession())
        h264Encoder->encode(sample.picture);
    else if (!flags.videoRotateFlag && sample.lyingOnItsSide && sample.picture.width > sample.picture.height)
        sendPicture(RotateImage(sample.picture));
    else
        sendPicture(sample.picture);
}

void BKVideoRender::gotSpsPps(media::ByteSpan sps, media::ByteSpan pps)
{
    sendUnits(VIDEO_FORMAT_H264_SETS, {sps, pps});
}

void BKVideoRender::gotEncodedData(media::ByteSpan unit, bool isKeyFrame)
{
    sendUnits(isKeyFrame ? VIDEO_FORMAT_H264_KEY : VIDEO_FORMAT_H264_FRAME, {unit});
}

// The middle columns, stood upright as a picture of 4:3.
media::Picture BKVideoRender::RotateImage(const media::PictureView &picture) const
{
    // Dividing by 16 before multiplying by 4 keeps the width a multiple of 4. From 640 x 480 it
    // takes 3 * 480 / 16 * 4 = 360 columns, starting at column 140, and turning them gives 480 x
    // 360.
    const int columns = 3 * picture.height / 16 * 4;
    return media::turned(picture.cropped((picture.width - columns) / 2, 0, columns, picture.height),
                         flags.usingBackCamera ? media::Turn::Clockwise : media::Turn::CounterClockwise);
}

void BKVideoRender::sendPicture(const media::PictureView &picture)
{
    // Rounds the row length up to a multiple of 4: a width of 350 gets a pitch of 352.
    const int pitch = (picture.width + 3) / 4 * 4;
    picture.packInto(buffer, pitch);
    dataSink->OnVideoData(
        {.width = picture.width, .height = picture.height, .format = VIDEO_FORMAT_I420, .pitch = pitch}, buffer);
}

void BKVideoRender::sendUnits(VideoFormat format, std::initializer_list<media::ByteSpan> units)
{
    // Asked again here, since another thread may have cleared the flag while the picture was being
    // encoded.
    if (!flags.isCanCaptureCameraOut || !dataSink || !h264Encoder)
        return;
    buffer.clear();
    for (const media::ByteSpan unit : units)
        media::h264::appendWithStartCode(buffer, unit);
    dataSink->OnVideoData({.width = h264Encoder->width, .height = h264Encoder->height, .format = format}, buffer);
}
