#pragma once

#include "classroom/ui/facade/delegates/BKBroadcastDesktopShareDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastVideoDelegate.h"

#include <QWidget>

class BKVideoView;
class Button;

/// The tutoring room's video area. It shows one thing at a time: a shared screen, else a video that is played into the
/// room, else the active camera. It never agrees to the student's own camera.
class TeacherVideo : public QWidget
{
    Q_OBJECT

public:
    explicit TeacherVideo(QWidget *parent);

    /// The video in place of the picture, unless the student has turned it off.
    void showVideo(bool shown);

    BKBroadcastVideoDelegate videoDelegate;
    BKBroadcastDesktopShareDelegate desktopShareDelegate;

private:
    void followVideos();
    void followDesktopShare();
    void vidioAction();
    void display(qint64 user);
    bool &isDisplaying(qint64 user);

    BKVideoView *videoView;
    Button *cameraButton;
    qint64 userID = 0; // whose video is wanted
    bool isWanted = true;
    bool isCameraVideoDisplaying = false, isLodVideoDisplaying = false, isDesktopShareDisplaying = false;
};
