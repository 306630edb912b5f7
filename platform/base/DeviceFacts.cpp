#include "platform/base/DeviceFacts.h"

#include "platform/base/Folders.h"
#include "platform/base/UserDefaults.h"

#include <QNetworkInterface>
#include <QSysInfo>
#include <QUuid>

namespace device {
namespace {

QList<QByteArrayList> routes(const QString &table)
{
    QList<QByteArrayList> routes;
    for (const QByteArray &line : folders::readFile(table).split('\n'))
        routes.append(line.simplified().split(' '));
    return routes;
}

}

QString modelName()
{
    const QString name = QString::fromUtf8(folders::readFile("/sys/class/dmi/id/product_name")).trimmed();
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
