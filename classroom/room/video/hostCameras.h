#pragma once

#include "classroom/media/devices/Device.h"
#include "classroom/room/base/Sinks.h"
#include "classroom/room/video/VideoEvent.h"

// Cameras and views are the application's. These three stand for them before the video engine.

class CVideoRender final : public IRenderer
{
public:
    CVideoRender(Sinks &sinks, UserId user) : sinks(sinks), user(user) {}

    int Render(const RenderParam &description, media::ByteSpan frame) override
    {
        sinks.Tell(&IVideoEvent::OnVideoData4Render, user, description, frame);
        return UC_OK;
    }

private:
    Sinks &sinks;
    const UserId user;
};

class CAvDeviceEnum4Mobile final : public IAvDeviceEnum
{
public:
    explicit CAvDeviceEnum4Mobile(Sinks &sinks) : sinks(sinks) {}

    int GetDeviceCount() override { return sinks.Ask(&IVideoEvent::GetCaptureDeviceCount).value_or(0); }
    std::optional<DeviceInfo> GetDeviceInfo(int index) override
    {
        DeviceInfo info;
        const auto isKnown = sinks.Ask(&IVideoEvent::GetCaptureDeviceName, index, info.name, info.uniqueName);
        return isKnown.value_or(false) ? std::optional(info) : std::nullopt;
    }

private:
    Sinks &sinks;
};

class CVideoDeviceOperate4Mobile final : public VideoDeviceOperate
{
public:
    /// The flag is the owner's, who stops the camera himself when the sinks are about to fall silent.
    CVideoDeviceOperate4Mobile(Sinks &sinks, bool &isFilming) : sinks(sinks), isFilming(isFilming) {}

    int StartCapture(IVideoDataSink &sink, const std::string &name, int width, int height, int frameRate) override
    {
        isFilming = true; // the routine may be released within the call
        isFilming = sinks.Ask(&IVideoEvent::StartCaptureVideo, sink, name, width, height, frameRate).value_or(false);
        return isFilming ? 0 : -1;
    }
    void StopCapture() override
    {
        if (std::exchange(isFilming, false))
            sinks.Tell(&IVideoEvent::StopCaptureVideo);
    }
    void ForceKey(bool withSets) override { sinks.SettingSaveNumber("video.hw.encode.forcekey", withSets); }
    bool IsHardwareEncode() override { return sinks.SettingQueryNumber("video.hw.encode").value_or(0); }

private:
    Sinks &sinks;
    bool &isFilming;
};
