/*
 * Joins two steps into one attempt: the base connector brings a transport, a new `Client` shakes
 * hands over it, and the sink gets either the connected client or the error. Each AsyncConnect
 * first cancels the attempt before it, so at most one is under way.
 */
#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"

#include <string>
#include <utility>

/// Opens TP connections: another connector reaches the server, then `Client` comes to terms with it. Lives on a network
/// thread.
template <class Client>
class CTPConnectorT final : public CReferenceControlTimerDeleteT<IConnector>, private IAcceptorConnectorSink
{
public:
    explicit CTPConnectorT(CSmartPointer<IConnector> base) : base(std::move(base)) {}

    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &peer, const ConnectOptions &options) override
    {
        CancelConnect();
        this->sink = &sink;
        channel = options.channel;
        base->AsyncConnect(*this, peer, options);
    }

    void CancelConnect() override
    {
        // The sink goes first, so that an answer caused by the calls below reaches nobody.
        sink = nullptr;
        base->CancelConnect();
        if (const auto last = std::exchange(m_client, nullptr))
            last->Disconnect(UC_OK);
    }

private:
    void OnReleased() override { CancelConnect(); }

    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override
    {
        if (result != UC_OK)
            return Answer(result);
        m_client = new Client(std::move(transport), channel);
        m_client->Connect([this](int answer) { Answer(answer); });
    }

    void Answer(int result)
    {
        // The local pointer keeps the client alive during the call. As the members are already
        // empty, the sink may start another attempt from inside it.
        const auto client = std::exchange(m_client, nullptr);
        if (IAcceptorConnectorSink *const asker = std::exchange(sink, nullptr))
            asker->OnConnectIndication(result, result == UC_OK ? client : nullptr, *this);
    }

    const CSmartPointer<IConnector> base;
    IAcceptorConnectorSink *sink = nullptr;
    std::string channel;
    CSmartPointer<Client> m_client; // while it shakes hands
};
