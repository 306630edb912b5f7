#pragma once

#include "platform/device/Sharing.h"

#include <QVariantMap>

/// What friends get of a class. A class on the air is linked by its HLS address, a replay by its own.
namespace liveShare {

sharing::Content ofLive(const QVariantMap &item);
sharing::Content ofReplay(const QVariantMap &item);

}
