/*
 * Keeps a device running by polling. A timer compares the list of devices with the last one and
 * calls the stored opener again when the list has changed or the device has reported a failure.
 * The opener doubles as the mark of being open, and close() clears it. Failures are brought to
 * this object's thread, where broken asks for a new attempt and told holds back repeated notices.
 */
#include "classroom/ui/media/KeptDevice.h"

#include "platform/base/Texts.h"

using namespace std::chrono_literals;

DeviceNotices &DeviceNotices::shared()
{
    static DeviceNotices notices;
    return notices;
}

KeptDevice::KeptDevice(device::Kind kind) : kind(kind)
{
    watch.setInterval(500ms);
    connect(&watch, &QTimer::timeout, this, &KeptDevice::look);
}

bool KeptDevice::open(Opener newOpener)
{
    close();
    present = device::OpenDevice::names(kind);
    if (present.isEmpty()) {
        // Indexed by the kind, so the order must follow the values of device::Kind.
        constexpr std::array reasons{"microphone.missing", "speaker.missing", "camera.missing"};
        emit DeviceNotices::shared().failed(kind, text(reasons[std::size_t(kind)]));
        return false;
    }
    opener = std::move(newOpener);
    told = false;
    reopen();
    watch.start();
    return true;
}

void KeptDevice::close()
{
    watch.stop();
    opened.reset();
    opener = {};
}

void KeptDevice::reopen()
{
    // The old device is let go before the opener runs, so two are not held at once.
    opened.reset();
    broken = false;
    if (opener)
        opened = opener([this](const QString &reason) {
            // Queued, because the failure may be reported from the device's own thread or while
            // the opener is still running.
            QMetaObject::invokeMethod(
                this, [this, reason] { onFailed(reason); }, Qt::QueuedConnection);
        });
}

void KeptDevice::look()
{
    const QStringList before = std::exchange(present, device::OpenDevice::names(kind));
    // A device that fails again before each look stays told, so the student reads one notice. If
    // it lasts until the next look, told is cleared and a later failure is announced.
    told = told && broken;
    if (!present.isEmpty() && (broken || present != before))
        reopen();
}

void KeptDevice::onFailed(const QString &reason)
{
    broken = true;
    // A queued failure may arrive after close(), and is then not announced.
    if (isOpen() && !std::exchange(told, true))
        emit DeviceNotices::shared().failed(kind, reason);
}
