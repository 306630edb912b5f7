#include "platform/base/DeviceFacts.h"

#include "platform/base/UserDefaults.h"

#include <QFile>
#include <QNetworkInterface>
#include <QSysInfo>
#include <QUuid>

namespace device {
namespace {

QList<QByteArrayList> routes(const QString &table)
{
    QFile file(table);
    QList<QByteArrayList> routes;
    if (file.open(QIODevice::ReadOnly))
        for (const QByteArray &line : file.readAll().split('\n'))
            routes.append(line.simplified().split(' '));
    return routes;
}

}

QString modelName()
{
    QFile file("/sys/class/dmi/id/product_name");
    const QString name = file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()).trimmed() : QString();
    return name.isEmpty() ? QSysInfo::currentCpuArchitecture() : name;
}

QString systemName() { return QSysInfo::productType(); }

QString systemVersion() { return QSysInfo::productVersion(); }

QString identifier()
{
    static const QString key = "deviceIdentifier";
    UserDefaults &defaults = UserDefaults::standard();
    if (!defaults.contains(key))
        defaults.set(key, QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper());
    return defaults.text(key);
}

QString defaultInterface()
{
    for (const QByteArrayList &route : routes("/proc/net/route"))
        if (route.value(1) == "00000000" && route.value(7) == "00000000")
            return route[0];
    // Some networks have IPv6 alone. Its table ends in a route over the loopback that refuses everything.
    for (const QByteArrayList &route : routes("/proc/net/ipv6_route"))
        if (route.value(1) == "00" && route.last() != "lo")
            return route.last();
    return {};
}

QString networkAddress()
{
    const auto interface = QNetworkInterface::interfaceFromName(defaultInterface());
    for (const QNetworkAddressEntry &entry : interface.addressEntries())
        if (entry.ip().protocol() == QAbstractSocket::IPv4Protocol)
            return entry.ip().toString();
    return {};
}

QString hardwareAddress()
{
    return QNetworkInterface::interfaceFromName(defaultInterface()).hardwareAddress().remove(':').toUpper();
}

}
