#pragma once

#include "classroom/media/devices/UcDeviceManager.h"
#include "classroom/media/video/UcVideoCaptureMgr.h"
#include "classroom/media/video/UcVideoChannelMgr.h"
#include "classroom/media/video/UcVideoSendChannel.h"
#include "classroom/media/video/VideoEngine.h"

/// Joins the list of cameras, the running ones, the send channel and the receive channels.
class CUcVideoEngine final : public IVideoEngine, private CUcDeviceManagerSink, private IVideoDataSink
{
public:
    explicit CUcVideoEngine(CUcDeviceManagerSink &deviceSink) : pDevSink(deviceSink) {}
    ~CUcVideoEngine() override { DeInit(); }

    int Init(IVideoEngineSink &sink, std::int64_t ownUserId) override;
    int DeInit() override;
    int DestoryVideoEnum() override;
    int SetSrcId(std::uint32_t srcId) override;
    int StartCapture(const CaptureParam &param) override;
    int StopCapture() override;
    int PauseCapture(bool) override { return parts ? UC_OK : UC_ERROR_FAILURE; }
    int ForceKeyFrame(bool withSequenceHeader) override;
    int ApplyChange(const VideoChange &change) override;
    VideoChange GetChange() override;
    int BindRender(std::int64_t userId, IRenderer &renderer) override;
    int UnbindRender(std::int64_t userId) override;
    int VideoData(VideoDataType type, std::int64_t userId, const CDataPackage &packet) override;
    int GetOption(VideoOption option, VideoCodecParam &param) override;
    int SetOption(VideoOption option, const VideoCodecParam &param) override;
    int SetOption(VideoOption option, int value) override;

    /// Null before Init.
    CUcDeviceManager *GetDevices() { return parts ? &parts->cameras : nullptr; }
    /// Gives a camera's frames to a consumer beside the room, in place of an earlier one.
    bool Preview(const CDevice &camera, IVideoDataSink &consumer);
    void StopPreview();

private:
    /// What is there from Init to DeInit.
    struct Parts {
        Parts(IVideoEngineSink &sink, CUcDeviceManagerSink &engine);

        IVideoEngineSink &m_pSink;
        CUcDeviceManager cameras;
        CUcVideoChannelMgr receiving;
        CUcVideoSendChannel sending;
        CUcVideoCaptureMgr capture; // last, so that the frames end first
    };

    void OnDeviceAddNotice(CDevice &camera, int count) override;
    void OnDeviceRemoveNotice(CDevice &camera, int count) override;
    void OnDeviceParamChanged(CDevice &camera) override;
    int OnVideoData(const CaptureParam &description, media::ByteSpan frame) override;

    /// These two tell nobody that the camera started or stopped.
    bool Start(const CaptureParam &param);
    void Stop();
    CDevice *OpenCamera();
    bool NeedsRestart(const VideoChange &change) const;
    void SetOwnRenderer(IRenderer *renderer);
    void Report(CameraStatus status) { parts->m_pSink.OnVideoCameraDeviceStatus(status); }

    CUcDeviceManagerSink &pDevSink;
    std::int64_t m_llUserId = 0xffffffff;
    std::uint32_t ssrc = 0;
    CaptureParam m_CaptureParam{.width = 320, .height = 240, .frameRate = 15};
    bool widescreen = false;
    int restartWord = 0;
    const CDevice *capturing = nullptr;
    const CDevice *previewCamera = nullptr;
    IVideoDataSink *previewSink = nullptr;
    std::mutex mutex;
    IRenderer *ownRenderer = nullptr;
    std::optional<Parts> parts;
};
