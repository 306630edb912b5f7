#pragma once

#include "messaging/base/Clock.h"
#include "messaging/calls/sockets/CallSocket.h"
#include "messaging/calls/wire/relay.h"

#include <atomic>

class KeptSockets;

/// Where the voice or the video of a call goes: to the other party, or to the relay.
struct MediaRoute {
    Endpoint local, remote;
    std::optional<relay::Member> member = {};
};

/// The socket of the voice or of the video. On a relayed route it registers, keeps the registration alive, and quits
/// when it ends; the relay's own answers go no further.
class MediaLink
{
public:
    enum class Heartbeat { Plain, Checked };

    MediaLink(const MediaRoute &route, Heartbeat heartbeat, CallSocket::Received received);
    ~MediaLink();

    /// On the socket that was kept for the route, else on one of its own. The relay's answer is not waited for.
    [[nodiscard]] bool open(KeptSockets &kept);

    void send(media::ByteSpan datagram) { socket.send(datagram); }
    /// From any thread: runs the work on the link's, unless the link has ended by then.
    void post(std::function<void()> work)
    {
        QMetaObject::invokeMethod(&nextSecond, std::move(work), Qt::QueuedConnection);
    }
    /// Direct, or registered; any thread may ask.
    bool isReady() const { return !route.member || isRegistered; }

private:
    void receive(media::ByteSpan datagram);
    void keepAlive(std::uint32_t second);

    const MediaRoute route;
    const Heartbeat heartbeat;
    const CallSocket::Received received;
    CallSocket socket;
    Alarm nextSecond;
    std::atomic<bool> isRegistered = false;
};
