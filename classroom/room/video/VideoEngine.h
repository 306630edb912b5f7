#pragma once

#include "classroom/media/video/VideoEngine.h"
#include "classroom/room/base/Sinks.h"

#include <map>

/// What the adapter needs of its module.
class VideoEngineOwner
{
public:
    virtual int OnSendVideoData(VideoDataType type, const CDataPackage &packet) = 0;
    virtual void OnVideoCameraDeviceStatus(CameraStatus status) = 0;

protected:
    ~VideoEngineOwner() = default;
};

/// The video module's hold on the engine, with a renderer for each displayed user. Before Init everything fails.
class CVideoEngine final : private IVideoEngineSink
{
public:
    CVideoEngine(Sinks &sinks, VideoEngineOwner &owner) : sinks(sinks), owner(owner) {}
    ~CVideoEngine() { DeInit(); }

    /// Each time it begins afresh, without renderers.
    bool Init(UserId own, std::uint32_t srcId);
    bool StartCapture(const CaptureParam &param);
    bool StopCapture();
    /// Only the application's camera, and for good: the engine may be in the middle of its work.
    void DismissCamera();
    bool StartRender(UserId user);
    bool StopRender(UserId user);
    void ForceKeyFrame(bool withSequenceHeader);
    bool OnRecvVideoData(VideoDataType type, UserId sender, std::string_view data);

    /// Only the own video can be set.
    bool SetVideoParam(UserId user, int width, int height, int frameRate, int qpType);
    bool GetVideoParam(UserId user, int &width, int &height, int &frameRate, int &qpType);
    /// The size and rate that were set last, also in an earlier lesson.
    [[nodiscard]] CaptureParam GetCurrentVideoParam();
    bool SetOption(VideoOption option, int value)
    {
        return m_pVideoEngine && !m_pVideoEngine->SetOption(option, value);
    }
    bool SetExtOption(int option, int value) { return m_pVideoEngine && !m_pVideoEngine->SetExtOption(option, value); }

private:
    int OnSendVideoData(VideoDataType type, const CDataPackage &packet) override
    {
        return owner.OnSendVideoData(type, packet);
    }
    void OnVideoCameraDeviceStatus(CameraStatus status) override { owner.OnVideoCameraDeviceStatus(status); }
    std::unique_ptr<IAvDeviceEnum> CreateDeviceEnum() override;
    std::unique_ptr<VideoDeviceOperate> CreateDeviceOperate() override;
    void SaveDefaultDevice(const std::string &name) override { sinks.SettingSaveString(cameraKey, name); }
    std::string GetDefaultDevice() override { return sinks.SettingQuery(cameraKey); }
    void SetCurrentVideoParam(int width, int height, int frameRate) override;

    void DeInit();
    std::optional<VideoCodecParam> Query(UserId user);

    static constexpr auto cameraKey = "save.video.def.name";

    Sinks &sinks;
    VideoEngineOwner &owner;
    bool isFilming = false;
    std::map<UserId, std::unique_ptr<IRenderer>> renderers;
    std::shared_ptr<IVideoEngine> m_pVideoEngine;
};
