#pragma once

#include "service/servers/ChildServer.h"

#include <QJsonObject>

namespace service {

/// The chat server: Prosody, with the service's own rules in the modules of the folder prosody beside this file. It
/// asks the local service for accounts and passwords, so start it from another thread than the service's.
class ChatServer
{
public:
    /// Stays on the same port, and keeps certificate and waiting messages in the folder, from start to start.
    ChatServer(const QString &folder, const QString &serviceAddress, quint16 preferredPort);
    /// It has nothing to save, and a goodbye may take it a second.
    ~ChatServer() { kill(); }

    /// Waits until somebody can log in; otherwise tells a person why not.
    [[nodiscard]] std::optional<QString> start();
    void stop() { prosody.stop(); }
    void kill() { prosody.kill(); }

    /// The entries of a client's configuration that lead it here.
    QJsonObject clientConfiguration() const;
    /// Self-made: a client takes it as an authority.
    QString certificate() const { return folder + "/certificate.pem"; }

    const quint16 port;

private:
    bool makeCertificate() const;
    QByteArray settings() const;
    bool letsUsIn() const;

    const QString folder, serviceAddress, probePassword;
    ChildServer prosody;
};

}
