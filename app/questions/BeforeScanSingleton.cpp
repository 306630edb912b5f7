#include "app/questions/BeforeScanSingleton.h"

#include "app/common/utils/CameraPermission.h"
#include "app/questions/NoteViewController.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/NavigationController.h"

BeforeScanSingleton &BeforeScanSingleton::shareScan()
{
    static BeforeScanSingleton launcher;
    return launcher;
}

void BeforeScanSingleton::ShowSelectedType(ViewController &from) const
{
    if (!checkCameraPermission(&from, "没有摄像机权限\n"))
        return;
    auto *screen = new NoteViewController("扫一扫", "nodata_scan", text("questions.noScanning"));
    screen->setHidesTabBar(true);
    from.navigation()->push(screen);
}
