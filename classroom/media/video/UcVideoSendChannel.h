#pragma once

#include "classroom/media/video/VideoEncoding.h"

/// Turns the own camera's frames into the packets of a video channel: pictures are encoded, H.264 is only packed anew.
/// Frames come on the camera's thread; everything else is asked on the engine's main thread.
class CUcVideoSendChannel final : public IVideoDataSink
{
public:
    explicit CUcVideoSendChannel(IUcSendChannelSink sink) : queue(std::move(sink)) {}

    /// At most 30 frames a second; 0 is as many as come.
    void StartSend(int frameRate);
    void StopSend();
    void ForceKeyFrame(bool withSequenceHeader);
    void SetSrcId(std::uint32_t srcId) { queue.SetSrcId(srcId); }
    void SetQpType(int type) { settings.qpType = type; }
    int GetQpType() const { return settings.qpType; }

    int OnVideoData(const CaptureParam &description, media::ByteSpan frame) override;

private:
    void PacketRTPPacketBYHARD(const CaptureParam &description, media::ByteSpan units);

    CVideoSendQueue queue;
    CVideoEncoding::Settings settings;
    std::mutex mutex;
    std::unique_ptr<CVideoEncoding> encoding; // while it sends
    media::Bytes hardwareRecord;
};
