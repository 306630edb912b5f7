#include "platform/base/NetworkState.h"

#include "platform/base/Configuration.h"
#include "platform/base/DeviceFacts.h"

#include <QFileInfo>
#include <QHostAddress>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

/// A service on this machine is reached without any network.
bool isServiceLocal()
{
    const QString host = QUrl(configuration::text("api")).host();
    return host == "localhost" || QHostAddress(host).isLoopback();
}

}

NetworkState &NetworkState::instance()
{
    static NetworkState state;
    return state;
}

NetworkState::NetworkState()
{
    look();
    // The routing table tells no one of its changes without a privileged or desktop service, so it is read anew.
    auto *timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, &NetworkState::look);
    timer->start(2s);
}

void NetworkState::setKind(Kind kind)
{
    fixed = true;
    const Kind before = std::exchange(current, kind);
    if (before != kind)
        emit changed(kind, before);
}

void NetworkState::look()
{
    if (fixed)
        return;
    const QString interface = device::defaultInterface();
    Kind kind = Kind::Wired;
    if (interface.isEmpty())
        kind = isServiceLocal() ? Kind::Wired : Kind::None;
    else if (QFileInfo::exists("/sys/class/net/" + interface + "/wireless"))
        kind = Kind::Wifi;
    else if (interface.startsWith("ww"))
        kind = Kind::Cellular;
    const Kind before = std::exchange(current, kind);
    if (before != kind)
        emit changed(kind, before);
}
