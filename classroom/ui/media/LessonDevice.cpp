/*
 * Opens a lesson's device and turns what happens to it into notices. If a device of the kind
 * exists, the caller's opener goes to the base class. If not, the caller gets false and a failure
 * notice, but the base is still opened, with a substitute that only watches for a device to come.
 */
#include "classroom/ui/media/LessonDevice.h"

#include "platform/base/Texts.h"

using device::Kind;

DeviceNotices &DeviceNotices::shared()
{
    static DeviceNotices notices;
    return notices;
}

LessonDevice::LessonDevice(Kind kind)
    : KeptDevice(kind, [kind](const QString &reason) { emit DeviceNotices::shared().failed(kind, reason); })
{
}

// The engine takes a missing device for closed, so its coming is the engine's affair too.
bool LessonDevice::open(Opener opener)
{
    const auto isThere = [kind = kind] { return !device::OpenDevice::names(kind).isEmpty(); };
    if (isThere()) {
        KeptDevice::open(std::move(opener));
        return true;
    }
    KeptDevice::open([=, kind = kind](const device::Failed &) -> std::shared_ptr<device::OpenDevice> {
        // Being called does not prove that a device has come, so the list is read again before it
        // is announced.
        if (isThere())
            emit DeviceNotices::shared().appeared(kind);
        // Nothing is opened here: the caller's opener was not kept, so the caller has to call
        // open() again after the notice.
        return nullptr;
    });
    constexpr std::array reasons{"microphone.missing", "speaker.missing", "camera.missing"};
    emit DeviceNotices::shared().failed(kind, text(reasons[std::size_t(kind)]));
    return false;
}
