#pragma once

#include "classroom/room/video/ModuleVideo.h"
#include "classroom/room/video/VideoEvent.h"

/// The cameras in IRoutine.
class VideoOperations : ModuleOperations<ModuleVideo>
{
public:
    bool VideoOpenCamera() { return module().OpenCamera(); }
    bool VideoCloseCamera() { return module().CloseCamera(); }
    /// The own id shows the own camera. After a rejoin every video is announced, and has to be displayed, anew.
    bool VideoDisplay(UserId user) { return module().DisplayVideo(user); }
    bool VideoUndisplay(UserId user) { return module().UndisplayVideo(user); }
    bool VideoActive(UserId user, bool isActive) { return module().Active(user, isActive); }
    bool VideoSetAutoSubscribe(bool isOn) { return module().SetAutoSync(isOn); }
    bool VideoSetEngineOption(int option, int value) { return module().video.SetExtOption(option, value); }
    /// 0 when it is sent.
    int VideoSetParam(UserId user, int width, int height, int frameRate, int qpType)
    {
        return std::uint8_t(module().SetParam(user, width, height, frameRate, qpType));
    }
    bool VideoGetParam(UserId user, int &width, int &height, int &frameRate, int &qpType)
    {
        return module().video.GetVideoParam(user, width, height, frameRate, qpType);
    }

protected:
    ~VideoOperations() = default;
};
