#pragma once

#include "classroom/net/Connector.h"

class CDetectionConnector;

/// Where everybody gets connectors from. They may be used on any thread of the engine.
struct CTPMgr {
    /// Null for a combination of ConnectionType that does not exist.
    [[nodiscard]] static CSmartPointer<IConnector> CreateConnector(int type);
    /// Its ways are still to be added.
    [[nodiscard]] static CSmartPointer<CDetectionConnector> CreateDetectionConnector();
};
