#include "platform/device/MediaDevices.h"

#include <QAudioDevice>
#include <QCameraDevice>
#include <QMediaDevices>

bool device::hasCamera() { return !QMediaDevices::videoInputs().isEmpty(); }

bool device::hasMicrophone() { return !QMediaDevices::audioInputs().isEmpty(); }
