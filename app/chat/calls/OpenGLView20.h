#pragma once

#include "messaging/calls/CPCallManager.h"
#include "platform/device/Hardware.h"
#include "platform/ui/pictures/VideoView.h"

/// The other party's video, filling the view. It also carries the size and the rate of the pictures that a call sends.
class OpenGLView20 : public VideoView
{
public:
    enum class Preset { Size640x480, Size352x288 };

    explicit OpenGLView20(QWidget *parent) : VideoView(parent)
    {
        setMode(Mode::fill);
        setBackground(Qt::transparent);
    }

    /// Calls are upright, and so is a desktop's camera: its picture is cropped where a phone's would be turned.
    device::CameraOptions outputSettings() const
    {
        return {.size = sessionPreset == Preset::Size640x480 ? QSize(480, 640) : QSize(288, 352), .fps = 15};
    }

    CPCallManager::DisplayView displayView() const { return {outputSettings().size, inlet()}; }
    void clearFrame() { showFrame({}); }

    Preset sessionPreset = Preset::Size640x480;
};
