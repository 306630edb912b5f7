#pragma once

#include "classroom/conference/units/Unit.h"
#include "classroom/net/Transport.h"

#include <deque>
#include <functional>
#include <memory>
#include <set>

namespace service::classroom {

class Links;

/// A client's connection. What it cannot take now waits here; a client that falls too far behind is cut off.
class Link final : public std::enable_shared_from_this<Link>, private ITransportSink
{
public:
    Link(CSmartPointer<ITransport> transport, Links &owner);
    ~Link() { transport->Disconnect(UC_OK); }

    void send(CDataPackage message) { queue(std::move(message), waiting); }
    void send(UnitView unit) { queue(unit, waiting); }
    /// Pieces of files let everything else go first.
    void sendPiece(UnitView unit) { queue(unit, pieces); }
    /// More waits than the pictures that a newcomer gets at once, apart from pieces of files.
    bool isBehind() const { return waiting.bytes > 32 << 20; }
    /// Late voice is of no use, so where the connection can, it goes past what waits.
    void sendVoice(const CDataPackage &message);
    /// Ends the connection and calls `closed`, which also happens when the client ends it.
    void close();

    std::string peerHost() const;
    bool isUdp() const;

    std::function<void(CDataPackage &message)> received;
    std::function<void()> closed;

private:
    struct Queue {
        std::deque<CDataPackage> messages{};
        std::size_t bytes = 0;
    };

    void queue(CDataPackage message, Queue &place);
    void queue(UnitView unit, Queue &place);
    void fitToLine();
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override;
    void OnDisconnect(int, ITransport &) override { close(); }

    const CSmartPointer<ITransport> transport;
    Links &owner;
    Queue waiting, pieces;
    bool isNarrow = false;        // the system has less than all its room, for the sake of pieces
    std::int64_t held = 32 << 10; // what the system may take at once while pieces wait
    std::uint64_t confirmed = 0;  // bytes
};

/// Keeps links until they are closed. Those that go with it tell nobody.
class Links
{
public:
    Link &add(CSmartPointer<ITransport> transport);
    void closeAll();

private:
    friend class Link;

    std::set<std::shared_ptr<Link>> open;
};

}
