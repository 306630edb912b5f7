/*
 * Turns the platform's network kinds into the engine's connection types, keeps the latest in an
 * atomic that other threads may read, and signals when it changes.
 */
#include "messaging/base/CPDeviceManager.h"

namespace {

CPConnectionType typeOf(NetworkState::Kind kind)
{
    switch (kind) {
    case NetworkState::Kind::None: return CPConnectionType::None;
    case NetworkState::Kind::Cellular: return CPConnectionType::WWAN;
    case NetworkState::Kind::Wired:
    case NetworkState::Kind::Wifi: break;
    }
    return CPConnectionType::WIFI;
}

}

QString connectionType2String(CPConnectionType type)
{
    return QStringList{"None", "WWAN", "WIFI", "2G", "3G", "4G"}.value(int(type), "");
}

CPDeviceManager::CPDeviceManager(NetworkState &state) : current(typeOf(state.kind()))
{
    connect(&state, &NetworkState::changed, this, &CPDeviceManager::follow);
}

void CPDeviceManager::follow(NetworkState::Kind kind)
{
    // exchange stores the new type and hands back the old in one step; going from Wired to Wifi
    // gives WIFI twice, so nothing is emitted.
    const CPConnectionType now = typeOf(kind), before = current.exchange(now);
    if (now != before)
        emit didConnectionChanged(now, before);
}
