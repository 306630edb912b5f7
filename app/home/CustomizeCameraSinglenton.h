#pragma once

class ViewController;

/// The way to the camera screen, which a student who may not use the camera does not find open.
namespace CustomizeCameraSinglenton {

/// Also true without any camera: a picture file will do then.
[[nodiscard]] bool cameraPemission();

void ShowControllerWithViewController(ViewController &from);

}
