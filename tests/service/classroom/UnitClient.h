#pragma once

#include "classroom/conference/units/UcPduBase.h"
#include "classroom/net/tp/TPMgr.h"
#include "tests/classroom/support/pumpUntil.h"

#include <gtest/gtest.h>

#include <list>

/// One bare link to a conference server, on the main thread of a running engine.
class UnitClient final : IAcceptorConnectorSink, ITransportSink
{
public:
    explicit UnitClient(const std::string &address, int type = CONNECTION_TP_TCP)
        : connector(CTPMgr::CreateConnector(type))
    {
        CNetAddress peer;
        peer.Set(address);
        connector->AsyncConnect(*this, peer, {});
        waitUntil([&] { return bool(transport); }, "a connection");
    }
    ~UnitClient() { transport->Disconnect(UC_OK); }

    void send(UnitView unit)
    {
        CDataPackage message;
        EXPECT_EQ(Encode(unit, message), UC_OK);
        waitUntil([&] { return transport->SendDataByUDP(message, SEND_RELIABLE, -1, 0) == UC_OK; }, "room to send");
    }

    void pause(bool on) { transport->SetOption(TP_OPT_TRANSPORT_PAUSE, on); }

    /// Takes the oldest unit of that type, when there is one.
    template <class Unit>
    Unit next()
    {
        waitUntil([&] { return has<Unit>(); }, "unit " + std::to_string(Unit::type));
        const auto found = std::ranges::find(arrived, Unit::type, &AnyPdu::GetType);
        const Unit unit = *found->template As<Unit>();
        arrived.erase(found);
        return unit;
    }

    template <class Answer>
    Answer ask(UnitView request)
    {
        send(request);
        return next<Answer>();
    }

    template <class Unit>
    bool has() const
    {
        return std::ranges::count(arrived, Unit::type, &AnyPdu::GetType) > 0;
    }

    static void waitUntil(const std::function<bool()> &holds, const std::string &what)
    {
        if (!pumpUntil(holds))
            throw std::runtime_error("waited in vain for " + what);
    }

    std::list<CUcPduBase> arrived;
    bool isCut = false;

private:
    void OnConnectIndication(int, CSmartPointer<ITransport> connected, IConnector &) override
    {
        transport = connected;
        if (transport)
            transport->Open(*this);
    }
    void OnReceive(CDataPackage &package, ITransport &) override
    {
        EXPECT_EQ(CUcPduBase::DecodePdu(package, arrived.emplace_back()), UC_OK);
    }
    void OnSend(ITransport &) override {}
    void OnDisconnect(int, ITransport &) override { isCut = true; }

    CSmartPointer<IConnector> connector;
    CSmartPointer<ITransport> transport;
};
