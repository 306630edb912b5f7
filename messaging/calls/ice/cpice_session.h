#pragma once

#include "messaging/calls/ice/Gateway.h"
#include "messaging/calls/ice/confice.h"

struct cpice_config {
    /// Two for the voice, and two more for a video.
    int compCount = 2;
    /// Objects of "host" and "port". Despite the name they serve for STUN, and only the first is asked.
    QJsonArray turnAddrs = {};
    /// The entries "caller" and "callee".
    QJsonObject relayMS = {};
};

/// One party's search for a path: ICE checks for a direct one and, beside them, the way through the relay, which is
/// taken when they fail. The parties learn of each other by their contents, which are JSON texts.
class cpice_session
{
public:
    /// They may not end the session.
    struct Callbacks {
        /// The local content can be had.
        std::function<void()> gathered;
        /// The result can be had.
        std::function<void()> finished;
    };

    /// Null when they cannot begin. The callee follows the caller's servers and relay section.
    static std::unique_ptr<cpice_session> cpice_new_caller(cpice_config config, Callbacks callbacks);
    static std::unique_ptr<cpice_session> cpice_new_callee(cpice_config config, const QByteArray &callerContent,
                                                           Callbacks callbacks);

    /// Before the negotiation starts.
    QByteArray cpice_get_local() const;

    [[nodiscard]] bool cpice_caller_nego(const QByteArray &calleeContent);
    [[nodiscard]] bool cpice_start_nego();
    /// With "pairs" or "relay_pairs" when there is a path. Empty while the negotiation runs.
    QJsonObject cpice_get_nego_result() const;

    /// Those of the result, so that they outlive the session.
    KeptSockets steal_nego_sockets() const;

    /// The messaging service's own STUN server, as an element of turnAddrs.
    static QJsonObject fixedServer();
    /// The same from "host:port" or "host".
    static QJsonObject serverOf(const QString &text);

private:
    enum class Direct { Undecided, Found, Failed };

    cpice_session(IceRole role, cpice_config config, Callbacks callbacks);

    bool parse_remote_content(const QByteArray &text);
    bool gather();
    void endGathering();
    void cb_on_ice_complete(bool success);
    bool isFinished() const;
    void tellIfFinished();
    QJsonArray directPairs() const;

    const IceRole role;
    const Gateway gateway;
    cpice_config config;
    Callbacks callbacks;

    IceCredentials remoteCredentials;
    QList<IceCandidate> remoteCandidates;
    bool forcesRelay = false, remoteForcesRelay = false;

    std::unique_ptr<IceAgent> agent;
    std::unique_ptr<confice> relay;
    Direct direct = Direct::Undecided;
    Alarm deadline;
};
