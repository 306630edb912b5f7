/*
 * Answers whether the camera may be used, and opens the tutoring camera without the tab bar; if
 * the permission check on the calling screen fails, nothing is pushed.
 */
#include "app/home/CustomizeCameraSinglenton.h"

#include "app/common/utils/CameraPermission.h"
#include "app/session/Destinations.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/screens/NavigationController.h"

bool CustomizeCameraSinglenton::cameraPemission() { return device::mayUseCamera(); }

void CustomizeCameraSinglenton::ShowControllerWithViewController(ViewController &from)
{
    if (!checkCameraPermission(&from))
        return;
    ViewController *camera = destinations::tutoringCamera();
    camera->setHidesTabBar(true);
    from.navigation()->push(camera);
}
