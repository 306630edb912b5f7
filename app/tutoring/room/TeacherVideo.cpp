#include "app/tutoring/room/TeacherVideo.h"

#include "classroom/ui/facade/BKBroadcastManager.h"
#include "classroom/ui/media/BKVideoView.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

using Video = BKBroadcastVideoDelegate;
using Share = BKBroadcastDesktopShareDelegate;

BKBroadcastManager &manager() { return BKBroadcastManager::sharedBroadcastManager(); }

}

TeacherVideo::TeacherVideo(QWidget *parent) : QWidget(parent)
{
    place(new PictureView("OTO_defaultImage", this), [this] { return rect(); });
    videoView = new BKVideoView(this);
    videoView->setVideoViewContentMode(VideoView::Mode::fill);
    videoView->setBackground(colorWithRGBHex(0xeeeeee));
    place(videoView, [this] { return rect(); });
    videoView->hide();

    cameraButton = new Button({}, plainButton, this);
    cameraButton->setPicture("OTO_openvidio", {28, 28});
    cameraButton->setAccessibleName(text("tutoring.teacherVideo"));
    place(cameraButton, [this] { return QRect(width() - 30, 5, 28, 28); });
    connect(cameraButton, &Button::clicked, this, &TeacherVideo::vidioAction);

    followVideos();
    followDesktopShare();
}

void TeacherVideo::showVideo(bool shown) { videoView->setVisible(shown && isWanted); }

void TeacherVideo::followVideos()
{
    const Video *const videos = &videoDelegate;
    connect(videos, &Video::didUserJoinVideo, this, [this](const BKUserInfo &user) {
        if (user.userID == Video::mediaUserID)
            display(user.userID);
    });
    connect(videos, &Video::didUserQuitVideo, this, [](qint64 user) { manager().undisplayVideo(user); });
    connect(videos, &Video::didSetVideo, this, [this](const BKUserInfo &user, bool active) {
        if (active && !isLodVideoDisplaying)
            display(user.userID);
    });
    connect(videos, &Video::didDisplayVideo, this, [this](const BKUserInfo &user) {
        isDisplaying(user.userID) = true;
        if (isDesktopShareDisplaying)
            manager().undisplayVideo(user.userID);
    });
    connect(videos, &Video::didUndisplayVideo, this, [this](qint64 user) { isDisplaying(user) = false; });
    connect(videos, &Video::broadcastManagerDidActivateCamera, this, [this] { showVideo(true); });
    connect(videos, &Video::broadcastManagerDidInactivateCamera, this, [this] { showVideo(false); });
    connect(videos, &Video::renderVideoFrame, this,
            [this](qint64, const BKVideoFrame &frame) { videoView->renderVideoFrame(frame); });
    videoDelegate.OnVideoData4Render = [inlet = videoView->hardwareInlet()](const Video::RawFrame &frame) {
        inlet(frame.data);
    };
}

void TeacherVideo::followDesktopShare()
{
    const Share *const shares = &desktopShareDelegate;
    connect(shares, &Share::didActivateDesktopShare, this, [this] {
        isDesktopShareDisplaying = true;
        if (isDisplaying(userID))
            manager().undisplayVideo(userID);
    });
    connect(shares, &Share::broadcastManagerDidInactivateDesktopShare, this, [this] {
        isDesktopShareDisplaying = false;
        display(userID);
    });
    connect(shares, &Share::renderDesktopShareFrame, this, [this](const QImage &frame) {
        if (isDesktopShareDisplaying)
            videoView->renderAsVideoByImage(frame);
    });
}

void TeacherVideo::vidioAction()
{
    isWanted = !isWanted;
    cameraButton->setPicture(isWanted ? "OTO_openvidio" : "OTO_closevidio", {28, 28});
    display(userID);
    showVideo(true);
}

// A video that has to wait, for the shared screen or for the student, is remembered.
void TeacherVideo::display(qint64 user)
{
    if (isDisplaying(userID))
        manager().undisplayVideo(userID);
    userID = user;
    if (isWanted && !isDesktopShareDisplaying)
        manager().displayVideo(userID);
}

bool &TeacherVideo::isDisplaying(qint64 user)
{
    return user == Video::mediaUserID ? isLodVideoDisplaying : isCameraVideoDisplaying;
}
