#pragma once

#include "classroom/base/ThreadManager.h"
#include "classroom/net/Connector.h"

#include <string>
#include <vector>

/// Takes the answer of a connector and hears the transport that comes with it.
struct RecordingSink : IAcceptorConnectorSink, ITransportSink {
    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override
    {
        note();
        results.push_back(result);
        this->transport = transport;
        if (transport)
            transport->Open(*this);
    }
    void OnReceive(CDataPackage &package, ITransport &) override
    {
        note();
        received += package.FlattenPackage();
    }
    void OnSend(ITransport &) override
    {
        note();
        ++room;
    }
    void OnDisconnect(int reason, ITransport &) override
    {
        note();
        reasons.push_back(reason);
    }

    std::vector<int> results;
    CSmartPointer<ITransport> transport;
    std::string received;
    int room = 0;
    std::vector<int> reasons;
    bool strayed = false; // a call came on another thread than the one that made the sink

private:
    void note() { strayed |= std::this_thread::get_id() != home; }

    const std::thread::id home = std::this_thread::get_id();
};
