#include "service/calls/CallServers.h"

#include "service/calls/CallRelay.h"

#include <QDir>
#include <QJsonArray>

namespace service {

CallServers::CallServers(const QString &folder, bool prefersUsualPorts)
    : folder(QDir(folder).absolutePath()), stunPort(ChildServer::freePort(prefersUsualPorts ? 3478 : 0))
{
    queue.sync([this] { relay = std::make_unique<CallRelay>(); });
}

CallServers::~CallServers()
{
    coturn.kill(); // it has nothing to save, and takes seconds over its goodbye
    queue.sync([this] { relay.reset(); });
}

std::optional<QString> CallServers::start()
{
    if (coturn.isRunning())
        return {};
    const QByteArray settings = R"(stun-only
listening-ip=127.0.0.1
relay-ip=127.0.0.1
relay-threads=0
no-tcp
no-tls
no-dtls
no-cli
no-rfc5780
log-file=stdout
pidfile=coturn.pid
userdb=users.db
listening-port=)"
        + QByteArray::number(stunPort) + '\n';
    return coturn.start({.program = ChildServer::unpacked("usr/bin/turnserver"),
                         .arguments = {"-c", folder + "/turnserver.conf"},
                         .folder = folder,
                         .files = {{"turnserver.conf", settings}},
                         .answers = [this] { return answers(); }});
}

bool CallServers::answers() const
{
    const QByteArray bindingRequest = QByteArray::fromHex("000100002112a442") + "are you up ?";
    QUdpSocket socket;
    return socket.bind(QHostAddress::LocalHost)
        && socket.writeDatagram(bindingRequest, QHostAddress::LocalHost, stunPort) > 0 && socket.waitForReadyRead(50);
}

void CallServers::serve(HttpServer &server)
{
    server.handlers["/calls/conferences"] = [this](const Request &request) {
        return json(openConference(request["caller"], request.number("video") != 0));
    };
    server.handlers["/calls/conferences/remove"] = [this](const Request &request) {
        return json({{"removed", removeConference(request["caller"], request["conferenceId"])}});
    };
}

QJsonObject CallServers::clientConfiguration() const { return {{"callStunServer", stunServer()}}; }

QJsonObject CallServers::openConference(const QString &caller, bool withVideo)
{
    QJsonObject facts = queue.sync([&] { return relay->open(caller, withVideo); });
    facts["turnServers"] = offersStun ? QJsonArray{stunServer()} : QJsonArray();
    return facts;
}

bool CallServers::removeConference(const QString &caller, const QString &conferenceId)
{
    return queue.sync([&] { return relay->remove(caller, conferenceId); });
}

}
