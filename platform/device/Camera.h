#pragma once

#include "platform/device/OpenDevice.h"

namespace device {

/// Hands over what it sees, as QImage::Format_RGB32 (libyuv's "ARGB"), for as long as it lives. Pictures that come
/// while the callback is busy are left out. OpenDevice tells the rules of the threads.
class Camera : public OpenDevice
{
public:
    Camera(const CameraOptions &options, Seen seen, Failed failed);

    /// Tells whether the camera has a torch and did as asked.
    void setTorch(bool on, std::function<void(bool done)> answered);
};

}
