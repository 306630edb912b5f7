#include "platform/device/MediaDevices.h"

#include <QAudioDevice>
#include <QCameraDevice>
#include <QMediaDevices>

#include <optional>

namespace device {
namespace {

std::optional<bool> fixedCamera;
std::optional<bool> fixedMicrophone;

}

bool hasCamera() { return fixedCamera ? *fixedCamera : !QMediaDevices::videoInputs().isEmpty(); }

bool hasMicrophone() { return fixedMicrophone ? *fixedMicrophone : !QMediaDevices::audioInputs().isEmpty(); }

void setMediaDevices(bool camera, bool microphone)
{
    fixedCamera = camera;
    fixedMicrophone = microphone;
}

}
