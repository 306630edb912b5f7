#pragma once

#include "messaging/calls/sockets/Endpoint.h"

#include <QJsonObject>

#include <functional>
#include <memory>
#include <optional>

enum class IceRole { Controlled = 1, Controlling = 2 };

/// The password belongs in no log.
struct IceCredentials {
    QString ufrag = {}, pwd = {};
};

struct IceCandidate {
    int component = 0;
    QString type = "host"; // or "srflx", "prflx", "relay"
    QString foundation = {};
    quint32 priority = 0;
    Endpoint address = {};
    /// The socket behind it.
    Endpoint base = {};

    /// As descriptions and results have it. A description may name no peer-reflexive candidate.
    static std::optional<IceCandidate> fromJson(const QJsonObject &json, int components);
    QJsonObject candidate_to_json(int id = 0) const;
};

/// One ICE session over UDP, with one socket for each component. It belongs to a thread with an event loop, from which
/// the callbacks come, each at most once; they may end the agent.
class IceAgent
{
public:
    struct Options {
        IceRole role;
        int components;
        QHostAddress localAddress;
        Endpoint stunServer = {};
        /// Drawn at random when empty.
        IceCredentials credentials = {};
        std::function<void()> gathered = {};
        /// Every component has its pair, or one has failed. Failure may never be told.
        std::function<void(bool success)> completed = {};
    };

    struct Pair {
        IceCandidate local, remote;
        int descriptor;
    };

    /// Null when the library is missing or no socket can be bound.
    static std::unique_ptr<IceAgent> create(const Options &options);
    virtual ~IceAgent() = default;

    virtual IceCredentials credentials() const = 0;
    /// The host candidate is there from the start.
    virtual QList<IceCandidate> candidates(int component) const = 0;

    [[nodiscard]] virtual bool startChecks(const IceCredentials &remote, const QList<IceCandidate> &candidates) = 0;
    virtual std::optional<Pair> selectedPair(int component) const = 0;
};

/// In the module messaging/calls/ice/nice.
extern "C" IceAgent *newIceAgent(const IceAgent::Options &options);
