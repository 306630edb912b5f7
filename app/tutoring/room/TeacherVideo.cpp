/*
 * Decides which single source fills the video area and asks the shared manager for that stream.
 * Signals from the two delegates and taps on the button change a few state fields, and refresh
 * works out from these what is wanted, gives up the old stream and requests the new one. Video
 * frames and shared screens are drawn by the same videoView, which hides to uncover the picture
 * beneath it.
 */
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
    // The order of creation is the order of stacking: the picture lowest, the video over it, the
    // button on top where it can be tapped.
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

void TeacherVideo::followVideos()
{
    const Video *const videos = &videoDelegate;
    connect(videos, &Video::didUserJoinVideo, this, [this](const BKUserInfo &user) {
        if (user.userID != Video::mediaUserID)
            return;
        isLodVideoPlaying = true;
        // If the film was already asked for, joining again forces a new request, though the wanted
        // user has not changed.
        refresh(displayed == user.userID);
    });
    connect(videos, &Video::didUserQuitVideo, this, [this](qint64 user) {
        // userID is kept while a film plays, so that the end of the film brings the active camera
        // back.
        if (user == Video::mediaUserID)
            isLodVideoPlaying = false;
        else if (user == userID)
            userID = nobody;
        refresh();
    });
    connect(videos, &Video::didSetVideo, this, [this](const BKUserInfo &user, bool active) {
        // A camera that turns inactive is not dropped here; it stays until its user quits or
        // another one becomes active.
        if (!active)
            return;
        userID = user.userID;
        // During a film displayed is the film's ID, so this is false and a change of camera is
        // only remembered.
        refresh(displayed == userID);
    });
    connect(videos, &Video::renderVideoFrame, this,
            [this](qint64, const BKVideoFrame &frame) { videoView->renderVideoFrame(frame); });
    videoDelegate.OnVideoData4Render = [inlet = videoView->hardwareInlet()](const Video::RawFrame &frame) {
        inlet(frame.data);
    };
}

void TeacherVideo::followDesktopShare()
{
    const Share *const shares = &desktopShareDelegate;
    const auto setShared = [this](bool isShared) {
        isDesktopShareDisplaying = isShared;
        refresh();
    };
    connect(shares, &Share::didActivateDesktopShare, this, [=] { setShared(true); });
    connect(shares, &Share::broadcastManagerDidInactivateDesktopShare, this, [=] { setShared(false); });
    connect(shares, &Share::renderDesktopShareFrame, this, [this](const QImage &frame) {
        // Frames that come after the share has ended are dropped, or they would be drawn over the
        // camera's video.
        if (isDesktopShareDisplaying)
            videoView->renderAsVideoByImage(frame);
    });
}

void TeacherVideo::vidioAction()
{
    // Switching off gives up the stream as well as hiding the view. The state fields are still
    // followed meanwhile, so switching on again shows what is current by then.
    isWanted = !isWanted;
    cameraButton->setPicture(isWanted ? "OTO_openvidio" : "OTO_closevidio", {28, 28});
    refresh();
}

// A video that is told again has come back with the link, and is asked for again.
void TeacherVideo::refresh(bool isNew)
{
    // A film goes before the camera. With camera 7 on show, a film's start gives up 7 and requests
    // the film, and its end does the reverse. A shared screen makes the wanted user nobody, as its
    // frames come without displayVideo.
    const qint64 video = isLodVideoPlaying ? Video::mediaUserID : userID;
    const qint64 wanted = isWanted && !isDesktopShareDisplaying ? video : nobody;
    if (isNew || wanted != displayed) {
        if (displayed != nobody)
            manager().undisplayVideo(displayed);
        videoView->cleanRender();
        displayed = wanted;
        if (displayed != nobody)
            manager().displayVideo(displayed);
    }
    // A shared screen has to be named here, because displayed is nobody while it is on.
    videoView->setVisible(isWanted && (isDesktopShareDisplaying || displayed != nobody));
}
