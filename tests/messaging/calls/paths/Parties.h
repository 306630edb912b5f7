#pragma once

#include "messaging/base/Shared.h"
#include "messaging/calls/connection/CallMedia.h"
#include "messaging/calls/ice/DXICEManager.h"
#include "service/LocalService.h"
#include "service/calls/CallServers.h"
#include "tests/messaging/calls/paths/Room.h"
#include "tests/support/ScriptedPeer.h"

#include <gtest/gtest.h>

#include <QJsonArray>
#include <QJsonDocument>

/// One end of a call below the signalling.
struct Party {
    explicit Party(double hertz) : room(std::make_shared<Room>(hertz)) {}

    QJsonObject content() const { return QJsonDocument::fromJson(local->candidatesJsonString().toUtf8()).object(); }

    DXICEManager::Described describe()
    {
        isDescribed = isNegotiated = false;
        return [this](auto description) { std::tie(local, isDescribed) = std::pair(description, true); };
    }

    DXICEManager::Negotiated negotiate()
    {
        isNegotiated = false;
        return [this](auto found) { std::tie(path, isNegotiated) = std::pair(found, true); };
    }

    CPOutcome start()
    {
        std::optional<CPOutcome> outcome;
        const auto render = [this](const QImage &picture) { seen.change([&](auto &all) { all << picture; }); };
        media.start({.sessionId = "sid",
                     .path = path.value_or(CallPath()),
                     .sound = room,
                     .video = CallMedia::Video{.render = render},
                     .started = [&](CPOutcome it) { outcome = it; },
                     .failed = [this](const CPError &error) { failures << error; }});
        EXPECT_TRUE(waitFor([&] { return outcome.has_value(); }));
        return outcome.value_or(CPError());
    }

    std::optional<CPSDP> local;
    std::optional<CallPath> path;
    bool isDescribed = false, isNegotiated = false;
    QList<CPError> failures;
    Shared<QList<QImage>> seen;
    const std::shared_ptr<Room> room;
    DXICEManager ice;
    CallMedia media{ice};
};

inline CPSDP descriptionOf(const QJsonObject &content)
{
    CPSDP description;
    description.setCandidatesJsonString(QJsonDocument(content).toJson());
    return description;
}

/// A caller, a callee and the service's STUN server and relay.
class Parties : public testing::Test
{
protected:
    using Tamper = std::function<void(QJsonObject &content)>;

    void SetUp() override { ASSERT_EQ(service.startCalls(), std::nullopt); }

    /// What the signalling makes of the conference.
    QJsonObject relayEntries(CPCallType type)
    {
        conference = service.callServers().openConference("alice", type == CPCallType::Video);
        QJsonObject entries;
        for (const char *party : {"caller", "callee"}) {
            QJsonObject entry = conference;
            entry["rcode"] = entry.take("rcodes")[party];
            entry.remove("turnServers");
            entries[party] = entry;
        }
        return entries;
    }

    void offer(CPCallType type, const QJsonObject &relay)
    {
        const QStringList servers = conference["turnServers"].toVariant().toStringList();
        caller.ice.callerFetchLocalSDPWithType(type, relay, servers, caller.describe());
        ASSERT_TRUE(waitFor([&] { return caller.isDescribed; }) && caller.local);
    }

    /// Both contents pass through `tamper` on their way.
    void answer(
        CPCallType type, const Tamper &tamper = [](QJsonObject &) {})
    {
        const auto onTheWay = [&](QJsonObject content) {
            tamper(content);
            return descriptionOf(content);
        };
        callee.ice.calleeFetchLocalSDPWithCallerSDP(onTheWay(caller.content()), type, callee.describe());
        ASSERT_TRUE(waitFor([&] { return callee.isDescribed; }) && callee.local);
        callee.ice.calleeNegotiate(callee.negotiate());
        caller.ice.callerNegotiateWithRmoteSDP(onTheWay(callee.content()), caller.negotiate());
    }

    bool areNegotiated() const { return caller.isNegotiated && callee.isNegotiated; }

    void findPath(CPCallType type)
    {
        ASSERT_NO_FATAL_FAILURE(offer(type, relayEntries(type)));
        ASSERT_NO_FATAL_FAILURE(answer(type));
        ASSERT_TRUE(waitFor([&] { return areNegotiated(); }) && caller.path && callee.path);
    }

    void startBoth()
    {
        ASSERT_FALSE(caller.start());
        ASSERT_FALSE(callee.start());
    }

    LocalService service;
    QJsonObject conference;
    Party caller{440}, callee{1300};
};
