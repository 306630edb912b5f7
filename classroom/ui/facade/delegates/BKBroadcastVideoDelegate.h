#pragma once

#include "classroom/ui/facade/records/BKUserInfo.h"
#include "classroom/ui/media/BKVideoFrame.h"

#include <QObject>

#include <functional>

/// The room's videos and the own camera.
class BKBroadcastVideoDelegate : public QObject
{
    Q_OBJECT

public:
    /// The user of a video that is played into the room.
    static constexpr qint64 mediaUserID = 0x7F00000000000000;

    struct RawFrame {
        qint64 userID;
        int width, height;
        quint32 frameFormat; // 2001 a key frame behind its parameter sets, 2002 any other
        float displayRatio;
        media::ByteSpan data; // H.264 with start codes, valid during the call
    };

    /// Takes the frames while hardware decoding is on, on a decoding thread; see BKVideoView::hardwareInlet. Set it
    /// before the manager is given this delegate. It must not wait for the window's thread.
    std::function<void(const RawFrame &)> OnVideoData4Render;

    /// Whoever sets this agrees that the own camera may run, also when a teacher asks for it. Without it, it never
    /// does.
    std::function<void()> broadcastManagerDidStartCaptureVideo;

signals:
    void didReceiveVideoModuleInitResult(bool ready);

    void didUserJoinVideo(const BKUserInfo &user);
    void didUserQuitVideo(qint64 userID);
    void didSetVideo(const BKUserInfo &user, bool active);
    void didDisplayVideo(const BKUserInfo &user);
    void didUndisplayVideo(qint64 userID);
    void renderVideoFrame(qint64 userID, const BKVideoFrame &frame);

    void isCameraAvailable(bool available);
    void broadcastManagerDidActivateCamera();
    void broadcastManagerDidInactivateCamera();
};
