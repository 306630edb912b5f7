#include "service/classroom/Link.h"

#include "classroom/base/ThreadManager.h"
#include "classroom/net/Connector.h"

namespace service::classroom {

namespace {

constexpr std::size_t mostWaitingBytes = 64 << 20;
constexpr int voiceLifetime = 750; // milliseconds

}

Link::Link(CSmartPointer<ITransport> accepted, Links &owner) : transport(std::move(accepted)), owner(owner)
{
    transport->Open(*this);
}

void Link::send(CDataPackage message)
{
    if (waitingBytes > mostWaitingBytes)
        return;
    waitingBytes += message.GetPackageLength();
    waiting.push_back(std::move(message));
    if (waiting.size() == 1)
        OnSend(*transport);
    // Not now: the sender may be going through the list from which this takes the client.
    if (waitingBytes > mostWaitingBytes)
        CThreadManager::GetCurrentThread()->GetMsgQueue().Post([weak = weak_from_this()] {
            if (const auto link = weak.lock())
                link->close();
        });
}

void Link::send(UnitView unit)
{
    if (CDataPackage message; Encode(unit, message) == UC_OK)
        send(std::move(message));
    else
        UC_LOG(Error, "Link::send, does not fit the wire: " << Describe(unit));
}

void Link::sendVoice(const CDataPackage &message)
{
    CDataPackage copy = message;
    if (!isUdp() || transport->SendDataByUDP(copy, SEND_CHANNEL, voiceLifetime, 1) == UC_ERROR_INVALID_ARGUMENT)
        send(message); // too long for one datagram
}

void Link::OnSend(ITransport &)
{
    for (; !waiting.empty(); waiting.pop_front()) {
        CDataPackage &first = waiting.front();
        waitingBytes -= first.GetPackageLength();
        // Any other failure ends the connection, or is one of a message that it cannot carry.
        if (transport->SendDataByUDP(first, SEND_RELIABLE, -1, 0) == UC_ERROR_INSUFFICIENT) {
            waitingBytes += first.GetPackageLength();
            return;
        }
    }
}

void Link::OnReceive(CDataPackage &package, ITransport &)
{
    const auto self = shared_from_this();
    received(package);
}

void Link::close()
{
    const auto self = shared_from_this();
    transport->Disconnect(UC_OK);
    if (owner.open.erase(self) && closed)
        closed();
}

bool Link::isUdp() const { return GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_TYPE) == CONNECTION_TP_UDP; }

std::string Link::peerHost() const
{
    return GetOption<CNetAddress>(*transport, TP_OPT_TRANSPORT_PEER_ADDR).value_or(CNetAddress()).GetHost();
}

Link &Links::add(CSmartPointer<ITransport> transport)
{
    return **open.insert(std::make_shared<Link>(std::move(transport), *this)).first;
}

void Links::closeAll()
{
    while (!open.empty())
        (*open.begin())->close();
}

}
