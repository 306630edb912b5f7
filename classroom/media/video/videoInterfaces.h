#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/media/common/formats.h"
#include "media/bytes.h"

/// The packets of a video channel. A frame is one RTP packet whose time stamp counts milliseconds.
enum VideoDataType : std::uint8_t { VIDEO_DATA_KEY_FRAME = 4, VIDEO_DATA_FRAME = 5, VIDEO_DATA_SEQUENCE_HEADER = 8 };

/// Takes the frames of a camera, on the camera's thread. The bytes are the caller's.
class IVideoDataSink
{
public:
    virtual int OnVideoData(const CaptureParam &description, media::ByteSpan frame) = 0;

protected:
    ~IVideoDataSink() = default;
};

struct RenderParam {
    int width = 0;
    int height = 0;
    VideoFormat format = VIDEO_FORMAT_YUYV;
    float displayRatio = 16.f / 9;

    static RenderParam Of(const CaptureParam &frame)
    {
        return {frame.width, frame.height, frame.format, float(frame.width) / float(frame.height)};
    }
};

/// Shows pictures, from a decoding thread or the camera's. It must not wait for the main thread, which waits for it
/// when it is unbound.
class IRenderer
{
public:
    virtual ~IRenderer() = default;
    virtual int Render(const RenderParam &description, media::ByteSpan frame) = 0;
};

/// Runs one of the host's cameras.
class VideoDeviceOperate
{
public:
    virtual ~VideoDeviceOperate() = default;

    /// 0 when the camera has started.
    virtual int StartCapture(IVideoDataSink &sink, const std::string &uniqueName, int width, int height,
                             int frameRate) = 0;
    /// When this returns, the sink is no longer called.
    virtual void StopCapture() = 0;
    virtual void ForceKey(bool withParameterSets) = 0;
    virtual bool IsHardwareEncode() = 0;
    /// The camera's own parameters, before every start.
    virtual void SetDeviceParam(const CaptureParam &) {}
};
