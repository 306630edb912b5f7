/*
 * Turns a number into a connector. Its low 16 bits choose the way to the server, and the bits
 * above may ask for TP on top of that. `factory` nests the two, and CreateConnector gives the
 * result to a CThreadProxyConnector instead of calling it.
 */
#include "classroom/net/tp/TPMgr.h"

#include "classroom/net/DetectionConnector.h"
#include "classroom/net/TcpConnector.h"
#include "classroom/net/ThreadProxyConnector.h"
#include "classroom/net/UdpConnector.h"
#include "classroom/net/http/ProxyConnector.h"
#include "classroom/net/tp/TPConnector.h"
#include "classroom/net/tp/TcpTPClient.h"
#include "classroom/net/tp/UdpTPClient.h"

namespace {

// What makes the connector on its network thread; none for a type that does not exist.
using Factory = CThreadProxyConnector::Factory;

CSmartPointer<IConnector> makeProxyOrTcp()
{
    const auto detection = CTPMgr::CreateDetectionConnector();
    detection->AddConnection(CONNECTION_PROXY, {});
    detection->AddConnection(CONNECTION_TCP, {});
    return detection;
}

Factory baseFactory(int type)
{
    switch (type) {
    case CONNECTION_TCP: return [] { return new CTcpConnector; };
    case CONNECTION_UDP: return [] { return new CUdpConnector; };
    case CONNECTION_PROXY: return [] { return new CProxyConnector; };
    case CONNECTION_PROXY_OR_TCP: return makeProxyOrTcp;
    default: return nullptr;
    }
}

// Asks for all of the bits, since a type that shares only some of them is another one.
bool has(int type, int bits) { return (type & bits) == bits; }

Factory factory(int type)
{
    const Factory base = baseFactory(type & 0xffff);
    if (!base || type < 0x10000)
        return base;
    // The lambda runs after this function has returned, so it holds a copy of the base factory and
    // makes the inner connector together with the outer one.
    if (has(type, CONNECTION_TP_TCP))
        return [base] { return new CTPConnectorT<CTcpTPClient>(base()); };
    if (has(type, CONNECTION_TP_UDP))
        return [base] { return new CTPConnectorT<CUdpTPClient>(base()); };
    return nullptr;
}

} // namespace

CSmartPointer<IConnector> CTPMgr::CreateConnector(int type)
{
    if (const Factory found = factory(type))
        return new CThreadProxyConnector(found);
    UC_LOG(Error, "CTPMgr::CreateConnector, can't create the connector, invalid type=" << type);
    return nullptr;
}

CSmartPointer<CDetectionConnector> CTPMgr::CreateDetectionConnector()
{
    return new CDetectionConnector(CreateConnector);
}
