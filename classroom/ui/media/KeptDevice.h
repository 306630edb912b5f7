#pragma once

#include "platform/device/OpenDevice.h"

#include <QTimer>

/// Tells that a lesson's microphone, speaker or camera is missing or has gone, in words for the student.
class DeviceNotices : public QObject
{
    Q_OBJECT

public:
    static DeviceNotices &shared();

signals:
    void failed(device::Kind kind, const QString &reason);
};

/// Keeps a device open through a lesson: it is opened anew after it has failed, and when devices of its kind come or
/// go. For the window's thread.
class KeptDevice : public QObject
{
public:
    using Opener = std::function<std::shared_ptr<device::OpenDevice>(device::Failed)>;

    explicit KeptDevice(device::Kind kind);

    /// False when the machine has no such device.
    bool open(Opener opener);
    /// Waits for a callback that is under way.
    void close();
    /// Does nothing while it is closed.
    void reopen();
    bool isOpen() const { return bool(opener); }

private:
    void look();
    void onFailed(const QString &reason);

    const device::Kind kind;
    Opener opener;
    QStringList present;
    bool broken = false;
    bool told = false;
    QTimer watch;
    std::shared_ptr<device::OpenDevice> opened;
};
