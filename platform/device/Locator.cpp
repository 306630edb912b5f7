/*
 * Answers from a configured position if there is one, else from the machine's location module.
 */
#include "platform/device/Locator.h"

#include "platform/base/Configuration.h"
#include "platform/base/Module.h"

#include <QTimer>

namespace device {

QObject *watchPosition(QObject *owner, const Located &found, const std::function<void()> &unknown)
{
    auto *watch = new QObject(owner);
    // Waiting for the event loop gives the caller the returned object first; deleting that cancels
    // the answer.
    QTimer::singleShot(0, watch, [=] {
        const QStringList given = configuration::text("position").split(',', Qt::SkipEmptyParts);
        if (given.size() == 2)
            return found(given[0].toDouble(), given[1].toDouble());
        // "none" gives one part, so the module is passed over and `unknown` is called.
        auto *machine = given.isEmpty()
            ? modules::function<WatchMachinePosition>("platform_positioning", "watchMachinePosition")
            : nullptr;
        if (!machine || !machine(watch, found, unknown))
            unknown();
    });
    return watch;
}

}
