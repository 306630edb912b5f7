#pragma once

#include "classroom/ui/media/H264HwEncoderImpl.h"
#include "classroom/ui/media/LessonDevice.h"

struct CameraSample {
    media::PictureView picture; // of video range
    /// As from a phone that is held upright while its camera films in landscape. A desktop's camera never is.
    bool lyingOnItsSide = false;
};

/// Takes the camera's pictures and what the encoder makes of them, on the camera's thread.
class CameraReceiver : public H264HwEncoderImplDelegate
{
public:
    virtual void captureOutput(const CameraSample &sample) = 0;

protected:
    ~CameraReceiver() = default;
};

/// The lesson's camera, and the encoder that serves it when the user default "HardWareAccelerateEncode" is on.
class BKCameraEngine
{
public:
    static constexpr auto frontCamera = "AVCaptureDevicePositionFront";
    static constexpr auto backCamera = "AVCaptureDevicePositionBack";

    static BKCameraEngine &shareInstance();

    /// In the place of a running capture; false when there is no camera. The width chooses among four sizes, and the
    /// height does not count.
    bool StartCaptureVideo(const QString &name, int width, int height, int fps, CameraReceiver &receiver);
    void setCamera(const QString &name, int width, int height, int fps, CameraReceiver &receiver);
    bool startCameraing() { return mSink && StartCaptureVideo(szUniName, mWidth, mHeight, mFps, *mSink); }
    /// When this returns, the receiver is no longer called.
    void stopVideoCapture();
    bool isRunning() const { return camera.isOpen(); }
    int numberOfCaptureDevices() const { return int(device::OpenDevice::names(device::Kind::camera).size()); }

    /// Shows what the camera sees, besides the receiver; empty for nobody.
    void setPreview(device::Seen seen);

    bool landscape = false; // counts from the next start
    H264HwEncoderImpl h264Encoder;

private:
    BKCameraEngine() = default;
    QSize oriented(QSize size) const { return landscape ? size : size.transposed(); }
    void onPicture(const QImage &image, CameraReceiver &receiver);

    QString szUniName;
    int mWidth = 0;
    int mHeight = 0;
    int mFps = 0;
    CameraReceiver *mSink = nullptr;
    std::mutex mutex;
    device::Seen preview;
    LessonDevice camera{device::Kind::camera};
};
