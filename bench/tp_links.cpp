// What the TP protocol costs on loopback: a link over TCP against a bare TCP socket, and the reliable stream over UDP
// against bare datagrams of the same size. Sender and receiver have a thread each.

#include "bench/compare.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/net/IPCSap.h"
#include "classroom/net/tp/TPAcceptor.h"
#include "classroom/net/tp/TPMgr.h"
#include "classroom/net/tp/TPUdpBase.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/tcp.h>

#include <atomic>
#include <thread>

namespace {

// Two sockets of the type that are connected to each other over loopback.
std::pair<CIPCSap, CIPCSap> makePair(int type)
{
    sockaddr_in any = {};
    any.sin_family = AF_INET;
    any.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const auto bound = [&] {
        CIPCSap socket = CIPCSap::Open(AF_INET, type);
        bind(socket.GetHandle(), reinterpret_cast<const sockaddr *>(&any), sizeof any);
        return socket;
    };
    const auto join = [](const CIPCSap &socket, const CIPCSap &to) {
        sockaddr_in address = {};
        socklen_t size = sizeof address;
        getsockname(to.GetHandle(), reinterpret_cast<sockaddr *>(&address), &size);
        connect(socket.GetHandle(), reinterpret_cast<const sockaddr *>(&address), size);
    };
    CIPCSap first = bound(), second = bound();
    if (type == SOCK_STREAM)
        listen(second.GetHandle(), 1);
    join(first, second);
    if (type == SOCK_STREAM)
        return {std::move(first), CIPCSap(accept4(second.GetHandle(), nullptr, nullptr, SOCK_NONBLOCK))};
    join(second, first);
    return {std::move(first), std::move(second)};
}

// Sends messages of one length over a TP connection between two network threads.
class Link : IAcceptorConnectorSink, ITransportSink
{
public:
    Link(ConnectionType type, unsigned mode, std::size_t length) : mode(mode), message(std::string(length, 'x'))
    {
        receiver->GetMsgQueue().Send([&] {
            acceptor = std::make_unique<CTPAcceptor>([this](CSmartPointer<ITransport> transport) {
                server = transport;
                server->Open(*this);
                accepted.Signal();
            });
            acceptor->Open({"127.0.0.1", 0});
        });
        sender->GetMsgQueue().Send([&] {
            connector = CTPMgr::CreateConnector(type);
            connector->AsyncConnect(*this, acceptor->GetLocalAddr(), {});
        });
        connected.Wait();
        accepted.Wait();
    }

    ~Link()
    {
        sender->GetMsgQueue().Send([&] { client->Disconnect(UC_OK); });
        receiver->GetMsgQueue().Send([&] {
            server->Disconnect(UC_OK);
            acceptor.reset();
        });
    }

    void transfer(std::size_t messages)
    {
        missing = messages;
        sender->GetMsgQueue().Post([this, messages] {
            left = messages;
            send();
        });
        done.Wait();
    }

private:
    void send()
    {
        for (; left > 0; --left) {
            CDataPackage package = message;
            if (client->SendDataByUDP(package, mode, -1, 0) != UC_OK)
                return;
        }
    }

    void OnConnectIndication(int, CSmartPointer<ITransport> transport, IConnector &) override
    {
        client = transport;
        client->Open(*this);
        connected.Signal();
    }
    void OnReceive(CDataPackage &, ITransport &) override
    {
        if (--missing == 0)
            done.Signal();
    }
    void OnSend(ITransport &) override { send(); }
    void OnDisconnect(int, ITransport &) override {}

    const std::shared_ptr<CThreadWrapper> sender = CThreadManager::Instance().CreateNetworkThread();
    const std::shared_ptr<CThreadWrapper> receiver = CThreadManager::Instance().GetDefaultNetworkThread();
    const unsigned mode;
    const CDataPackage message;
    std::unique_ptr<CTPAcceptor> acceptor;
    CSmartPointer<IConnector> connector;
    CSmartPointer<ITransport> client, server;
    std::size_t left = 0;
    std::size_t missing = 0;
    CEventWrapper connected, accepted, done;
};

// The same over two blocking sockets and nothing else. They send each message at once, as our links do. Datagrams get
// lost when the receiver falls too far behind, so the sender keeps an eye on it.
class BareLink
{
public:
    BareLink(int type, std::size_t length) : length(length), sockets(makePair(type)), datagrams(type == SOCK_DGRAM)
    {
        for (CIPCSap *socket : {&sockets.first, &sockets.second}) {
            fcntl(socket->GetHandle(), F_SETFL, 0);
            socket->SetOption(IPPROTO_TCP, TCP_NODELAY, 1);
        }
    }

    void transfer(std::size_t messages)
    {
        std::atomic<std::size_t> received = 0;
        const std::size_t total = messages * length;
        std::thread receiver([&] {
            std::vector<char> buffer(0x20000);
            while (received < total)
                received += std::size_t(recv(sockets.second.GetHandle(), buffer.data(), buffer.size(), 0));
        });
        const std::vector<char> message(length, 'x');
        for (std::size_t sent = 0; sent < total; sent += length) {
            while (datagrams && sent - received > 64 * length)
                std::this_thread::yield();
            send(sockets.first.GetHandle(), message.data(), message.size(), 0);
        }
        receiver.join();
    }

private:
    const std::size_t length;
    std::pair<CIPCSap, CIPCSap> sockets;
    const bool datagrams;
};

} // namespace

int main()
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Error);
    CThreadManager::Instance().Initialize();
    {
        Link link(CONNECTION_TP_TCP, SEND_PLAIN, 16'000);
        BareLink bare(SOCK_STREAM, 16'000);
        compare(
            "TP over TCP, 16,000 bytes a message", [&] { link.transfer(30'000); }, [&] { bare.transfer(30'000); });
    }
    {
        Link link(CONNECTION_TP_UDP, SEND_RELIABLE, 1360);
        BareLink bare(SOCK_DGRAM, 1360);
        compare(
            "reliable UDP, 1,360 bytes a datagram", [&] { link.transfer(100'000); }, [&] { bare.transfer(100'000); });
    }
    CThreadManager::Instance().Shutdown();
}
