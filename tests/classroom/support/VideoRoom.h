/*
 * Stands in for the surroundings of a video engine, so that a test can play both the camera and
 * the network. The engine asks the room for a device list and a camera; starting that camera
 * stores the engine's sink, and film then pushes pictures into it. What the engine sends comes
 * back through OnSendVideoData and is kept in order. The list and the camera refer to the room, so
 * it has to outlive them.
 */
#pragma once

#include "classroom/media/video/VideoEngine.h"
#include "media/Picture.h"

#include <functional>
#include <mutex>

struct VideoPacket {
    VideoDataType type;
    std::string data;
};

/// The room of a video engine: it keeps what is sent and told, and has cameras whose frames the test brings.
class VideoRoom : public IVideoEngineSink
{
public:
    int OnSendVideoData(VideoDataType type, const CDataPackage &packet) override
    {
        // A refused packet is not recorded, so `sent` holds only what was accepted.
        if (refuses)
            return UC_ERROR_INSUFFICIENT;
        sent.push_back({type, packet.FlattenPackage()});
        return 0;
    }

    void OnVideoCameraDeviceStatus(CameraStatus status) override { statuses.push_back(status); }
    std::unique_ptr<IAvDeviceEnum> CreateDeviceEnum() override { return std::make_unique<Cameras>(*this); }
    std::unique_ptr<VideoDeviceOperate> CreateDeviceOperate() override { return std::make_unique<Camera>(*this); }
    void SaveDefaultDevice(const std::string &name) override { preferred = name; }
    std::string GetDefaultDevice() override { return preferred; }
    void SetCurrentVideoParam(int width, int, int) override { savedWidth = width; }

    // Needs a started camera, since the sink is used unchecked. The picture is packed into the
    // shared buffer first, so each call replaces the frame before it.
    int film(const media::PictureView &picture)
    {
        picture.packInto(frame);
        return camera->OnVideoData({.width = picture.width, .height = picture.height, .format = VIDEO_FORMAT_I420},
                                   frame);
    }

    std::vector<std::string> cameras{"front", "back"};
    // The camera of this name fails to start, and onStart is not asked about it.
    std::string broken;
    std::string preferred;
    bool refuses = false;
    /// For a test with a camera of its own.
    std::function<bool(IVideoDataSink &, int width, int height, int frameRate)> onStart;
    // Runs while `camera` still points to the sink, so a test can end its own source of frames
    // first.
    std::function<void()> onStop;

    IVideoDataSink *camera = nullptr; // while one runs
    // Names of successful starts only, in order; a failed one leaves no trace here.
    std::vector<std::string> starts;
    std::vector<CameraStatus> statuses;
    std::vector<VideoPacket> sent;
    int savedWidth = 0;

private:
    struct Cameras : IAvDeviceEnum {
        explicit Cameras(VideoRoom &room) : room(room) {}
        int GetDeviceCount() override { return int(room.cameras.size()); }
        std::optional<DeviceInfo> GetDeviceInfo(int index) override
        {
            // The name serves as both values of the DeviceInfo; the index must be below
            // GetDeviceCount.
            return {{room.cameras[index], room.cameras[index]}};
        }
        VideoRoom &room;
    };

    struct Camera : VideoDeviceOperate {
        explicit Camera(VideoRoom &room) : room(room) {}

        int StartCapture(IVideoDataSink &sink, const std::string &name, int width, int height, int frameRate) override
        {
            // A failure returns before anything is stored, so `camera` keeps its earlier value.
            if (name == room.broken || (room.onStart && !room.onStart(sink, width, height, frameRate)))
                return -1;
            room.starts.push_back(name);
            room.camera = &sink;
            return 0;
        }

        void StopCapture() override
        {
            if (room.onStop)
                room.onStop();
            room.camera = nullptr;
        }

        void ForceKey(bool) override {}
        bool IsHardwareEncode() override { return false; }
        VideoRoom &room;
    };

    media::Bytes frame;
};

/// Hands what is rendered to a function.
struct FunctionRenderer : IRenderer {
    using Function = std::function<void(const RenderParam &, media::ByteSpan)>;

    explicit FunctionRenderer(Function function) : function(std::move(function)) {}
    int Render(const RenderParam &description, media::ByteSpan frame) override
    {
        function(description, frame);
        return 0;
    }

    Function function;
};
