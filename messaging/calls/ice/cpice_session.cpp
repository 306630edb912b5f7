/*
 * Tries a direct path and a relayed one side by side and prefers the direct. Gathering yields the
 * local description; once the other side's content is parsed, cpice_start_nego() registers with
 * the relay and starts the direct checks. A direct success cancels the relay, a failure lets it be
 * selected, and the session is finished when neither is left undecided. The caller's content also
 * brings the callee its servers and relay entries, so the callee parses before it gathers, while
 * the caller gathers first. Each callback is emptied before it runs and so comes once.
 */
#include "messaging/calls/ice/cpice_session.h"

#include "messaging/calls/ice/iceLog.h"
#include "messaging/calls/sockets/KeptSockets.h"
#include "platform/base/Configuration.h"

#include <QJsonDocument>
#include <QRandomGenerator>

using namespace std::chrono_literals;

namespace {

constexpr auto longestGathering = 3000ms, longestChecks = 4000ms;
constexpr int mostCandidates = 8, mostServers = 8, stunPort = 3478;

Endpoint endpointOf(const QJsonValue &server)
{
    return Endpoint::of(server["host"].toString(), server["port"].toInteger(stunPort));
}

}

QJsonObject cpice_session::serverOf(const QString &text)
{
    // "host:5000" gives the port 5000. Without exactly one colon no port is set, and endpointOf()
    // falls back to 3478.
    const QStringList parts = text.split(':');
    QJsonObject server{{"host", parts[0]}};
    if (parts.size() == 2)
        server["port"] = parts[1].toInt();
    return server;
}

QJsonObject cpice_session::fixedServer() { return serverOf(configuration::text("callStunServer")); }

cpice_session::cpice_session(IceRole role, cpice_config config, Callbacks callbacks)
    : role(role), gateway(Gateway::towards(endpointOf(fixedServer()))), config(std::move(config)),
      callbacks(std::move(callbacks))
{
}

std::unique_ptr<cpice_session> cpice_session::cpice_new_caller(cpice_config config, Callbacks callbacks)
{
    iceLog("cpice_new_caller");
    // Both parties' entries get the same number, from 0 to 999999, and the callee receives it
    // inside the description. confice drops messages that carry another.
    const int sessionId = QRandomGenerator::global()->bounded(1'000'000);
    for (const char *party : {"caller", "callee"}) {
        if (QJsonObject entry = config.relayMS.value(party).toObject(); !entry.isEmpty()) {
            entry["sessionId"] = sessionId;
            config.relayMS[party] = entry;
        }
    }
    std::unique_ptr<cpice_session> session(new cpice_session(IceRole::Controlling, config, std::move(callbacks)));
    return session->gather() ? std::move(session) : nullptr;
}

std::unique_ptr<cpice_session> cpice_session::cpice_new_callee(cpice_config config, const QByteArray &callerContent,
                                                               Callbacks callbacks)
{
    iceLog("cpice_new_callee");
    std::unique_ptr<cpice_session> session(new cpice_session(IceRole::Controlled, config, std::move(callbacks)));
    return session->parse_remote_content(callerContent) && session->gather() ? std::move(session) : nullptr;
}

bool cpice_session::parse_remote_content(const QByteArray &text)
{
    const QJsonDocument document = QJsonDocument::fromJson(text);
    const QJsonObject content = document.object();
    remoteCredentials = {content["ufrag"].toString(), content["pwd"].toString()};
    // Without a ufrag the candidates are ignored but the content is not refused, so the relay may
    // still be tried.
    const QJsonArray candidates = remoteCredentials.ufrag.isEmpty() ? QJsonArray() : content["candidates"].toArray();
    if (!document.isObject() || candidates.size() > mostCandidates) {
        iceLog("parse remote content fail !!!");
        return false;
    }
    for (const QJsonValue json : candidates) {
        auto candidate = IceCandidate::fromJson(json.toObject(), config.compCount);
        if (!candidate)
            return false;
        candidate->address = gateway.ipv4_to_ipv6(candidate->address);
        iceLog(QString("remote cand: comp_id=%1, typ=%2, addr=%3")
                   .arg(candidate->component)
                   .arg(candidate->type, candidate->address.text()));
        remoteCandidates << *candidate;
    }

    // A caller that has entries keeps its own; the callee starts with none and takes the caller's.
    if (config.relayMS.isEmpty())
        config.relayMS = content["relayMS"].toObject();
    remoteForcesRelay = content["forceRelay"].toInteger() != 0;
    // The callee follows the caller: an empty list here makes gather() force the relay on this
    // side too.
    if (const QJsonArray servers = content["turnAddrs"].toArray();
        role == IceRole::Controlled && (remoteForcesRelay || !servers.isEmpty()))
        config.turnAddrs = remoteForcesRelay ? QJsonArray() : servers;
    return true;
}

bool cpice_session::gather()
{
    while (config.turnAddrs.size() > mostServers)
        config.turnAddrs.removeLast();
    // Even then an agent is made: its credentials go into the description, and confice uses them
    // for its own checks.
    forcesRelay = config.turnAddrs.isEmpty();
    const Endpoint stunServer = forcesRelay ? Endpoint() : gateway.ipv4_to_ipv6(endpointOf(config.turnAddrs.first()));
    // The one host candidate is this machine's address towards the service.
    const QHostAddress local =
        CallSocket::addressTowards(stunServer.isNull() ? gateway.ipv4_to_ipv6(endpointOf(fixedServer())) : stunServer);
    iceLog(QString("before ice: role=%1, compCount=%2, local=%3, stun=%4, force_relay=%5")
               .arg(int(role))
               .arg(config.compCount)
               .arg(local.toString(), stunServer.text())
               .arg(forcesRelay));

    agent = IceAgent::create({.role = role,
                              .components = config.compCount,
                              .localAddress = local,
                              .stunServer = stunServer,
                              .gathered = [this] { endGathering(); },
                              .completed = [this](bool success) { cb_on_ice_complete(success); }});
    if (!agent)
        iceLog("error creating ice strans");
    // A server that does not answer delays the description by 3 seconds at most; it then goes out
    // with the candidates found so far.
    deadline.set(longestGathering, [this] { endGathering(); });
    return agent != nullptr;
}

void cpice_session::endGathering()
{
    if (const auto gathered = std::exchange(callbacks.gathered, {})) {
        // Must come before the call: on the callee, gathered() starts the negotiation, which sets
        // this same alarm for the checks, and a later cancel would stop that.
        deadline.cancel();
        gathered();
    }
}

QByteArray cpice_session::cpice_get_local() const
{
    QJsonArray candidates;
    // The id counts from 0 anew for each component.
    for (int component = 1; component <= config.compCount; ++component)
        for (int id = 0; const IceCandidate &candidate : agent->candidates(component))
            candidates << candidate.candidate_to_json(id++);
    const auto [ufrag, pwd] = agent->credentials();
    QJsonObject content{{"ufrag", ufrag}, {"pwd", pwd}, {"candidates", candidates}};
    if (!config.relayMS.isEmpty())
        content["relayMS"] = config.relayMS;
    if (forcesRelay)
        content["forceRelay"] = 1;
    else
        content["turnAddrs"] = config.turnAddrs;
    return QJsonDocument(content).toJson(QJsonDocument::Compact) + '\n';
}

bool cpice_session::cpice_caller_nego(const QByteArray &calleeContent)
{
    return parse_remote_content(calleeContent) && cpice_start_nego();
}

bool cpice_session::cpice_start_nego()
{
    QJsonObject entry = config.relayMS.value(role == IceRole::Controlling ? "caller" : "callee").toObject();
    if (!entry.isEmpty()) {
        entry["serverIp"] = gateway.ipv4_to_ipv6(QHostAddress(entry["serverIp"].toString())).toString();
        // Made before the direct checks, since skipping or failing them destroys the agent whose
        // credentials are needed here.
        relay = confice::confice_create(
            {entry, role, agent->credentials(), remoteCredentials, [this] { tellIfFinished(); }});
        if (!relay) {
            iceLog("creating confice fail!!!");
            return false;
        }
        // Registration runs alongside the direct checks, so that less waiting is left if they
        // fail.
        relay->confice_kick_reg();
    }
    if (!forcesRelay && !remoteForcesRelay && agent->startChecks(remoteCredentials, remoteCandidates)) {
        // The agent may never report a failure, so 4 seconds without a result count as one.
        deadline.set(longestChecks, [this] { cb_on_ice_complete(false); });
    } else {
        iceLog("skip start ice");
        // With no relay this finishes the session before the function returns; an owner that is
        // not yet waiting must then ask for the result itself.
        cb_on_ice_complete(false);
    }
    return true;
}

void cpice_session::cb_on_ice_complete(bool success)
{
    // The first outcome stands. A success that comes after the deadline must not revive a path
    // that has been given up.
    if (direct != Direct::Undecided)
        return;
    iceLog(success ? "ice nego result : OK" : "ice nego result : FAIL");
    deadline.cancel();
    direct = success ? Direct::Found : Direct::Failed;
    // Were it to go on answering, the other side could still take the path that this one has given up.
    if (!success)
        agent.reset();
    // confice_cancel() calls back into tellIfFinished() if the relay was still at work, so direct
    // has to be set by now; the call at the end then finds the callback gone.
    if (relay && success)
        relay->confice_cancel();
    else if (relay)
        relay->confice_kick_select_relay();
    tellIfFinished();
}

bool cpice_session::isFinished() const { return direct != Direct::Undecided && (!relay || relay->isFinal()); }

void cpice_session::tellIfFinished()
{
    if (isFinished() && callbacks.finished)
        std::exchange(callbacks.finished, {})();
}

QJsonArray cpice_session::directPairs() const
{
    QJsonArray pairs;
    for (int component = 1; component <= config.compCount; ++component) {
        if (auto pair = agent->selectedPair(component)) {
            pair->local.address = pair->local.base; // where the media's socket is
            pairs << QJsonObject{{"comp_id", component},
                                 {"local", pair->local.candidate_to_json()},
                                 {"remote", pair->remote.candidate_to_json()}};
        }
    }
    return pairs;
}

QJsonObject cpice_session::cpice_get_nego_result() const
{
    // Empty means undecided, while a finished session without a path gives the result -1. The
    // owner relies on this to tell whether it still has to wait.
    if (!isFinished())
        return {};
    if (direct == Direct::Found)
        return {{"result", 0}, {"pairs", directPairs()}};
    if (const QJsonArray pairs = relay ? relay->build_relay_pairs_json() : QJsonArray(); !pairs.isEmpty())
        return {{"result", 0}, {"relay_pairs", pairs}};
    return {{"result", -1}};
}

KeptSockets cpice_session::steal_nego_sockets() const
{
    KeptSockets kept;
    if (direct == Direct::Failed && relay)
        relay->confice_get_sockets(kept);
    // The test of direct stands in the loop's condition because the agent no longer exists after a
    // failure.
    for (int component = 1; direct == Direct::Found && component <= config.compCount; ++component) {
        const auto pair = agent->selectedPair(component);
        if (!pair)
            continue;
        // Each side takes the first pair that works, so the other may send from another of its candidates.
        QList<Endpoint> peers{pair->remote.address};
        for (const IceCandidate &candidate : remoteCandidates)
            if (candidate.component == component)
                peers << candidate.address;
        // The port is that of the base, the socket itself; behind a NAT the candidate's own port
        // may differ.
        kept.keep(pair->descriptor, pair->local.base.port, peers);
    }
    return kept;
}
