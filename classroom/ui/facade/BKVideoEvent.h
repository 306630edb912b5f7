#pragma once

#include "classroom/room/video/VideoEvent.h"
#include "classroom/ui/facade/BKEvent.h"

/// Tells of the room's videos, shows their frames, and runs the own camera for the engine.
class BKVideoEvent final : public IVideoEvent, BKEvent<BKBroadcastVideoDelegate>
{
public:
    explicit BKVideoEvent(BKBroadcastManager &manager);

    /// The decoding threads cannot ask a delegate that may be going, so they get a copy of its function.
    void takeRawFramesTo(Delegate *delegate);
    void StopCaptureVideo() override;

private:
    void OnVideoJoinConfirm(bool isReady) override { tell(&Delegate::didReceiveVideoModuleInitResult, isReady); }
    void OnUserJoinVideo(const UserInfo &user) override { tell(&Delegate::didUserJoinVideo, user); }
    void OnUserQuitVideo(UserId user) override { tell(&Delegate::didUserQuitVideo, user); }
    void OnVideoActive(const UserInfo &user, bool isActive) override { tell(&Delegate::didSetVideo, user, isActive); }
    void OnVideoDisplay(const UserInfo &user) override { tell(&Delegate::didDisplayVideo, user); }
    void OnVideoUndisplay(UserId user) override { tell(&Delegate::didUndisplayVideo, user); }
    void OnVideoData4Render(UserId user, const RenderParam &description, media::ByteSpan frame) override;

    void OnCameraAvailable(bool available) override { tell(&Delegate::isCameraAvailable, available); }
    void OnCameraOpened() override;
    void OnCameraClosed() override;
    bool StartCaptureVideo(IVideoDataSink &sink, Text uniqueName, int width, int height, int frameRate) override;
    int GetCaptureDeviceCount() override { return camera.numberOfCaptureDevices(); }
    bool GetCaptureDeviceName(int index, std::string &name, std::string &uniqueName) override;

    BKCameraEngine &camera = BKCameraEngine::shareInstance();
    BKVideoRender render{manager};
    std::mutex mutex;
    decltype(Delegate::OnVideoData4Render) takeRawFrame;
    QMetaObject::Connection delegateGone;
};
