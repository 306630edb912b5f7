#pragma once

#include "classroom/media/codec/UcVideoCodec.h"
#include "classroom/media/common/UCLnxThreadTaskImpl.h"
#include "classroom/media/video/VideoFrame.h"
#include "classroom/media/video/VideoSendQueue.h"

/// Encodes the camera's frames on a thread of its own, no faster than the frame rate and than the queue empties. Frames
/// that come meanwhile give way to the newest.
class CVideoEncoding
{
public:
    /// What may change while it runs.
    struct Settings {
        std::atomic<int> frameRate = 25;
        std::atomic<int> qpType = 0;
    };

    CVideoEncoding(const Settings &settings, CVideoSendQueue &queue);

    void Offer(const CaptureParam &description, media::ByteSpan data);
    void ForceKey() { forceKey = true; }

private:
    std::chrono::milliseconds EncodeBlock_t();
    bool PrepareEncoder();
    void Encode(std::uint32_t now);

    const Settings &settings;
    CVideoSendQueue &queue;
    CVideoFrame incoming;
    std::atomic<bool> forceKey = false;

    CVideoFrame::Content frame;
    std::optional<CUcVideoCodec> encoder;
    std::optional<std::uint32_t> lastFrame;
    std::uint32_t lastKey = GetTickCount();
    std::uint32_t lag = 0; // of the last frame, which the next makes up for
    CFrameStatistics statistics;
    std::optional<CUCLnxThreadTaskImpl> thread;
};
