#include "platform/device/Locator.h"

#include <QGeoPositionInfoSource>

namespace {

constexpr int patience = 10000;
constexpr double leastMetres = 5;

}

extern "C" Q_DECL_EXPORT bool watchMachinePosition(QObject *watch, const device::Located &found,
                                                   const std::function<void()> &unknown)
{
    auto *source = QGeoPositionInfoSource::createSource("geoclue2", {{"desktopId", "tovani"}}, watch);
    if (!source)
        return false;
    const auto report = [found, last = std::make_shared<QGeoCoordinate>()](const QGeoPositionInfo &position) {
        if (last->isValid() && last->distanceTo(position.coordinate()) < leastMetres)
            return;
        *last = position.coordinate();
        found(last->latitude(), last->longitude());
    };
    QObject::connect(source, &QGeoPositionInfoSource::positionUpdated, watch, report);
    QObject::connect(source, &QGeoPositionInfoSource::errorOccurred, watch, unknown);
    source->startUpdates();
    source->requestUpdate(patience); // only this form gives up
    return true;
}
