#pragma once

#include "classroom/media/devices/Device.h"
#include "classroom/media/video/videoInterfaces.h"

enum class CameraStatus : std::uint16_t { Present, None, Started, Stopped };

/// What the video engine needs of the room. All of it is asked on the main thread.
class IVideoEngineSink
{
public:
    /// Not 0: the packet is offered again later.
    virtual int OnSendVideoData(VideoDataType type, const CDataPackage &packet) = 0;
    virtual void OnVideoCameraDeviceStatus(CameraStatus status) = 0;
    virtual std::unique_ptr<IAvDeviceEnum> CreateDeviceEnum() = 0;
    virtual std::unique_ptr<VideoDeviceOperate> CreateDeviceOperate() = 0;
    /// The preferred camera, by its unique name.
    virtual void SaveDefaultDevice(const std::string &name) = 0;
    virtual std::string GetDefaultDevice() = 0;
    virtual void SetCurrentVideoParam(int width, int height, int frameRate) = 0;

protected:
    ~IVideoEngineSink() = default;
};

/// The settings of the own video.
struct VideoChange {
    CaptureParam capture; // of which size and frame rate count
    int qpType = 0;
    bool preProcess = false;
    bool widescreen = false; // 16:9, whatever height was asked for
    int restartWord = 0;     // another value restarts the camera
};

/// Of one user's video.
struct VideoCodecParam {
    std::int64_t userId = 0;
    int width = 0;
    int height = 0;
    int frameRate = 0;
    int qpType = 0;
    bool preProcess = false;
    /// Of the own video: it is 16:9. Of another's: it is no wider than 1.4 times its height.
    bool aspect = false;
};

enum VideoOption {
    AV_ENGINE_VIDEO_CODEC_PARAM_QUERY = 0,
    AV_ENGINE_VIDEO_AUTO_ADJUST = 2,
    AV_ENGINE_VIDEO_CODEC_PARAM_SET = 3,
    AV_ENGINE_VIDEO_QP_TYPE = 4,
    AV_ENGINE_VIDEO_LOGO_DATA = 6,
    AV_ENGINE_VIDEO_HARD_DECODER = 7, // renderers get H.264 in place of pictures
    AV_ENGINE_VIDEO_OBS_DISABLE = 8,
};

/// The classroom's video, as the room asks for it on the engine's main thread. The operations answer UC_OK, or
/// UC_ERROR_FAILURE: before Init, for instance.
class IVideoEngine
{
public:
    virtual ~IVideoEngine() = default;

    /// A second call only reports the cameras again, to the first sink.
    virtual int Init(IVideoEngineSink &sink, std::int64_t ownUserId) = 0;
    virtual int DeInit() = 0;
    virtual int DestoryVideoEnum() = 0;
    virtual int SetSrcId(std::uint32_t srcId) = 0;

    /// Up to 1920 x 1080 at 60 frames a second.
    virtual int StartCapture(const CaptureParam &param) = 0;
    virtual int StopCapture() = 0;
    /// Changes nothing.
    virtual int PauseCapture(bool paused) = 0;
    virtual int ForceKeyFrame(bool withSequenceHeader) = 0;
    virtual int ApplyChange(const VideoChange &change) = 0;
    virtual VideoChange GetChange() = 0;

    /// The own id binds the camera's pictures. When UnbindRender returns, the renderer is no longer used.
    virtual int BindRender(std::int64_t userId, IRenderer &renderer) = 0;
    virtual int UnbindRender(std::int64_t userId) = 0;
    virtual int VideoData(VideoDataType type, std::int64_t userId, const CDataPackage &packet) = 0;

    /// The two options with a record; only the own video can be set, else the answer is -1.
    virtual int GetOption(VideoOption option, VideoCodecParam &param) = 0;
    virtual int SetOption(VideoOption option, const VideoCodecParam &param) = 0;
    virtual int SetOption(VideoOption option, int value) = 0;
    int SetExtOption(int, int) { return UC_OK; }
};
