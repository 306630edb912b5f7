#pragma once

#include "service/servers/ChildServer.h"

#include <QJsonObject>

namespace service {

/// The real servers behind live classes: nginx for their streams, as RTMP and as HLS, and mosquitto for their comments.
/// nginx tells the service who plays and who publishes.
class LiveServers
{
public:
    LiveServers(const QString &folder, const QString &serviceAddress, bool prefersUsualPorts);

    /// Starts the one that is not running, on the port that it had; or tells why it cannot.
    [[nodiscard]] std::optional<QString> start();

    QJsonObject clientConfiguration() const;

    /// What a room's id is appended to.
    QString rtmpAddress() const;
    QString hlsAddress() const;

    const quint16 rtmpPort, hlsPort, brokerPort;
    ChildServer nginx, mosquitto;

private:
    QByteArray nginxSettings() const;
    QByteArray mosquittoSettings() const;

    const QString folder, serviceAddress;
};

}
