#include "platform/base/NetworkState.h"

#include "platform/base/Configuration.h"
#include "platform/base/DeviceFacts.h"

#include <QFileInfo>
#include <QNetworkInterface>
#include <QSocketNotifier>
#include <QTimer>

#include <linux/rtnetlink.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

// A service on this machine is reached without any network.
bool isServiceLocal()
{
    const QString host = QUrl(configuration::text("api")).host();
    return host == "localhost" || QHostAddress(host).isLoopback();
}

// Those of IPv6 come and go all the time.
bool isOfConnections(const QHostAddress &address) { return address.protocol() == QAbstractSocket::IPv4Protocol; }

// Readable whenever a link, an address or a route has changed; -1 where the system allows no such socket.
int routingNews()
{
    const int news = socket(AF_NETLINK, SOCK_RAW | SOCK_NONBLOCK | SOCK_CLOEXEC, NETLINK_ROUTE);
    const sockaddr_nl wanted{AF_NETLINK, 0, 0,
                             RTMGRP_LINK | RTMGRP_IPV4_IFADDR | RTMGRP_IPV4_ROUTE | RTMGRP_IPV6_ROUTE};
    if (news < 0 || bind(news, reinterpret_cast<const sockaddr *>(&wanted), sizeof wanted) == 0)
        return news;
    close(news);
    return -1;
}

}

NetworkState &NetworkState::instance()
{
    static NetworkState state;
    return state;
}

NetworkState::NetworkState()
{
    const int news = routingNews();
    look();
    auto *timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, &NetworkState::look);
    if (news < 0) {
        timer->start(2s);
        return;
    }
    timer->setSingleShot(true);
    connect(new QSocketNotifier(news, QSocketNotifier::Read, this), &QSocketNotifier::activated, this, [=] {
        for (char unread; recv(news, &unread, 1, 0) >= 0;) {
        }
        if (!timer->isActive())
            timer->start(500ms); // one change is many messages, and the table follows some of them
    });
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
    const auto known = std::exchange(addresses, QNetworkInterface::allAddresses());
    if (std::ranges::any_of(
            known, [&](const QHostAddress &each) { return isOfConnections(each) && !addresses.contains(each); }))
        emit pathLost();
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
