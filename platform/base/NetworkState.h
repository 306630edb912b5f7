#pragma once

#include <QObject>

/// Whether this machine has a network, and of which kind.
class NetworkState : public QObject
{
    Q_OBJECT

public:
    enum class Kind { None, Wired, Wifi, Cellular };
    Q_ENUM(Kind)

    static NetworkState &instance();

    Kind kind() const { return current; }
    bool isReachable() const { return current != Kind::None; }

    /// Fixes the kind, for tests.
    void setKind(Kind kind);

signals:
    void changed(NetworkState::Kind now, NetworkState::Kind before);

private:
    NetworkState();
    void look();

    Kind current = Kind::None;
    bool fixed = false;
};
