#include "classroom/net/tp/TPAcceptor.h"

#include "classroom/base/Reactor.h"
#include "classroom/base/Singleton.h"
#include "classroom/net/TcpTransport.h"
#include "classroom/net/ThreadProxyTransport.h"
#include "classroom/net/UdpPortManager.h"
#include "classroom/net/tp/TcpTPServer.h"
#include "classroom/net/tp/UdpTPServer.h"

#include <arpa/inet.h>

#include <algorithm>
#include <array>
#include <vector>

namespace {

// A socket at which clients arrive.
struct Port : IEventHandler {
    CIPCSap socket;
    std::function<void()> arrived;

    int GetHandle() const override { return socket.GetHandle(); }
    bool OnInput() override
    {
        arrived();
        return true;
    }
};

} // namespace

// Lives on the network thread; `accepted` is for the user's.
class CTPAcceptor::Ports : public std::enable_shared_from_this<Ports>
{
public:
    explicit Ports(Accepted accepted) : accepted(std::move(accepted)) {}

    int Open(const CNetAddress &local);
    void Close();

    const std::shared_ptr<CThreadWrapper> user = CThreadManager::GetCurrentThread();
    const std::shared_ptr<CThreadWrapper> network = CThreadManager::Instance().GetDefaultNetworkThread();
    Accepted accepted; // none once the acceptor has gone
    CNetAddress address;

private:
    bool Bind(Port &port, int type, sockaddr_in &local);
    void AcceptTcp();
    void AcceptUdp();
    void ShakeHands(CSmartPointer<CTPBase> server);
    void HandOver(CSmartPointer<ITransport> server);

    Port tcp, udp;
    std::vector<CSmartPointer<CTPBase>> shaking;
};

int CTPAcceptor::Ports::Open(const CNetAddress &local)
{
    sockaddr_in native = local.GetSocketAddress();
    if (inet_pton(AF_INET, local.GetHost().c_str(), &native.sin_addr) != 1)
        return UC_ERROR_INVALID_ARGUMENT;
    tcp.arrived = [this] { AcceptTcp(); };
    udp.arrived = [this] { AcceptUdp(); };
    // A port that is free for TCP may be taken for UDP.
    for (int attempts = local.GetPort() == 0 ? 5 : 1; attempts > 0; --attempts) {
        if (sockaddr_in bound = native; Bind(tcp, SOCK_STREAM, bound) && Bind(udp, SOCK_DGRAM, bound)) {
            address = CNetAddress(bound);
            return UC_OK;
        }
        UC_LOG(Error, "CTPAcceptor::Open, failed! local=" << local.ToString() << " err=" << errno);
        Close();
    }
    return UC_ERROR_NETWORK;
}

bool CTPAcceptor::Ports::Bind(Port &port, int type, sockaddr_in &local)
{
    port.socket = CIPCSap::Open(AF_INET, type);
    // Every UDP client gets a socket of its own at this port.
    port.socket.SetOption(SOL_SOCKET, type == SOCK_DGRAM ? SO_REUSEPORT : SO_REUSEADDR, 1);
    if (bind(port.socket.GetHandle(), reinterpret_cast<const sockaddr *>(&local), sizeof local) != 0
        || (type == SOCK_STREAM && listen(port.socket.GetHandle(), SOMAXCONN) != 0))
        return false;
    local.sin_port = htons(port.socket.GetLocalAddr().value_or(CNetAddress()).GetPort());
    return network->GetReactor()->RegisterHandler(port, READ_MASK) == UC_OK;
}

void CTPAcceptor::Ports::Close()
{
    for (Port *port : {&tcp, &udp}) {
        if (port->socket)
            network->GetReactor()->RemoveHandler(*port);
        port->socket.Close();
    }
    for (const auto &server : std::exchange(shaking, {}))
        server->Disconnect(UC_ERROR_QUEUE_STOPPED);
}

void CTPAcceptor::Ports::AcceptTcp()
{
    sockaddr_in peer = {};
    socklen_t size = sizeof peer;
    CIPCSap socket(accept4(tcp.GetHandle(), reinterpret_cast<sockaddr *>(&peer), &size, SOCK_NONBLOCK | SOCK_CLOEXEC));
    if (socket)
        ShakeHands(new CTcpTPServer(new CTcpTransport(std::move(socket), CNetAddress(peer))));
}

// A client's first request opens a socket that is connected to it, where everything else from there arrives.
void CTPAcceptor::Ports::AcceptUdp()
{
    std::array<char, 2048> datagram;
    sockaddr_in peer = {};
    socklen_t size = sizeof peer;
    const ssize_t length =
        recvfrom(udp.GetHandle(), datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr *>(&peer), &size);
    CSmartPointer<ITransport> transport;
    if (length <= 0 || datagram[0] != TP_PDU_CONN_REQ
        || CSingletonT<CUdpPortManager>::Instance().Connect(CNetAddress(peer), address, transport) != UC_OK)
        return;
    ShakeHands(new CUdpTPServer(transport));
    CDataPackage request = CDataPackage::Wrap({datagram.data(), std::size_t(length)});
    if (ITransportSink *const server = transport->GetSink())
        server->OnReceive(request, *transport);
}

void CTPAcceptor::Ports::ShakeHands(CSmartPointer<CTPBase> server)
{
    shaking.push_back(server);
    server->Connect([this, server = server.get()](int result) {
        const auto place = std::ranges::find(shaking, server, &CSmartPointer<CTPBase>::get);
        const CSmartPointer<CTPBase> done = std::move(*place);
        shaking.erase(place);
        if (result == UC_OK)
            HandOver(done);
    });
}

void CTPAcceptor::Ports::HandOver(CSmartPointer<ITransport> server)
{
    // At once: what came in with the handshake is handed up next, and nobody would hear it.
    if (user == network) {
        const auto self = shared_from_this(); // the user may let go of the acceptor
        return Accepted(accepted)(std::move(server));
    }
    int result = UC_OK;
    server = CThreadProxyTransport::Make(std::move(server), user, result);
    if (result == UC_OK)
        user->GetMsgQueue().Post([self = shared_from_this(), server] {
            if (self->accepted)
                self->accepted(server);
        });
}

CTPAcceptor::CTPAcceptor(Accepted accepted) : ports(std::make_shared<Ports>(std::move(accepted))) {}

CTPAcceptor::~CTPAcceptor()
{
    ports->accepted = nullptr;
    ports->network->GetMsgQueue().Send([this] { ports->Close(); });
}

int CTPAcceptor::Open(const CNetAddress &local)
{
    return ports->network->GetMsgQueue().Send([&] { return ports->Open(local); });
}

CNetAddress CTPAcceptor::GetLocalAddr() const { return ports->address; }
