/*
 * Turns candidates into the JSON of descriptions and results and back, and makes agents through a
 * function looked up in a separate module. What comes in is checked for its component and type, so
 * that callers get a candidate or nothing.
 */
#include "messaging/calls/ice/IceAgent.h"

#include "messaging/calls/ice/iceLog.h"
#include "platform/base/Module.h"

std::optional<IceCandidate> IceCandidate::fromJson(const QJsonObject &json, int components)
{
    const IceCandidate candidate{.component = json["component"].toInt(),
                                 .type = json["type"].toString(),
                                 .foundation = json["foundation"].toString(),
                                 .priority = quint32(json["priority"].toInteger(-1)),
                                 .address = Endpoint::of(json["ip"].toString(), json["port"].toInteger()),
                                 .base = Endpoint::of(json["rel-addr"].toString(), json["rel-port"].toInteger())};
    // A missing component reads as 0 and so is refused; with two components, 3 is refused too.
    if (candidate.component < 1 || candidate.component > components)
        iceLog(QString("error comp_id %1").arg(candidate.component));
    else if (!QStringList{"host", "srflx", "relay"}.contains(candidate.type))
        iceLog("unknown candidate type: " + candidate.type.left(20));
    else
        return candidate;
    return {};
}

QJsonObject IceCandidate::candidate_to_json(int id) const
{
    QJsonObject json{{"component", component},
                     {"foundation", foundation},
                     {"generation", "0"},
                     {"network", "1"},
                     {"id", id},
                     {"ip", address.address.toString()},
                     {"port", address.port},
                     {"priority", qint64(priority)},
                     {"protocol", "udp"},
                     {"type", type}};
    if (type != "host") {
        // A candidate without a base names its own address, so that both fields are there for each
        // type but host.
        const Endpoint &related = base.isNull() ? address : base;
        json["rel-addr"] = related.address.toString();
        json["rel-port"] = related.port;
    }
    return json;
}

std::unique_ptr<IceAgent> IceAgent::create(const Options &options)
{
    // Looked up once for the process: if the module is missing then, each later create() gives
    // null as well.
    static const auto make = modules::function<decltype(newIceAgent)>("messaging_calls_ice_nice", "newIceAgent");
    return std::unique_ptr<IceAgent>(make && !options.localAddress.isNull() ? make(options) : nullptr);
}
