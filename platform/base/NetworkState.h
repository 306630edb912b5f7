#pragma once

#include <QHostAddress>
#include <QObject>

/// Whether this machine has a network, and of which kind.
class NetworkState : public QObject
{
    Q_OBJECT

public:
    enum class Kind { None, Wired, Wifi, Cellular };
    Q_ENUM(Kind)

    /// How long a connection is kept for the next request. Routers forget it after a minute of silence, and it would
    /// swallow that request.
    static constexpr int secondsKept = 40;

    static NetworkState &instance();

    Kind kind() const { return current; }
    bool isReachable() const { return current != Kind::None; }

    /// Fixes the kind, for tests.
    void setKind(Kind kind);

signals:
    void changed(NetworkState::Kind now, NetworkState::Kind before);
    /// An own address has gone, or somebody has found out otherwise that the way to the servers is another now: what is
    /// connected may hang for minutes, and should connect anew.
    void pathLost();

private:
    NetworkState();
    void look();

    Kind current = Kind::None;
    QList<QHostAddress> addresses;
    bool fixed = false;
};
