#pragma once

#include "platform/device/Camera.h"

#include <optional>

namespace device {

/// A camera whose pictures are for the student's eyes: it is off while the window cannot be seen, and comes back with
/// it. One that has failed stays off. It lives on the window's thread.
class Viewfinder : public QObject
{
public:
    Viewfinder(const CameraOptions &options, const Seen &seen, const Failed &failed);

private:
    std::atomic<bool> hasFailed = false;
    std::optional<Camera> camera;
};

}
