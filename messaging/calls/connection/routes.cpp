#include "messaging/calls/connection/routes.h"

namespace {

Endpoint addressOf(const CPCandidate &candidate) { return Endpoint::of(candidate.ip, candidate.port.toInt()); }
Endpoint baseOf(const CPCandidate &candidate) { return Endpoint::of(candidate.raddr, candidate.rport.toInt()); }

std::optional<MediaRoute> routeOf(CPCallConnectType type, const QList<CandidatePair> &pairs)
{
    if (pairs.isEmpty() || type == CPCallConnectType::None)
        return {};
    const auto &[local, remote] = pairs.first();
    MediaRoute route{addressOf(local), addressOf(remote)};
    if (type == CPCallConnectType::Relay)
        route.member = {remote.candidateId.toStdString(), remote.channelId.toUInt(), remote.rcode.toStdString()};
    return route;
}

}

std::optional<MediaRoute> voiceRoute(const CallPath &path)
{
    auto route = routeOf(path.type, path.audio);
    if (!route || route->member)
        return route;
    const auto &[local, remote] = path.audio.first();
    // Two parties behind one public address talk from base to base. Host candidates of one machine have none.
    if (local.ip == remote.ip && !baseOf(local).isNull() && !baseOf(remote).isNull())
        route = {baseOf(local), baseOf(remote)};
    if (local.type == "srflx" && !baseOf(local).isNull())
        route->local = baseOf(local);
    return route;
}

std::optional<MediaRoute> videoRoute(const CallPath &path) { return routeOf(path.type, path.video); }
