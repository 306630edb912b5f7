/*
 * Opens the socket of a route and, when that leads to a relay, starts a chain of one-second alarms
 * that registers and sends heartbeats. Datagrams that read as relay answers end here and steer
 * isRegistered, while the others go to the owner's callback. The owner must see open succeed
 * before it sends.
 */
#include "messaging/calls/sockets/MediaLink.h"

#include "messaging/calls/sockets/KeptSockets.h"

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t secondsBetweenHeartbeats = 10;

}

MediaLink::MediaLink(const MediaRoute &route, Heartbeat heartbeat, CallSocket::Received received)
    : route(route), heartbeat(heartbeat), received(std::move(received)),
      socket(route.remote, [this](media::ByteSpan datagram) { receive(datagram); })
{
}

MediaLink::~MediaLink()
{
    if (route.member)
        send(relay::Request{relay::QuitKind, 0, *route.member}.bytes());
}

bool MediaLink::open(KeptSockets &kept)
{
    if (route.remote.isNull() || (route.member && !route.member->fitsPackets()))
        return false;
    if (!kept.cpice_get_global_socket(route.local.port, socket) && !socket.bind(route.local))
        return false;
    if (route.member)
        keepAlive(0);
    return true;
}

void MediaLink::keepAlive(std::uint32_t second)
{
    // Repeated each second until the relay confirms. A heartbeat answered with notRegistered
    // clears the flag, so registration starts again at the next turn.
    if (!isRegistered)
        send(relay::Request{relay::RegistrationKind, 0, *route.member}.bytes());
    // Seconds 0, 10 and 20 pass the numbers 0, 1 and 2 to the heartbeat.
    if (second % secondsBetweenHeartbeats == 0)
        send(relay::heartbeat(second / secondsBetweenHeartbeats, heartbeat == Heartbeat::Checked));
    nextSecond.set(1s, [=, this] { keepAlive(second + 1); });
}

void MediaLink::receive(media::ByteSpan datagram)
{
    const auto answer = relay::Answer::read(datagram);
    if (!answer)
        received(datagram);
    else if (answer->kind == relay::RegistrationKind && answer->status == answer->ok)
        isRegistered = true;
    else if (answer->kind == relay::HeartbeatKind && answer->status == answer->notRegistered)
        isRegistered = false;
}
