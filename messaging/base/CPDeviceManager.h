#pragma once

#include "platform/base/NetworkState.h"

#include <atomic>

/// The kind of network as the messaging service counts it. A wired network is as good as Wi-Fi; this machine
/// does not tell the generation of a cellular one.
enum class CPConnectionType { None, WWAN, WIFI, Cellular2G, Cellular3G, Cellular4G };

/// As statistics name it; empty for what is no type.
QString connectionType2String(CPConnectionType type);

/// Tells the engine which network there is, and when that changes.
class CPDeviceManager : public QObject
{
    Q_OBJECT

public:
    /// Made on the thread of the window.
    explicit CPDeviceManager(NetworkState &state);

    /// Any thread may ask.
    CPConnectionType currentConnectionType() const { return current; }

signals:
    void didConnectionChanged(CPConnectionType now, CPConnectionType before);

private:
    void follow(NetworkState::Kind kind);

    std::atomic<CPConnectionType> current;
};
