#pragma once

#include "service/base/HttpServer.h"
#include "service/servers/ChildServer.h"

#include <QJsonObject>

#include <atomic>

namespace service {

class CallRelay;

/// What helps two callers to find each other: coturn, which tells each its public address, and the relay, on a thread
/// of its own. The chat server asks for a call's conference at /calls/conferences.
class CallServers
{
public:
    CallServers(const QString &folder, bool prefersUsualPorts);
    ~CallServers();

    /// Starts coturn unless it runs; or tells why it cannot.
    [[nodiscard]] std::optional<QString> start();
    void serve(HttpServer &server);

    QJsonObject clientConfiguration() const;

    /// What CallRelay::open() tells, and the "turnServers".
    QJsonObject openConference(const QString &caller, bool withVideo);
    bool removeConference(const QString &caller, const QString &conferenceId);

    /// Callers who are told of no STUN server go through the relay at once.
    std::atomic<bool> offersStun = true;
    ChildServer coturn;

private:
    QString stunServer() const { return "127.0.0.1:" + QString::number(stunPort); }
    bool answers() const;

    const QString folder;
    const quint16 stunPort;
    std::unique_ptr<CallRelay> relay;
    WorkQueue queue{"call relay"};
};

}
