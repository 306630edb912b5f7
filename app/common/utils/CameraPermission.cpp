#include "app/common/utils/CameraPermission.h"

#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"

bool checkCameraPermission(QObject *asker, const QString &lead)
{
    if (device::mayUseCamera())
        return true;
    const auto chosen = [](int button, const QStringList &) {
        if (button == 1 && !device::openCameraSettings())
            hints::showError(text("camera.noSettings"));
    };
    Alert{.title = text("prompt"),
          .message = lead + "请在设备的\"设置-隐私-相机\"中允许访问相机。",
          .buttons = {text("cancel"), "去设置"},
          .chosen = chosen}
        .show(asker);
    return false;
}
