#include "app/home/CustomizeCameraSinglenton.h"

#include "app/session/Destinations.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/Alert.h"
#include "platform/ui/Hints.h"
#include "platform/ui/NavigationController.h"

namespace {

void showError()
{
    Alert{.title = "提示",
          .message = "请在设备的\"设置-隐私-相机\"中允许访问相机。",
          .buttons = {"取消", "去设置"},
          .chosen =
              [](int button, const QStringList &) {
                  if (button == 1 && !device::openCameraSettings())
                      hints::showError(text("camera.noSettings"));
              }}
        .show();
}

}

bool CustomizeCameraSinglenton::cameraPemission() { return device::mayUseCamera(); }

void CustomizeCameraSinglenton::ShowControllerWithViewController(ViewController &from)
{
    if (!cameraPemission())
        return showError();
    ViewController *camera = destinations::tutoringCamera();
    camera->setHidesTabBar(true);
    from.navigation()->push(camera);
}
