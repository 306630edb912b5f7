#include "platform/device/MediaDevices.h"

#include <QAudioDevice>
#include <QCameraDevice>
#include <QDir>
#include <QMediaDevices>
#include <QProcess>

#include <algorithm>
#include <optional>

namespace device {
namespace {

std::optional<bool> fixedCamera;
std::optional<bool> fixedMicrophone;
std::optional<bool> fixedPermission;

}

bool hasCamera() { return fixedCamera ? *fixedCamera : !QMediaDevices::videoInputs().isEmpty(); }

bool hasMicrophone() { return fixedMicrophone ? *fixedMicrophone : !QMediaDevices::audioInputs().isEmpty(); }

bool mayUseCamera()
{
    const QFileInfoList cameras = QDir("/dev").entryInfoList({"video*"}, QDir::System);
    return fixedPermission.value_or(cameras.isEmpty() || std::ranges::any_of(cameras, &QFileInfo::isReadable));
}

bool openCameraSettings()
{
    return QProcess::startDetached("gnome-control-center", {"camera"}) || QProcess::startDetached("systemsettings", {});
}

void setCameraAllowed(bool allowed) { fixedPermission = allowed; }

void setMediaDevices(bool camera, bool microphone)
{
    fixedCamera = camera;
    fixedMicrophone = microphone;
}

}
