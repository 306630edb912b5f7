#include "platform/device/Viewfinder.h"

#include "platform/device/Presence.h"

device::Viewfinder::Viewfinder(const CameraOptions &options, const Seen &seen, const Failed &failed)
{
    const Failed fail = [=, this](const QString &reason) {
        hasFailed = true;
        failed(reason);
    };
    const auto follow = [=, this](bool isSeen) {
        camera.reset();
        if (isSeen && !hasFailed)
            camera.emplace(options, seen, fail);
    };
    connect(&Presence::instance(), &Presence::seenChanged, this, follow);
    follow(Presence::instance().isSeen());
}
