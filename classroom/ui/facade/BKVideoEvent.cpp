#include "classroom/ui/facade/BKVideoEvent.h"

static_assert(BKBroadcastVideoDelegate::mediaUserID == playbackUserId);

BKVideoEvent::BKVideoEvent(BKBroadcastManager &manager) : BKEvent(manager)
{
    QObject::connect(&render, &BKVideoRender::renderVideoFrame, [this](qint64 user, const BKVideoFrame &frame) {
        tell(&Delegate::renderVideoFrame, user, frame);
    });
    QObject::connect(&render, &BKVideoRender::didSetupCustomBitRate,
                     [&manager](media::H264Encoder::Settings &settings) {
                         manager.tell(&BKBroadcastDelegate::didSetupCustomBitRate, settings);
                     });
}

void BKVideoEvent::takeRawFramesTo(Delegate *delegate)
{
    QObject::disconnect(delegateGone);
    if (delegate)
        delegateGone = QObject::connect(delegate, &QObject::destroyed, &render, [this] { takeRawFramesTo(nullptr); });
    const std::scoped_lock lock(mutex);
    takeRawFrame = delegate ? delegate->OnVideoData4Render : nullptr;
}

void BKVideoEvent::OnVideoData4Render(UserId user, const RenderParam &description, media::ByteSpan frame)
{
    const auto [width, height, format, displayRatio] = description;
    if (format == VIDEO_FORMAT_I420)
        return render.renderVideo(user, width, height, frame);
    const std::scoped_lock lock(mutex);
    if (takeRawFrame && manager.hardwareAccelerateDecodeSupport())
        takeRawFrame({user, width, height, quint32(format), displayRatio, frame});
}

void BKVideoEvent::OnCameraOpened()
{
    manager.isCanCaptureCameraOut = true;
    tell(&Delegate::broadcastManagerDidActivateCamera);
}

void BKVideoEvent::OnCameraClosed()
{
    manager.isCanCaptureCameraOut = false;
    tell(&Delegate::broadcastManagerDidInactivateCamera);
}

bool BKVideoEvent::StartCaptureVideo(IVideoDataSink &sink, Text, int width, int height, int frameRate)
{
    const auto didStart = delegate() ? delegate()->broadcastManagerDidStartCaptureVideo : nullptr;
    if (!didStart)
        return false;
    StopCaptureVideo(); // its thread reads what is set here
    render.dataSink = &sink;
    render.h264Encoder = &camera.h264Encoder;
    camera.landscape = manager.cameraLandScape;
    const char *const position = manager.usingBackCamera ? BKCameraEngine::backCamera : BKCameraEngine::frontCamera;
    // The sink is gone if a listener to the encoder's settings has ended the lesson.
    if (!camera.StartCaptureVideo(position, width, height, frameRate, render) || !render.dataSink) {
        StopCaptureVideo();
        return false;
    }
    manager.avsession = &camera;
    if (delegate())
        didStart();
    return true;
}

void BKVideoEvent::StopCaptureVideo()
{
    camera.stopVideoCapture();
    render.dataSink = nullptr;
}

bool BKVideoEvent::GetCaptureDeviceName(int index, std::string &name, std::string &uniqueName)
{
    name = uniqueName = device::OpenDevice::names(device::Kind::camera).value(index).toStdString();
    return !name.empty();
}
