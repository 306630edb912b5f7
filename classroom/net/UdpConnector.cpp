#include "classroom/net/UdpConnector.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/UdpPortManager.h"

void CUdpConnector::Connect(const SocketAddress &address)
{
    CSmartPointer<ITransport> transport;
    if (address.storage.ss_family == AF_INET) {
        const CNetAddress resolved(reinterpret_cast<const sockaddr_in &>(address.storage));
        CSingletonT<CUdpPortManager>::Instance().Connect(resolved, local, transport);
    }
    if (transport)
        Answer(UC_OK, transport);
    else
        TryNext();
}
