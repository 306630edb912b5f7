#pragma once

/// What this machine has to see and hear with.
namespace device {

[[nodiscard]] bool hasCamera();
[[nodiscard]] bool hasMicrophone();
[[nodiscard]] bool hasSpeaker();

/// False when there are cameras and the system keeps every one of them from this user.
[[nodiscard]] bool mayUseCamera();

/// Opens the desktop's settings, where that is changed; false when it has none that we know of.
[[nodiscard]] bool openCameraSettings();

/// For tests: a machine with stand-ins for a speaker and for those of the two that it has.
void setMediaDevices(bool camera, bool microphone);
void setCameraAllowed(bool allowed);

}
