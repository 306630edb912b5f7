#include "classroom/net/ThreadProxyTransport.h"

#include "classroom/base/Error.h"
#include "classroom/net/Connector.h"

#include <deque>

namespace {

// So much of what one transport has received may wait for the user's thread, in bytes. Each package counts for some
// more than its length, for what carries it.
constexpr std::size_t largestBacklog = 4 << 20;
constexpr std::size_t perPackage = 256;

} // namespace

// The network side of a proxy. `near` is touched on the user's thread only, what is private on the network's.
class CThreadProxyTransport::Far : public ITransportSink, public std::enable_shared_from_this<Far>
{
public:
    struct Parcel {
        CDataPackage package;
        unsigned mode = SEND_PLAIN;
        int lifetime = 0;
        std::uint8_t channel = 0;
    };

    Far(CSmartPointer<ITransport> transport, std::shared_ptr<CThreadWrapper> user)
        : user(std::move(user)), type(::GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_TYPE).value_or(0)),
          peer(::GetOption<CNetAddress>(*transport, TP_OPT_TRANSPORT_PEER_ADDR).value_or(CNetAddress())),
          transport(std::move(transport))
    {
    }

    SendLimits GetSendLimits() const { return transport ? transport->GetSendLimits() : SendLimits(); }
    int Open() { return transport->Open(*this); }
    // Over TCP there is but one way to send. Elsewhere data of a channel, such as voice, is of no use later, so it
    // neither waits behind the rest nor is refused with it.
    bool IsPlain(unsigned mode) const { return mode == SEND_PLAIN || (type & CONNECTION_TCP); }
    bool CanWait(unsigned mode) const { return IsPlain(mode) || mode == SEND_RELIABLE; }
    void Send(Parcel parcel);
    void Close(int reason);
    int SetOption(int option, const TransportValue &value)
    {
        return transport ? transport->SetOption(option, value) : UC_ERROR_WRONG_STATE;
    }
    int GetOption(int option, TransportValue &value)
    {
        return transport ? transport->GetOption(option, value) : UC_ERROR_WRONG_STATE;
    }

    const std::shared_ptr<CThreadWrapper> user;
    const std::shared_ptr<CThreadWrapper> network = CThreadManager::GetCurrentThread();
    const std::int64_t type;
    const CNetAddress peer;
    std::atomic<bool> cannotSend = false;
    CThreadProxyTransport *near = nullptr;

private:
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override;
    void OnDisconnect(int reason, ITransport &) override;

    int Transmit(Parcel &parcel);
    void Deliver(CDataPackage &package); // on the user's thread

    std::atomic<std::size_t> backlog = 0;
    std::atomic<bool> paused = false;
    CSmartPointer<ITransport> transport;
    std::deque<Parcel> waiting; // for OnSend
};

void CThreadProxyTransport::Far::Send(Parcel parcel)
{
    const bool canWait = CanWait(parcel.mode);
    if ((waiting.empty() || !canWait) && (Transmit(parcel) != UC_ERROR_INSUFFICIENT || !canWait))
        return;
    cannotSend = true;
    waiting.push_back(std::move(parcel));
}

int CThreadProxyTransport::Far::Transmit(Parcel &parcel)
{
    if (!transport)
        return UC_ERROR_WRONG_STATE;
    const int result = IsPlain(parcel.mode)
        ? transport->SendData(parcel.package)
        : transport->SendDataByUDP(parcel.package, parcel.mode, parcel.lifetime, parcel.channel);
    if (result != UC_OK && result != UC_ERROR_INSUFFICIENT)
        UC_LOG(Error, "CThreadProxyTransport::Transmit, send data failed! rv=" << result << " this=" << this);
    return result;
}

void CThreadProxyTransport::Far::Close(int reason)
{
    waiting.clear();
    if (transport) {
        transport->Disconnect(reason);
        transport.reset();
    }
}

void CThreadProxyTransport::Far::OnReceive(CDataPackage &package, ITransport &)
{
    if ((backlog += package.GetPackageLength() + perPackage) > largestBacklog && !paused.exchange(true))
        SetOption(TP_OPT_TRANSPORT_PAUSE, 1);
    user->GetMsgQueue().Post([self = shared_from_this(), package = package]() mutable { self->Deliver(package); });
}

void CThreadProxyTransport::Far::Deliver(CDataPackage &package)
{
    if ((backlog -= package.GetPackageLength() + perPackage) < largestBacklog / 2 && paused.exchange(false)) {
        network->GetMsgQueue().Post(
            [self = shared_from_this()] { self->SetOption(TP_OPT_TRANSPORT_PAUSE, self->paused.load()); });
    }
    if (near && near->sink)
        near->sink->OnReceive(package, *near);
}

void CThreadProxyTransport::Far::OnSend(ITransport &)
{
    while (!waiting.empty()) {
        if (Transmit(waiting.front()) == UC_ERROR_INSUFFICIENT)
            return;
        waiting.pop_front();
    }
    if (cannotSend.exchange(false)) {
        user->GetMsgQueue().Post([self = shared_from_this()] {
            if (self->near && self->near->sink)
                self->near->sink->OnSend(*self->near);
        });
    }
}

void CThreadProxyTransport::Far::OnDisconnect(int reason, ITransport &)
{
    waiting.clear();
    transport.reset();
    user->GetMsgQueue().Post([self = shared_from_this(), reason] {
        if (CThreadProxyTransport *const near = std::exchange(self->near, nullptr)) {
            near->far.reset();
            if (ITransportSink *const last = std::exchange(near->sink, nullptr))
                last->OnDisconnect(reason, *near);
        }
    });
}

CSmartPointer<CThreadProxyTransport> CThreadProxyTransport::Make(CSmartPointer<ITransport> transport,
                                                                 std::shared_ptr<CThreadWrapper> user, int &result)
{
    const auto far = std::make_shared<Far>(std::move(transport), std::move(user));
    result = far->Open();
    if (result != UC_OK) {
        far->Close(result);
        return nullptr;
    }
    return new CThreadProxyTransport(far);
}

CThreadProxyTransport::CThreadProxyTransport(std::shared_ptr<Far> other)
    : user(other->user), limits(other->GetSendLimits()), far(std::move(other))
{
    far->near = this;
}

void CThreadProxyTransport::OnReleased()
{
    // From another thread it has to wait for the destructor, on the user's.
    if (user->IsCurrent())
        Disconnect(UC_OK);
}

int CThreadProxyTransport::Open(ITransportSink &sink)
{
    this->sink = &sink;
    return UC_OK;
}

int CThreadProxyTransport::SendDataByUDP(CDataPackage &package, unsigned mode, int lifetime, std::uint8_t channel)
{
    if (!far)
        return UC_ERROR_WRONG_STATE;
    if (const int refusal = limits.Check(package.GetPackageLength(), lifetime == 0 ? SEND_PLAIN : mode)) {
        UC_LOG(Error,
               "CThreadProxyTransport::SendData, too long, len=" << package.GetPackageLength() << " this=" << this);
        return refusal;
    }
    if (far->cannotSend && far->CanWait(mode))
        return UC_ERROR_INSUFFICIENT;
    // A copy owns its bytes, whoever owns those of the package.
    Far::Parcel parcel{package, mode, lifetime, channel};
    return far->network->GetMsgQueue().Post(
        [far = far, parcel = std::move(parcel)]() mutable { far->Send(std::move(parcel)); });
}

int CThreadProxyTransport::SetOption(int option, const TransportValue &value)
{
    if (!far)
        return UC_ERROR_WRONG_STATE;
    if (option == TP_OPT_BIND_THREAD)
        return UC_ERROR_INVALID_ARGUMENT;
    if (option == TP_OPT_TRANSPORT_FORCE_SEND) {
        far->cannotSend = false;
        return UC_OK;
    }
    return far->network->GetMsgQueue().Send([&] {
        const int result = far->SetOption(option, value);
        limits = far->GetSendLimits();
        return result;
    });
}

int CThreadProxyTransport::GetOption(int option, TransportValue &value)
{
    if (!far)
        return UC_ERROR_WRONG_STATE;
    switch (option) {
    case TP_OPT_TRANSPORT_TYPE: value = far->type; return UC_OK;
    case TP_OPT_TRANSPORT_PEER_ADDR: value = far->peer; return UC_OK;
    case TP_OPT_BIND_THREAD: value = far->network; return UC_OK;
    }
    return far->network->GetMsgQueue().Send([&] { return far->GetOption(option, value); });
}

int CThreadProxyTransport::Disconnect(int reason)
{
    sink = nullptr;
    const auto last = std::exchange(far, nullptr);
    if (!last)
        return UC_OK;
    UC_LOG(Info, "CThreadProxyTransport::Disconnect, reason=" << reason << " this=" << this);
    last->near = nullptr;
    return last->network->GetMsgQueue().Post([last, reason] { last->Close(reason); });
}
