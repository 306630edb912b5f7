#pragma once

#include "classroom/media/audio/IOSAudioEngine.h"
#include "classroom/ui/media/LessonDevice.h"

/// The lesson's microphone: hands the engine 60 ms at a time, on the devices' thread. It starts afresh when a headset
/// comes or goes, and when the application returns from the background.
class BKAudioSendEngine : public QObject
{
public:
    static BKAudioSendEngine &shareAuidoSendEngine();

    /// In the place of a running capture; false when there is no microphone.
    bool start();
    /// Both let go of the microphone until the next start.
    void pause() { stop(); }
    void stop() { microphone.close(); }

    /// Both count from the next start.
    IIOSAudioEngineSink *audioDataSender = nullptr;
    bool isSelfOrgnizer = false;

private:
    BKAudioSendEngine();
    void applicationStateChanged(Qt::ApplicationState state);

    LessonDevice microphone{device::Kind::microphone};
    bool isBackGround = false;
};
