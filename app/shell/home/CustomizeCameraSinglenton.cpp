/*
 * Opens the tutoring camera on the caller's navigation stack, which must exist, or explains where
 * access is granted when the cameras found can't be read.
 */
#include "app/shell/home/CustomizeCameraSinglenton.h"

#include "app/shell/Destinations.h"
#include "platform/ui/Alert.h"
#include "platform/ui/NavigationController.h"

#include <QDir>
#include <QProcess>

namespace {

void showError()
{
    Alert{.title = "提示", .message = "请在设备的\"设置-隐私-相机\"中允许访问相机。", .buttons = {"取消", "去设置"},
          .chosen = [](int button, const QStringList &) {
              if (button == 1)
                  QProcess::startDetached("gnome-control-center", {"camera"});
          }}.show();
}

}

bool CustomizeCameraSinglenton::cameraPemission()
{
    // Device nodes are neither plain files nor folders; without QDir::System they would not be
    // listed.
    const QFileInfoList cameras = QDir("/dev").entryInfoList({"video*"}, QDir::System);
    // No camera at all passes too, so the alert is kept for missing access; of several, one
    // readable camera is enough.
    return cameras.isEmpty() || std::any_of(cameras.begin(), cameras.end(), [](const QFileInfo &camera) {
        return camera.isReadable();
    });
}

void CustomizeCameraSinglenton::ShowControllerWithViewController(ViewController &from)
{
    if (!cameraPemission())
        return showError();
    ViewController *camera = destinations::tutoringCamera();
    camera->setHidesTabBar(true);
    from.navigation()->push(camera);
}
