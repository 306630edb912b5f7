#include "platform/base/DeviceFacts.h"

#include "platform/base/UserDefaults.h"

#include <QFile>
#include <QNetworkInterface>
#include <QSysInfo>
#include <QUuid>

namespace device {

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
    QFile routes("/proc/net/route");
    if (!routes.open(QIODevice::ReadOnly))
        return {};
    const QList<QByteArray> lines = routes.readAll().split('\n');
    for (const QByteArray &line : lines) {
        const QList<QByteArray> fields = line.split('\t');
        if (fields.size() > 7 && fields[1] == "00000000" && fields[7] == "00000000")
            return fields[0];
    }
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
