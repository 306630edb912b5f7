#pragma once

#include "classroom/media/codec/ColorSpaceZoomEx.h"
#include "classroom/media/video/videoInterfaces.h"

#include <mutex>

/// One running camera: makes planar 4:2:0 of the wanted size of its frames and gives them to every consumer. H.264
/// passes as it is. A consumer must not call back.
class CaptureSink final : public IVideoDataSink
{
public:
    explicit CaptureSink(std::unique_ptr<VideoDeviceOperate> camera) : m_pVideoOperate(std::move(camera)) {}
    ~CaptureSink() { Stop(); }

    /// Starts the camera, or again when it must give another size or quality, or more frames.
    bool Run(const std::string &uniqueName, const CaptureParam &deviceParam, const CaptureParam &wanted);
    void ForceKey(bool withParameterSets) { m_pVideoOperate->ForceKey(withParameterSets); }
    void SetWidescreen(bool on);

    void AddExternalSink(IVideoDataSink &consumer);
    /// Answers how many are left.
    std::size_t RemoveExternalSink(IVideoDataSink &consumer);

    int OnVideoData(const CaptureParam &description, media::ByteSpan frame) override;

private:
    void Stop();
    CaptureParam Output();
    media::ByteSpan ToI420(const CaptureParam &description, media::ByteSpan frame);
    void Deliver(const CaptureParam &description, media::ByteSpan frame);

    const std::unique_ptr<VideoDeviceOperate> m_pVideoOperate;
    bool running = false;

    std::mutex mutex;
    CaptureParam param;
    bool widescreen = false;
    std::vector<IVideoDataSink *> consumers;

    /// Of the camera's thread.
    media::Bytes repacked;
    CColorSpaceZoomEx converter;
    CColorSpaceZoomEx scaler;
};
