#pragma once

#include "classroom/media/devices/Device.h"
#include "classroom/media/video/CaptureSink.h"

#include <functional>
#include <map>

/// The running cameras. Each runs from its first consumer to its last. For the engine's main thread.
class CUcVideoCaptureMgr
{
public:
    using OperateFactory = std::function<std::unique_ptr<VideoDeviceOperate>()>;

    explicit CUcVideoCaptureMgr(OperateFactory createOperate) : createOperate(std::move(createOperate)) {}

    /// `widescreen` counts only for a camera that does not run yet.
    bool StartCapture(const CDevice &camera, IVideoDataSink &consumer, const CaptureParam &param, bool widescreen);
    void Stop(const CDevice &camera, IVideoDataSink &consumer);
    void SetWidescreen(const CDevice *camera, bool on);
    void ForceKey(const CDevice *camera, bool withParameterSets);

    bool preProcess = true; // only kept

private:
    CaptureSink *Find(const CDevice *camera);

    const OperateFactory createOperate;
    std::map<const CDevice *, CaptureSink> sinks;
};
