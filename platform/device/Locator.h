#pragma once

#include <QObject>

#include <functional>

namespace device {

using Located = std::function<void(double latitude, double longitude)>;

/// Tells where the machine is, again as it moves, or that it does not know: later, and for as long as the answer lives,
/// which belongs to the owner. The configuration's "position" may answer in its place: "39.9,116.4" or "none".
QObject *watchPosition(QObject *owner, const Located &found, const std::function<void()> &unknown);

/// The same of the desktop's location service, in a module; false when there is none.
using WatchMachinePosition = bool(QObject *watch, const Located &found, const std::function<void()> &unknown);

}
