#pragma once

#include "classroom/media/video/videoInterfaces.h"
#include "classroom/room/base/UserInfo.h"

#include <vector>

/// What the room tells of cameras, and asks of the host's own. All but the pictures come on the main thread.
class IVideoEvent
{
public:
    virtual void OnVideoJoinConfirm(bool /*isReady*/) {}
    virtual void OnCameraAvailable(bool) {}
    virtual void OnCameraOpened() {}
    virtual void OnCameraClosed() {}
    /// There is a video to display: the own one, another user's, or that of playbackUserId.
    virtual void OnUserJoinVideo(const UserInfo &) {}
    virtual void OnUserQuitVideo(UserId) {}
    virtual void OnVideoActive(const UserInfo &, bool /*isActive*/) {}
    virtual void OnVideoDisplay(const UserInfo &) {}
    virtual void OnVideoUndisplay(UserId) {}
    virtual void OnVideoSyncChanged(bool /*isAutomatic*/, const std::vector<UserId> &) {}
    /// Planar 4:2:0, or H.264 after RoutineSetHardDecoder. On a decoding thread or the camera's: it must neither wait
    /// for the main thread nor call the routine.
    virtual void OnVideoData4Render(UserId, const RenderParam &, media::ByteSpan /*frame*/) {}

    /// A host that does not answer these has no camera. True when it has started: it then gives its frames to the sink,
    /// on any one thread, until StopCaptureVideo returns. That call also comes while the routine is released.
    virtual bool StartCaptureVideo(IVideoDataSink &, const std::string & /*uniqueName*/, int /*width*/, int /*height*/,
                                   int /*frameRate*/)
    {
        return false;
    }
    virtual void StopCaptureVideo() {}
    virtual int GetCaptureDeviceCount() { return 0; }
    virtual bool GetCaptureDeviceName(int /*index*/, std::string & /*name*/, std::string & /*uniqueName*/)
    {
        return false;
    }

protected:
    ~IVideoEvent() = default;
};
