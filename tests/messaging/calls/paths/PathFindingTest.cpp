#include "messaging/base/Clock.h"
#include "messaging/calls/ice/Gateway.h"
#include "messaging/calls/sockets/CallSocket.h"
#include "messaging/calls/sockets/KeptSockets.h"
#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Folders.h"
#include "tests/messaging/calls/paths/Listener.h"
#include "tests/messaging/calls/paths/Parties.h"

using namespace std::chrono_literals;
using enum CPCallType;

namespace {

class PathFinding : public Parties
{
protected:
    static QByteArray log() { return folders::readFile(DirectoryUtils::logDir() + "/icelog.txt"); }

    // Every candidate leads to a socket that never answers.
    Tamper firewall()
    {
        return [this](QJsonObject &content) {
            QJsonArray blocked;
            for (const QJsonValue value : content["candidates"].toArray()) {
                QJsonObject candidate = value.toObject();
                candidate["port"] = silent.port();
                blocked << candidate;
            }
            content["candidates"] = blocked;
        };
    }

    // A caller whose relay is `silent`, and a callee who says nothing but its credentials.
    void callThroughSilentRelay()
    {
        const QJsonObject entry{{"conferenceId", "c1"},
                                {"serverIp", "127.0.0.1"},
                                {"serverPort", silent.port()},
                                {"rcode", "m"},
                                {"channelId", 7}};
        offer(Voice, {{"caller", entry}});
        caller.ice.callerNegotiateWithRmoteSDP(descriptionOf({{"ufrag", "abcd"}, {"pwd", QString(22, 'p')}}),
                                               caller.negotiate());
        ASSERT_TRUE(waitFor([&] { return !silent.heard.isEmpty(); }));
    }

    Listener silent;
};

QByteArray withCheckByte(const QByteArray &bytes)
{
    return bytes + std::accumulate(bytes.begin(), bytes.end(), char(0), std::bit_xor<char>());
}

// The examples are those of RFC 6052.
TEST(Gateway, StandsForTheAddressesOfIPv4)
{
    const QHostAddress server("192.0.2.33"), other("2001:db8::1");
    for (const auto &[known, expected] : {std::pair{"2001:db8:c000:aa::", "2001:db8:c000:221::"},
                                          {"2001:db8:1c0:0:aa::", "2001:db8:1c0:2:21::"},
                                          {"2001:db8:122:c000:0:aa00::", "2001:db8:122:c000:2:2100::"},
                                          {"2001:db8:122:3c0:0:aa::", "2001:db8:122:3c0:0:221::"},
                                          {"2001:db8:122:344:c0:0:aa00::", "2001:db8:122:344:c0:2:2100::"},
                                          {"64:ff9b::192.0.0.171", "64:ff9b::192.0.2.33"},
                                          {"2001:db8::7", "192.0.2.33"}}) {
        const Gateway gateway({QHostAddress("192.0.0.170"), QHostAddress(known)});
        EXPECT_EQ(gateway.ipv4_to_ipv6(server), QHostAddress(expected)) << known;
        EXPECT_EQ(gateway.ipv4_to_ipv6(other), other);
    }
}

TEST_F(PathFinding, TwoPartiesFindEachOtherDirectlyAndHandOverTheirSockets)
{
    ASSERT_NO_FATAL_FAILURE(findPath(Video));
    EXPECT_EQ(caller.path->type, CPCallConnectType::Direct);
    ASSERT_EQ(caller.path->audio.size(), 2);
    ASSERT_EQ(callee.path->video.size(), 2);
    EXPECT_EQ(caller.path->audio[0].remote.port, callee.path->audio[0].local.port);
    EXPECT_EQ(caller.path->video[0].local.port, callee.path->video[0].remote.port);
    EXPECT_EQ(caller.path->video[0].local.component, "3");

    const QJsonObject relay = callee.content()["relayMS"].toObject();
    EXPECT_EQ(relay["caller"]["sessionId"].toInt(-1), relay["callee"]["sessionId"].toInt(-2));
    EXPECT_EQ(callee.content()["turnAddrs"], caller.content()["turnAddrs"]);

    KeptSockets kept = caller.ice.takeSockets().get();
    const quint16 port = caller.path->audio[0].local.port.toUShort();
    CallSocket first({QHostAddress::LocalHost, silent.port()}, {}), second({}, {});
    ASSERT_TRUE(kept.cpice_get_global_socket(port, first));
    EXPECT_FALSE(kept.cpice_get_global_socket(port, second));
    first.send(media::asBytes("\1"));
    EXPECT_TRUE(silent.hears("01"));
    EXPECT_EQ(silent.lastSender, port);
}

TEST_F(PathFinding, WithoutAStunServerBothTakeTheRelayAndTheLogKeepsTheSecrets)
{
    service.callServers().offersStun = false;
    for (const CPCallType type : {Voice, Video}) {
        ASSERT_NO_FATAL_FAILURE(findPath(type));
        EXPECT_EQ(callee.content()["forceRelay"], 1);
        EXPECT_EQ(caller.path->type, CPCallConnectType::Relay);
        EXPECT_EQ(caller.path->video.size(), type == Video);
        const CPCandidate &remote = callee.path->audio.at(0).remote;
        EXPECT_EQ(remote.candidateId, conference["conferenceId"].toString());
        EXPECT_EQ(remote.rcode, conference["rcodes"].toObject()["callee"].toString());
    }
    EXPECT_TRUE(log().contains("all channel select relay done"));
    for (const QString &secret : {caller.local->pwd, callee.local->pwd, callee.path->audio[0].remote.rcode})
        EXPECT_FALSE(log().contains(secret.toUtf8()));
}

TEST_F(PathFinding, TheRelayIsTakenWhenTheDirectChecksHaveHadTheirTime)
{
    const auto checked = [before = log().count("conf-ice: complete")] {
        return log().count("conf-ice: complete") - before;
    };
    offer(Video, relayEntries(Video));
    answer(Video, firewall());
    ASSERT_TRUE(waitFor([&] { return checked() == 2; }));
    Clock::advance(4s);
    ASSERT_TRUE(waitFor([&] { return areNegotiated(); }) && caller.path && callee.path);
    EXPECT_EQ(callee.path->type, CPCallConnectType::Relay);
    EXPECT_EQ(callee.path->video.at(0).remote.channelId, "2");
}

TEST_F(PathFinding, WithoutAnyWayBothAreToldSo)
{
    relayEntries(Voice);
    offer(Voice, {});
    answer(Voice, firewall());
    ASSERT_TRUE(runClockUntil([&] { return areNegotiated(); }, 1s));
    EXPECT_FALSE(caller.path || callee.path);
}

TEST_F(PathFinding, ASilentStunServerLeavesTheHostCandidates)
{
    const QString server = "127.0.0.1:" + QString::number(silent.port());
    caller.ice.callerFetchLocalSDPWithType(Voice, {}, {server, "a:b:c", "d"}, caller.describe());
    ASSERT_TRUE(waitFor([&] { return !silent.heard.isEmpty(); }));
    ASSERT_TRUE(runClockUntil([&] { return caller.isDescribed; }, 1s) && caller.local);
    EXPECT_EQ(caller.local->audioCandidates.size(), 2);
    EXPECT_EQ(caller.content()["turnAddrs"][1], QJsonObject({{"host", "a"}}));
}

TEST_F(PathFinding, WhatTheStunServerSeesBecomesAReflexiveCandidate)
{
    silent.onHeard = [&](const QByteArray &request) {
        // 127.0.0.2:4660, in MAPPED-ADDRESS.
        silent.send(QByteArray::fromHex("0101000c") + request.mid(4, 16)
                        + QByteArray::fromHex("00010008000112347f000002"),
                    silent.lastSender);
    };
    caller.ice.callerFetchLocalSDPWithType(Voice, {}, {"127.0.0.1:" + QString::number(silent.port())},
                                           caller.describe());
    ASSERT_TRUE(waitFor([&] { return caller.isDescribed; }) && caller.local);
    ASSERT_EQ(caller.local->audioCandidates.size(), 4);
    const CPCandidate host = caller.local->audioCandidates[0], it = caller.local->audioCandidates[1];
    EXPECT_EQ(QStringList({it.type, it.ip, it.port, it.raddr, it.rport}),
              QStringList({"srflx", "127.0.0.2", "4660", "127.0.0.1", host.port}));
}

TEST_F(PathFinding, AnOfferThatBreaksTheRulesGetsNoDescription)
{
    offer(Voice, relayEntries(Voice));
    const QJsonObject good = caller.content();
    const auto with = [&](const char *key, const QJsonValue &value) {
        QJsonObject content = good;
        content[key] = value;
        return descriptionOf(content);
    };
    const auto withCandidate = [&](const char *key, const QJsonValue &value, int copies = 1) {
        QJsonObject candidate = good["candidates"][0].toObject();
        candidate[key] = value;
        return with("candidates", QJsonArray::fromVariantList(QVariantList(copies, candidate)));
    };
    const auto withEntry = [&](const char *key, const QJsonValue &value) {
        QJsonObject entry = good["relayMS"]["callee"].toObject();
        entry[key] = value;
        return with("relayMS", QJsonObject{{"callee", entry}});
    };
    for (int index = 0;
         const CPSDP &offer :
         {CPSDP(), withCandidate("type", "prflx"), withCandidate("component", 0), withCandidate("component", 3),
          withCandidate("component", {}), withCandidate("id", 0, 9), withEntry("rcode", QString(256, 'r')),
          withEntry("conferenceId", QString(256, 'c')), withEntry("serverPort", 70000)}) {
        callee.ice.calleeFetchLocalSDPWithCallerSDP(offer, Voice, callee.describe());
        ASSERT_TRUE(waitFor([&] { return callee.isDescribed; }));
        EXPECT_FALSE(callee.local) << index++;
    }
    findPath(Voice);
}

TEST_F(PathFinding, OnlyTheRelaysOwnRightAnswerEndsTheRegistration)
{
    ASSERT_NO_FATAL_FAILURE(callThroughSilentRelay());
    const QByteArray session = silent.heard[0].mid(1, 4), ok = withCheckByte('\xfe' + session + QByteArray(2, 0));
    EXPECT_EQ(silent.heard[0], withCheckByte('\xfe' + session + QByteArray::fromHex("02633100000007016d")));

    Listener stranger;
    stranger.send(ok, silent.lastSender);
    for (const QByteArray &wrong : {withCheckByte(ok.left(6)), ok.left(7) + char(ok[7] ^ 1),
                                    withCheckByte('\xfe' + session + QByteArray::fromHex("0100")),
                                    withCheckByte(QByteArray::fromHex("fe7fffffff0000"))})
        silent.send(wrong, silent.lastSender);
    silent.heard.clear();
    ASSERT_TRUE(waitFor([&] { return silent.heard.size() >= 2; }));
    EXPECT_TRUE(silent.heard.last().startsWith('\xfe'));

    silent.send(ok, silent.lastSender);
    ASSERT_TRUE(waitFor([&] { return silent.heard.last().startsWith('\xf7'); }));
    const QByteArray check = silent.heard.last();
    EXPECT_EQ(check.mid(1, 13), '\0' + session + QByteArray::fromHex("0000000100000000"));
    EXPECT_EQ(check.mid(18 + 4, 4).toHex(), "2112a442"); // the mark of STUN

    ASSERT_TRUE(runClockUntil([&] { return caller.isNegotiated; }, 5s));
    EXPECT_FALSE(caller.path);
}

TEST_F(PathFinding, TheSelectionIsRepeatedUntilItsOwnAnswerComes)
{
    // A relay of the test's own, which spoils the transaction in the first answers.
    Listener sides[2];
    QByteArrayList selections, answers;
    for (const int side : {0, 1})
        sides[side].onHeard = [&, side](QByteArray bytes) {
            if (bytes.startsWith('\xfe'))
                return sides[side].send(withCheckByte(bytes.left(5) + QByteArray(2, 0)), sides[side].lastSender);
            if (bytes[1] == 1)
                selections << bytes;
            if (bytes[1] == 2 && (answers << bytes).size() <= 2)
                bytes = withCheckByte(bytes.chopped(1).replace(10, 1, "\1"));
            sides[1 - side].send(bytes, sides[1 - side].lastSender);
        };
    const auto entry = [](const Listener &at) {
        return QJsonObject{{"serverIp", "127.0.0.1"}, {"serverPort", at.port()}};
    };
    offer(Voice, {{"caller", entry(sides[0])}, {"callee", entry(sides[1])}});
    answer(Voice);
    ASSERT_TRUE(waitFor([&] { return areNegotiated(); }) && caller.path && callee.path);
    EXPECT_GE(answers.size(), 3);
    EXPECT_EQ(selections.count(selections[0]), selections.size());
    EXPECT_EQ(selections[0].size(), 19);
    EXPECT_EQ(answers[0], withCheckByte(selections[0].chopped(1).replace(1, 1, "\2")));
}

TEST_F(PathFinding, NothingIsToldAfterTheEndAndASecondNegotiationIsRefused)
{
    ASSERT_NO_FATAL_FAILURE(callThroughSilentRelay());
    Clock::advance(1min);
    caller.ice.destroyICE();
    bool isRefused = false;
    caller.ice.calleeNegotiate([&](auto path) { isRefused = !path; });
    ASSERT_TRUE(waitFor([&] { return isRefused; }));
    EXPECT_FALSE(caller.isNegotiated);

    ASSERT_NO_FATAL_FAILURE(findPath(Voice));
    callee.ice.calleeNegotiate(callee.negotiate());
    ASSERT_TRUE(waitFor([&] { return callee.isNegotiated; }));
    EXPECT_FALSE(callee.path);
}

}
