#pragma once

#include "platform/device/Viewfinder.h"
#include "platform/ui/pictures/VideoView.h"

#include <atomic>

class CPCallManager;

/// The own camera of a video call, and the small view of what it sees.
class CallCamera : public VideoView
{
public:
    /// The camera is open for as long as this lives.
    CallCamera(CPCallManager &manager, const device::CameraOptions &options, QWidget *parent);

    void switchCamera();

    /// Whether the pictures go to the call.
    std::atomic<bool> isSending = false;

private:
    void open();
    void captureOutput(const QImage &picture);

    CPCallManager &manager;
    device::CameraOptions options;
    std::optional<device::Viewfinder> camera;
};
