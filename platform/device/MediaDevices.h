#pragma once

/// What this machine has to see and hear with.
namespace device {

[[nodiscard]] bool hasCamera();
[[nodiscard]] bool hasMicrophone();

/// Fixes the answers, for tests.
void setMediaDevices(bool camera, bool microphone);

}
