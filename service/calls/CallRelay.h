#pragma once

#include "messaging/calls/sockets/Endpoint.h"
#include "messaging/calls/wire/relay.h"

#include <QDeadlineTimer>
#include <QJsonObject>
#include <QUdpSocket>

#include <array>
#include <map>

namespace service {

/// Passes datagrams between the two parties of a call who cannot reach each other. A conference has a code for each
/// party and a channel for each medium; who has registered with them is heard by the other party on that channel.
class CallRelay
{
public:
    CallRelay();

    quint16 port() const { return socket.localPort(); }

    /// What the parties must know: "conferenceId", "serverIp", "serverPort", "channelId", for a video "vchannelId",
    /// and their "rcodes" under "caller" and "callee".
    QJsonObject open(const QString &caller, bool withVideo);
    /// Only its caller may end a conference. One that nobody ends goes when it has long been silent.
    bool remove(const QString &caller, const QString &conferenceId);

private:
    struct Conference {
        QString caller;
        std::array<std::string, 2> rcodes;
        /// Where each party is, for the channels from 1.
        std::vector<std::array<Endpoint, 2>> channels;
        QDeadlineTimer life;
    };

    void read();
    void take(media::ByteSpan datagram, const Endpoint &sender);
    void obey(const relay::Request &request, const Endpoint &sender);
    void forget(const Endpoint &sender);
    std::optional<Endpoint> partnerOf(const Endpoint &sender);
    void send(media::ByteSpan datagram, const Endpoint &receiver);

    QUdpSocket socket;
    std::map<std::string, Conference> conferences;
};

}
