#pragma once

#include "classroom/ui/facade/delegates/BKBroadcastDesktopShareDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastVideoDelegate.h"

#include <QWidget>

class BKVideoView;
class Button;

/// The tutoring room's video area. It shows one thing at a time: a shared screen, else a film that is played into the
/// room, else the active camera, else a picture in their place. It never agrees to the student's own camera.
class TeacherVideo : public QWidget
{
    Q_OBJECT

public:
    explicit TeacherVideo(QWidget *parent);

    BKBroadcastVideoDelegate videoDelegate;
    BKBroadcastDesktopShareDelegate desktopShareDelegate;

private:
    void followVideos();
    void followDesktopShare();
    void vidioAction();
    void refresh(bool isNew = false);

    static constexpr qint64 nobody = 0;

    BKVideoView *videoView;
    Button *cameraButton;
    qint64 userID = nobody;    // whose camera is the active one
    qint64 displayed = nobody; // whose video has been asked for
    bool isWanted = true;
    bool isLodVideoPlaying = false, isDesktopShareDisplaying = false;
};
