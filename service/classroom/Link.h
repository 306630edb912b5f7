#pragma once

#include "classroom/base/EngineClock.h"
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

    void send(CDataPackage message) { queue({std::move(message)}, waiting); }
    void send(UnitView unit) { queue(unit, waiting); }
    /// Pieces of files and pictures of a video let everything else go first, and take turns.
    void sendPiece(UnitView unit) { queue(unit, pieces); }
    /// A change of its source's picture before is dropped when it is late and a whole picture waits behind it.
    void sendPicture(CDataPackage message, std::uint32_t source, bool isChange)
    {
        queue({std::move(message), source, isChange}, pictures);
    }
    /// More waits than the pictures that a newcomer gets at once, apart from pieces of files.
    bool isBehind() const { return waiting.bytes + pictures.bytes > 32 << 20; }
    /// Late voice is of no use, so where the connection can, it goes past what waits.
    void sendVoice(const CDataPackage &message);
    /// Ends the connection and calls `closed`, which also happens when the client ends it.
    void close();

    std::string peerHost() const;
    bool isUdp() const;

    std::function<void(CDataPackage &message)> received;
    std::function<void()> closed;

private:
    struct Message {
        CDataPackage data;
        std::uint32_t source = 0;
        bool isChange = false; // of the picture before it, and may be dropped
        std::size_t length = data.GetPackageLength();
        EngineClock::time_point since = EngineClock::now();
    };
    struct Queue {
        std::deque<Message> messages{};
        std::size_t bytes = 0;

        bool empty() const { return messages.empty(); }
        void pop()
        {
            bytes -= messages.front().length;
            messages.pop_front();
        }
    };

    void queue(Message message, Queue &place);
    void queue(UnitView unit, Queue &place);
    void dropLatePictures();
    Queue *next();
    void fitToLine();
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override;
    void OnDisconnect(int, ITransport &) override { close(); }

    const CSmartPointer<ITransport> transport;
    Links &owner;
    Queue waiting, pieces, pictures;
    std::int64_t picturesAhead = 0;    // bytes that pieces may send before the next picture
    std::set<std::uint32_t> brokenOff; // sources of which a picture was dropped: changes of it are of no use
    bool isNarrow = false;             // the system has less than all its room, for the sake of what may overtake
    std::int64_t held = 32 << 10;      // what the system may take at once while pieces or pictures wait
    std::uint64_t confirmed = 0;       // bytes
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
