#pragma once

#include "classroom/media/video/videoInterfaces.h"
#include "classroom/ui/media/BKCameraEngine.h"
#include "classroom/ui/media/BKVideoFrame.h"

#include <map>

/// The switches of the broadcast manager that the camera's thread reads.
struct BKCaptureFlags {
    std::atomic<bool> isCanCaptureCameraOut = false;
    std::atomic<bool> hardwareAccelerateEncodeSupport = false;
    std::atomic<bool> videoRotateFlag = false; // set: the application does any turning itself
    std::atomic<bool> usingBackCamera = false;
};

/// Carries pictures between the engine and the application: those of others to the window's thread, and those of the
/// own camera, encoded or not, to the engine.
class BKVideoRender : public QObject, public CameraReceiver
{
    Q_OBJECT

public:
    explicit BKVideoRender(const BKCaptureFlags &flags) : flags(flags) {}

    /// A planar 4:2:0 frame, from any thread. Of those that a busy window has not taken yet, a user's newest is kept.
    void renderVideo(qint64 userID, int width, int height, media::ByteSpan frame);

    /// Set both before the camera starts.
    IVideoDataSink *dataSink = nullptr;
    H264HwEncoderImpl *h264Encoder = nullptr;

    void captureOutput(const CameraSample &sample) override;
    void gotSpsPps(media::ByteSpan sps, media::ByteSpan pps) override;
    void gotEncodedData(media::ByteSpan unit, bool isKeyFrame) override;
    void setupVTCompressionSessionRef(media::H264Encoder::Settings &settings) override
    {
        emit didSetupCustomBitRate(settings);
    }

signals:
    void renderVideoFrame(qint64 userID, const BKVideoFrame &frame);
    void didSetupCustomBitRate(media::H264Encoder::Settings &settings);

private:
    void deliver();
    media::Picture RotateImage(const media::PictureView &picture) const;
    void sendPicture(const media::PictureView &picture);
    void sendUnits(VideoFormat format, std::initializer_list<media::ByteSpan> units);

    const BKCaptureFlags &flags;
    std::mutex mutex;
    std::map<qint64, BKVideoFrame> waiting;
    media::Bytes buffer; // of the camera's thread
};
