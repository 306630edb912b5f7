#pragma once

#include "platform/device/Hardware.h"

#include <QCamera>
#include <QElapsedTimer>
#include <QMediaCaptureSession>
#include <QTimer>
#include <QVideoSink>

class MachineCamera : public device::Hardware::Running
{
public:
    MachineCamera(const device::CameraOptions &options, device::Seen seen, const device::Hardware::Lost &lost);

    bool start();
    bool setTorch(bool on) override;

private:
    void passNewestFrame();

    device::CameraOptions options;
    device::Seen seen;
    QElapsedTimer clock;
    qint64 nextDue = 0;
    QTimer silence;
    QCamera camera;
    QVideoSink sink;
    QMediaCaptureSession session;
};
