/*
 * Answers from the device lists, the access rights of the /dev/video* files and a fixed override,
 * and can replace devices through the configuration.
 */
#include "platform/device/MediaDevices.h"

#include "platform/base/Configuration.h"
#include "platform/device/OpenDevice.h"

#include <QDir>
#include <QProcess>

#include <algorithm>
#include <optional>

namespace device {
namespace {

std::optional<bool> fixedPermission;

}

// The first question about real devices may wait while the device thread discovers them.
bool hasCamera() { return !OpenDevice::names(Kind::camera).isEmpty(); }

bool hasMicrophone() { return !OpenDevice::names(Kind::microphone).isEmpty(); }

bool hasSpeaker() { return !OpenDevice::names(Kind::speaker).isEmpty(); }

bool mayUseCamera()
{
    const QFileInfoList cameras = QDir("/dev").entryInfoList({"video*"}, QDir::System);
    // With no camera at all this is true; with several, one readable file is enough.
    return fixedPermission.value_or(cameras.isEmpty() || std::ranges::any_of(cameras, &QFileInfo::isReadable));
}

bool openCameraSettings()
{
    return QProcess::startDetached("gnome-control-center", {"camera"}) || QProcess::startDetached("systemsettings", {});
}

void setCameraAllowed(bool allowed) { fixedPermission = allowed; }

void setMediaDevices(bool camera, bool microphone)
{
    // OpenDevice reads these keys at construction, so existing devices keep what they had.
    configuration::set("camera", camera ? "picture" : "none");
    configuration::set("microphone", microphone ? "tone" : "none");
    configuration::set("speaker", "silence");
}

}
