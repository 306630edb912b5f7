/*
 * Runs one call's path negotiation on a work queue, so that the public calls return at once and
 * the session, its alarm and its sockets stay on one thread. A call first fetches its local
 * description, which creates the Negotiation, and then asks for the path, which may be known
 * already or must be waited for. Answers travel back through an object that belongs to the present
 * call, so replacing it drops what is still on its way. At the end the Negotiation is destroyed on
 * the queue, with or without handing over its sockets first.
 */
#include "messaging/calls/ice/DXICEManager.h"

#include "messaging/calls/ice/cpice_session.h"
#include "messaging/calls/ice/iceLog.h"
#include "messaging/calls/sockets/KeptSockets.h"
#include "platform/base/Relay.h"
#include "platform/base/WorkQueue.h"

using namespace std::chrono_literals;

namespace {

constexpr auto callerPatience = 30s, calleePatience = 35s;

// Two components for each medium: a video call has 1 and 2 for audio and 3 and 4 for video, the
// split that negotiateResultWithJsonString() expects of direct pairs.
int compCountOf(CPCallType type) { return type == CPCallType::Video ? 4 : 2; }

// One call's session and who waits for it, on the manager's thread.
class Negotiation
{
public:
    Negotiation(CPCallType type, DXICEManager::Described described) : type(type), described(std::move(described)) {}

    void beginAsCaller(const cpice_config &config)
    {
        session = cpice_session::cpice_new_caller(config, {[this] { described(local()); }, [this] { finish(); }});
        if (!session)
            described({});
    }

    void beginAsCallee(const cpice_config &config, const QByteArray &caller)
    {
        // The description is read before the start, because a start that skips the direct checks
        // destroys the agent from which cpice_get_local() reads. It is handed on only if the start
        // succeeded.
        const auto gathered = [this] {
            const CPSDP description = local();
            described(session->cpice_start_nego() ? std::optional(description) : std::nullopt);
        };
        session = cpice_session::cpice_new_callee(config, caller, {gathered, [this] { finish(); }});
        if (!session)
            described({});
    }

    // The caller brings the callee's content.
    void await(const std::optional<QByteArray> &callee, DXICEManager::Negotiated done)
    {
        // Taking isReady makes each description good for one negotiation; a second request, or one
        // that comes before the description, gets no path. Only the caller passes content, so only
        // its checks start here.
        if (!session || !std::exchange(isReady, false) || (callee && !session->cpice_caller_nego(*callee)))
            return done({});
        negotiated = std::move(done);
        patience.set(callee ? callerPatience : calleePatience, [this] { finish(); });
        // The start may have finished already, for instance when the direct way is skipped and
        // there is no relay. finish() then found nobody waiting, but the session keeps its result,
        // which is no longer empty.
        if (!session->cpice_get_nego_result().isEmpty())
            finish();
    }

    KeptSockets sockets() const { return session ? session->steal_nego_sockets() : KeptSockets(); }

private:
    CPSDP local()
    {
        isReady = true;
        CPSDP description;
        description.mediaType = type;
        description.setCandidatesJsonString(session->cpice_get_local());
        return description;
    }

    void finish()
    {
        // The session and the alarm both lead here, and the first one answers. After the alarm the
        // result is still empty, which gives no path.
        if (!negotiated)
            return;
        patience.cancel();
        const auto path = DXICEManager::negotiateResultWithJsonString(session->cpice_get_nego_result());
        iceLog(QString("connect type %1").arg(path ? int(path->type) : 0));
        std::exchange(negotiated, {})(path);
    }

    const CPCallType type;
    const DXICEManager::Described described;
    DXICEManager::Negotiated negotiated;
    std::unique_ptr<cpice_session> session;
    Alarm patience;
    bool isReady = false;
};

}

struct DXICEManager::Parts {
    // Waits for the answers of the present call; ending it ends the wait.
    std::unique_ptr<QObject> asker = std::make_unique<QObject>();
    std::optional<Negotiation> negotiation; // belongs to the queue
    std::optional<WorkQueue> startedQueue;  // most students never call

    WorkQueue &queue() { return startedQueue ? *startedQueue : startedQueue.emplace("ice_queue"); }

    void forget() { asker = std::make_unique<QObject>(); }

    void begin(CPCallType type, Described done, std::function<void(Negotiation &)> how)
    {
        // Must precede relayed(), so that the new answer is tied to the new asker. That capture is
        // evaluated here, on the calling thread, and not on the queue.
        forget();
        queue().async([=, this, done = relayed(asker.get(), done)] { how(negotiation.emplace(type, done)); });
    }

    void await(const std::optional<QByteArray> &callee, Negotiated done)
    {
        queue().async([=, this, done = relayed(asker.get(), done)] {
            if (negotiation)
                negotiation->await(callee, done);
            else
                done({});
        });
    }
};

DXICEManager::DXICEManager() : parts(std::make_unique<Parts>()) {}

DXICEManager::~DXICEManager() { destroyICE(); }

void DXICEManager::callerFetchLocalSDPWithType(CPCallType type, const QJsonObject &relayPairs,
                                               const QStringList &turnServers, Described done)
{
    cpice_config config{.compCount = compCountOf(type), .relayMS = relayPairs};
    for (const QString &server : turnServers)
        config.turnAddrs << cpice_session::serverOf(server);
    parts->begin(type, std::move(done), [config](Negotiation &it) { it.beginAsCaller(config); });
}

void DXICEManager::calleeFetchLocalSDPWithCallerSDP(const CPSDP &caller, CPCallType type, Described done)
{
    // Only a default: parse_remote_content() replaces it with the caller's servers, or with none
    // if the caller forces the relay.
    const cpice_config config{.compCount = compCountOf(type), .turnAddrs = {cpice_session::fixedServer()}};
    const QByteArray content = caller.candidatesJsonString().toUtf8();
    parts->begin(type, std::move(done), [=](Negotiation &it) { it.beginAsCallee(config, content); });
}

void DXICEManager::callerNegotiateWithRmoteSDP(const CPSDP &callee, Negotiated done)
{
    parts->await(callee.candidatesJsonString().toUtf8(), std::move(done));
}

void DXICEManager::calleeNegotiate(Negotiated done) { parts->await({}, std::move(done)); }

void DXICEManager::destroyICE()
{
    parts->forget();
    // Without this test, ending a manager that never had a call would start the queue for nothing.
    if (parts->startedQueue)
        parts->queue().async([parts = parts.get()] { parts->negotiation.reset(); });
}

std::future<KeptSockets> DXICEManager::takeSockets()
{
    const auto promise = std::make_shared<std::promise<KeptSockets>>();
    auto sockets = promise->get_future();
    parts->forget();
    parts->queue().async([promise, &negotiation = parts->negotiation] {
        KeptSockets kept = negotiation ? negotiation->sockets() : KeptSockets();
        negotiation.reset(); // first, so that it takes none of the media's datagrams
        promise->set_value(std::move(kept));
    });
    return sockets;
}

std::optional<CallPath> DXICEManager::negotiateResultWithJsonString(const QJsonObject &result)
{
    const bool isDirect = !result["pairs"].toArray().isEmpty();
    const QJsonArray pairs = result[isDirect ? "pairs" : "relay_pairs"].toArray();
    if (pairs.isEmpty())
        return {};
    const auto read = isDirect ? CPCandidate::initWithIceDictionary : CPCandidate::initWithRelayDictionary;
    // The relay has one channel for each medium, ICE two components; they come in the order of their numbers.
    const int lastOfVoice = isDirect ? 2 : 1;
    CallPath path{isDirect ? CPCallConnectType::Direct : CPCallConnectType::Relay};
    for (const QJsonValue pair : pairs) {
        // Direct pairs 1 to 4 give two of audio and two of video; relayed pairs 1 and 2 give one
        // of each.
        QList<CandidatePair> &medium = pair["comp_id"].toInt() <= lastOfVoice ? path.audio : path.video;
        medium << CandidatePair{read(pair["local"].toObject()), read(pair["remote"].toObject())};
    }
    return path;
}
