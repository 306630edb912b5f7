#include "classroom/net/UdpConnector.h"

#include "classroom/base/Error.h"
#include "classroom/net/UdpTransport.h"

void CUdpConnector::Connect(const SocketAddress &address)
{
    CSmartPointer<CUdpTransport> transport;
    if (address.storage.ss_family == AF_INET) {
        transport = CUdpTransport::Connect(CNetAddress(reinterpret_cast<const sockaddr_in &>(address.storage)), local);
    }
    if (!transport) {
        TryNext();
        return;
    }
    Answer(UC_OK, transport);
}
