/*
 * Connects code under test to a test without a network: packages that are sent go to the callback
 * sent, and bytes given to receive() go to the sink passed to Open(). TestSink is a sink that
 * records the calls made to it.
 */
#pragma once

#include "classroom/net/Transport.h"

#include <functional>
#include <string>
#include <vector>

/// A transport that gives what it sends to the test.
class TestTransport : public CReferenceControlT<ITransport>
{
public:
    std::function<void(CDataPackage)> sent;
    bool full = false;
    bool closed = false;

    void receive(CDataPackage bytes)
    {
        // Before Open() and after Disconnect() there is no sink, and the bytes are dropped.
        if (sink)
            sink->OnReceive(bytes, *this);
    }
    void receive(const std::string &bytes) { receive(CDataPackage(bytes)); }

    int Open(ITransportSink &opened) override
    {
        sink = &opened;
        return UC_OK;
    }
    ITransportSink *GetSink() const override { return sink; }
    int SendData(CDataPackage &package) override
    {
        if (full)
            return UC_ERROR_INSUFFICIENT;
        // The exchange leaves the caller's package empty, while a full transport leaves it
        // untouched. The callback must be set before this, as calling an empty std::function
        // throws.
        sent(std::exchange(package, {}));
        return UC_OK;
    }
    int SetOption(int, const TransportValue &) override { return UC_ERROR_INVALID_ARGUMENT; }
    int GetOption(int, TransportValue &) override { return UC_ERROR_INVALID_ARGUMENT; }
    int Disconnect(int) override
    {
        closed = true;
        sink = nullptr;
        return UC_OK;
    }

private:
    ITransportSink *sink = nullptr;
};

/// Remembers what a transport told.
struct TestSink : ITransportSink {
    std::vector<std::string> received;
    int rooms = 0;
    int reason = 0;

    void OnReceive(CDataPackage &package, ITransport &) override { received.push_back(package.FlattenPackage()); }
    void OnSend(ITransport &) override { ++rooms; }
    void OnDisconnect(int why, ITransport &) override { reason = why; }
};
