#pragma once

#include "platform/device/KeptDevice.h"

/// Tells of a lesson's microphone, speaker or camera.
class DeviceNotices : public QObject
{
    Q_OBJECT

public:
    static DeviceNotices &shared();

signals:
    /// It is missing or has gone, in words for the student.
    void failed(device::Kind kind, const QString &reason);
    /// One that was asked for in vain is there now, and may be asked for again.
    void appeared(device::Kind kind);
    /// One that had gone works again, by itself.
    void returned(device::Kind kind);
};

/// One that is kept through a lesson. For the window's thread.
class LessonDevice : public device::KeptDevice
{
public:
    explicit LessonDevice(device::Kind kind);

    /// False when the machine has no such device. Then it is told when there is one, unless this is closed before.
    bool open(Opener opener);

private:
    void hasComeBack() override { emit DeviceNotices::shared().returned(kind); }
};
