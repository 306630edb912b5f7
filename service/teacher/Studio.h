/*
 * Declares one object that answers both the video and the screen sharing callbacks. It takes the
 * loudness from a Voice that it does not own, and keeps a timer for the camera and a clock for the
 * figure.
 */
#pragma once

#include "classroom/room/share/AsEvent.h"
#include "classroom/room/video/VideoEvent.h"
#include "service/teacher/Voice.h"

#include <QImage>

namespace service::teacher {

/// The teacher's camera and screen: a drawn face whose mouth follows the voice, and a moving figure.
class Studio : public IVideoEvent, public IAsEvent
{
public:
    explicit Studio(const Voice &voice);
    virtual ~Studio() = default;

    void OnVideoJoinConfirm(bool isReady) override;
    void OnCameraOpened() override;
    int GetCaptureDeviceCount() override { return 1; }
    bool GetCaptureDeviceName(int index, std::string &name, std::string &uniqueName) override;
    bool StartCaptureVideo(IVideoDataSink &sink, const std::string &, int width, int height, int frameRate) override;
    void StopCaptureVideo() override { shutter.stop(); }

    bool GetAsCaptureFrame(media::Bytes &pixels, int &width, int &height) override;
    int GetAsCaptureState() override { return 8; }

private:
    void film(IVideoDataSink &sink, QSize size) const;

    // Must outlive this object; Teacher declares its voice before its studio for that.
    const Voice &voice;
    // Loaded once; each frame is painted on a copy.
    const QImage face{":/lesson/face.png"}, screen{":/lesson/screen.png"};
    QElapsedTimer clock;
    QTimer shutter;
};

}
