#pragma once

#include <QHostAddress>

/// One end of a way for datagrams.
struct Endpoint {
    QHostAddress address = {};
    quint16 port = 0;

    /// Null unless the host is a numeric address and the port is one.
    static Endpoint of(const QString &host, qint64 port)
    {
        const QHostAddress address(host);
        return !address.isNull() && port > 0 && port <= 0xffff ? Endpoint{address, quint16(port)} : Endpoint();
    }

    bool isNull() const { return address.isNull(); }
    QString text() const { return address.toString() + ':' + QString::number(port); }
    bool operator==(const Endpoint &) const = default;
};
