#include "classroom/net/http/SocksProxyConnector.h"

#include "classroom/base/Error.h"
#include "classroom/base/TextUtils.h"
#include "classroom/net/TcpTransport.h"

#include <arpa/inet.h>

namespace {

constexpr std::string_view userId = "zqv";
constexpr std::string_view ipBelowAllNetworks("\0\0\0\1", 4); // version 4: a name follows

// What an accepted reply has to have, all of it in one piece.
struct Reply {
    std::size_t length;
    char first;
    char second;
};
constexpr Reply methodAccepted = {2, 5, 0};
constexpr Reply connectAccepted = {10, 5, 0};
constexpr Reply connectAcceptedByVersion4 = {8, 0, 90};

std::optional<std::string> toIp(const std::string &host)
{
    std::string bytes(4, '\0');
    return inet_pton(AF_INET, host.c_str(), bytes.data()) == 1 ? std::optional(bytes) : std::nullopt;
}

} // namespace

void CSocksProxyConnector::AsyncConnect(IAcceptorConnectorSink &newSink, const CNetAddress &newPeer,
                                        const ConnectOptions &)
{
    CancelConnect();
    sink = &newSink;
    peer = newPeer;
    connector->AsyncConnect(*this, {proxy->GetHost(), proxy->GetPort()}, {});
}

void CSocksProxyConnector::CancelConnect()
{
    sink = nullptr;
    state = State::Idle;
    connector->CancelConnect();
    if (const auto last = std::exchange(transport, nullptr))
        last->Disconnect(UC_OK);
}

void CSocksProxyConnector::OnConnectIndication(int result, CSmartPointer<ITransport> opened, IConnector &)
{
    if (result == UC_OK)
        result = opened->Open(*this);
    if (result != UC_OK) {
        Answer(result);
        return;
    }
    transport = std::move(opened);
    if (proxy->GetType() == ProxyType::Socks4)
        Send(MakeConnectRequest(), State::AskingConnect);
    else
        Send({"\5\1\0", 3}, State::AskingMethod); // one method: no login
}

void CSocksProxyConnector::Send(const std::string &bytes, State next)
{
    state = next;
    CDataPackage package(bytes);
    if (const int result = transport->SendData(package); result != UC_OK)
        Answer(result);
}

std::string CSocksProxyConnector::MakeConnectRequest() const
{
    const std::string host = peer.GetHost();
    const auto ip = toIp(host);
    const std::string port = {char(peer.GetPort() >> 8), char(peer.GetPort())};
    std::string request;
    if (proxy->GetType() == ProxyType::Socks4) {
        request.append("\4\1").append(port).append(ip ? *ip : ipBelowAllNetworks).append(userId).append(1, '\0');
        return ip ? request : request.append(host).append(1, '\0');
    }
    request.append("\5\1\0", 3);
    if (ip)
        request.append(1, '\1').append(*ip);
    else
        request.append(1, '\3').append(1, char(host.size())).append(host);
    return request.append(port);
}

void CSocksProxyConnector::OnReceive(CDataPackage &package, ITransport &)
{
    const bool version4 = proxy->GetType() == ProxyType::Socks4;
    const Reply &wanted = state == State::AskingMethod ? methodAccepted
        : version4                                     ? connectAcceptedByVersion4
                                                       : connectAccepted;
    const std::string reply = package.FlattenPackage();
    if (reply.size() < wanted.length || reply[0] != wanted.first || reply[1] != wanted.second) {
        UC_LOG(Error,
               "CSocksProxyConnector::OnReceive, fail" << int(state) << ", len=" << reply.size()
                                                       << " buf=" << HexString(reply.substr(0, 2)) << " this=" << this);
        Answer(UC_ERROR_NETWORK);
    } else if (state == State::AskingMethod) {
        Send(MakeConnectRequest(), State::AskingConnect);
    } else {
        Answer(UC_OK);
    }
}

void CSocksProxyConnector::OnDisconnect(int reason, ITransport &)
{
    transport.reset();
    Answer(reason);
}

void CSocksProxyConnector::Answer(int result)
{
    CSmartPointer<ITransport> tunnel;
    if (result == UC_OK) {
        tunnel = CTcpTransport::TakeOver(*transport, peer);
        result = tunnel ? UC_OK : UC_ERROR_NETWORK;
    }
    IAcceptorConnectorSink *const asker = sink;
    CancelConnect();
    if (asker)
        asker->OnConnectIndication(result, std::move(tunnel), *this);
}
