#pragma once

#include "platform/base/WorkQueue.h"

#include <QSslConfiguration>
#include <QSslKey>

class QSslServer;

struct Identity {
    QSslCertificate certificate;
    QSslKey key;
};

/// A certificate that the name gave itself.
Identity identityOf(const char *name);

/// For as long as this lives, the program trusts the identity.
class Trust
{
public:
    explicit Trust(const Identity &identity);
    ~Trust() { QSslConfiguration::setDefaultConfiguration(before); }

private:
    QSslConfiguration before = QSslConfiguration::defaultConfiguration();
};

/// Answers the first https request of each connection with the same text, from a thread of its own.
class SecureServer
{
public:
    SecureServer(const Identity &identity, const QByteArray &text);
    ~SecureServer();

    quint16 serverPort() const { return port; }

private:
    WorkQueue queue{"secure server"};
    std::unique_ptr<QSslServer> server;
    quint16 port = 0;
};
