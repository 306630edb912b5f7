/*
 * A timer polls the device list twice a second, reopening after a failure or a change and noticing
 * recovery. `broken` asks for the retry, `told` keeps repeated failures down to one report.
 */
#include "platform/device/KeptDevice.h"

using namespace std::chrono_literals;

namespace device {

KeptDevice::KeptDevice(Kind kind, Failed failed) : kind(kind), failed(std::move(failed))
{
    watch.setInterval(500ms);
    connect(&watch, &QTimer::timeout, this, &KeptDevice::look);
}

void KeptDevice::open(Opener newOpener)
{
    close();
    present = OpenDevice::names(kind);
    opener = std::move(newOpener);
    told = false;
    reopen();
    watch.start();
}

void KeptDevice::close()
{
    watch.stop();
    opened.reset();
    opener = {};
}

void KeptDevice::reopen()
{
    opened.reset();
    broken = false;
    if (opener)
        opened = opener([this](const QString &reason) {
            // The failure may come from a device thread; queueing lets onFailed run later, on this
            // object's thread.
            QMetaObject::invokeMethod(
                this, [this, reason] { onFailed(reason); }, Qt::QueuedConnection);
        });
}

void KeptDevice::look()
{
    const QStringList before = std::exchange(present, OpenDevice::names(kind));
    if (opened && opened->isWorking() && std::exchange(told, false))
        hasComeBack();
    // A broken device is retried at each tick, but only while some device is present.
    if (!present.isEmpty() && (broken || present != before))
        reopen();
}

void KeptDevice::onFailed(const QString &reason)
{
    broken = true;
    if (isOpen() && !std::exchange(told, true))
        failed(reason);
}

}
