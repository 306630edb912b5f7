/*
 * Runs the lesson's camera and hands each image to an optional preview and, converted to a planar
 * picture, to the receiver. Starting a capture first ends the previous one, then prepares the
 * encoder if the user default asks for it, and opens the camera last. The pictures are not encoded
 * here: the receiver decides whether to pass them to h264Encoder. setCamera() only remembers the
 * arguments that startCameraing() uses later.
 */
#include "classroom/ui/media/BKCameraEngine.h"

#include "classroom/ui/media/images.h"
#include "platform/base/UserDefaults.h"
#include "platform/device/Camera.h"

namespace {

QSize encoderSize(int width)
{
    // Widths out of range fall back to the smallest size: 320 and 1920 both give 352 x 288, while
    // 361 gives 640 x 480.
    if (width <= 360 || width > 1280)
        return {352, 288};
    return width <= 640 ? QSize(640, 480) : QSize(1280, 720);
}

// Only the capture has this smaller size. For a width of 160 the camera gives 192 x 144 while the
// encoder is set to 352 x 288, and it scales each picture up.
QSize captureSize(int width) { return width > 0 && width < 200 ? QSize(192, 144) : encoderSize(width); }

}

BKCameraEngine &BKCameraEngine::shareInstance()
{
    static BKCameraEngine &engine = *new BKCameraEngine; // for good: engines may end later than statics do
    return engine;
}

bool BKCameraEngine::StartCaptureVideo(const QString &name, int width, int, int fps, CameraReceiver &receiver)
{
    stopVideoCapture();
    const device::CameraOptions options{oriented(captureSize(width)), fps < 1 ? 15 : fps, name == backCamera};
    if (UserDefaults::standard().boolean("HardWareAccelerateEncode")) {
        const QSize size = oriented(encoderSize(width));
        // Set before initEncode(), which lets the delegate change the settings before the session
        // opens.
        h264Encoder.delegate = &receiver;
        h264Encoder.initEncode(size.width(), size.height(), options.fps);
    }
    const device::Seen seen = [this, &receiver](const QImage &image) { onPicture(image, receiver); };
    if (!camera.open(
            [=](device::Failed failed) { return std::make_shared<device::Camera>(options, seen, std::move(failed)); }))
        stopVideoCapture();
    return isRunning();
}

void BKCameraEngine::setCamera(const QString &name, int width, int height, int fps, CameraReceiver &receiver)
{
    szUniName = name;
    mWidth = width;
    mHeight = height;
    mFps = fps;
    mSink = &receiver;
}

void BKCameraEngine::stopVideoCapture()
{
    // The camera goes first: its thread may be inside the encoder, which serves one thread at a
    // time.
    camera.close();
    h264Encoder.End();
    h264Encoder.delegate = nullptr;
}

void BKCameraEngine::setPreview(device::Seen seen)
{
    const std::scoped_lock lock(mutex);
    preview = std::move(seen);
}

void BKCameraEngine::onPicture(const QImage &image, CameraReceiver &receiver)
{
    // The lock is held while the preview runs, so once setPreview() has returned, the former
    // preview is no longer called. A preview must not call setPreview() itself, as the mutex is
    // not recursive.
    if (const std::scoped_lock lock(mutex); preview)
        preview(image);
    const media::Picture picture = pictureOf(image);
    receiver.captureOutput({picture});
}
