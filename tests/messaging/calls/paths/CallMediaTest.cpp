#include "media/RtpHeader.h"
#include "messaging/base/Clock.h"
#include "messaging/calls/connection/routes.h"
#include "tests/media/specimen.h"
#include "tests/messaging/calls/paths/Listener.h"
#include "tests/messaging/calls/paths/Parties.h"

using namespace std::chrono_literals;
using enum CPCallType;

namespace {

class Media : public Parties
{
protected:
    void tick()
    {
        QTest::qWait(5);
        for (Party *party : {&caller, &callee}) {
            party->room->tick();
            if (films && ticks % 14 == 0)
                party->media.processPreviewData(specimen::film(288, 352, ticks));
        }
        ++ticks;
    }

    [[nodiscard]] bool tickUntil(const std::function<bool()> &condition)
    {
        for (const QDeadlineTimer patience(30s); !patience.hasExpired(); tick())
            if (condition())
                return true;
        return false;
    }

    bool hearEachOther() const { return callee.room->hears(*caller.room) && caller.room->hears(*callee.room); }

    // The caller's one medium goes to the listener.
    void startTowards(const Listener &peer, CPCallType type, CPCallConnectType how)
    {
        CandidatePair pair{{}, peer.candidate()}, elsewhere{{}, nobody.candidate()};
        std::tie(pair.remote.candidateId, pair.remote.channelId, pair.remote.rcode) = std::tuple("c1", "7", "m");
        caller.path = type == Voice ? CallPath{how, {pair}} : CallPath{how, {elsewhere}, {pair}};
        ASSERT_FALSE(caller.start());
    }

    Listener nobody;
    bool films = false;
    int ticks = 0;
};

TEST_F(Media, VoiceAndVideoGoBothWaysDirectlyAndThroughTheRelay)
{
    films = true;
    for (const bool direct : {true, false}) {
        service.callServers().offersStun = direct;
        ASSERT_NO_FATAL_FAILURE(findPath(Video));
        ASSERT_EQ(caller.path->type, direct ? CPCallConnectType::Direct : CPCallConnectType::Relay);
        ASSERT_NO_FATAL_FAILURE(startBoth());
        ASSERT_TRUE(
            tickUntil([&] { return callee.media.videoFigures().width > 0 && caller.media.videoFigures().width > 0; }));
        EXPECT_TRUE(tickUntil([&] { return hearEachOther(); }));
        EXPECT_TRUE(
            tickUntil([&] { return !callee.seen().isEmpty() && callee.media.videoFigures().remoteBitrate > 0; }));
        EXPECT_EQ(callee.seen().value(0).size(), QSize(288, 352));
        EXPECT_GT(caller.media.voiceFigures().level, 0);

        caller.media.stop();
        callee.media.stop();
        ASSERT_TRUE(waitFor([&] { return caller.room->openDevices + callee.room->openDevices == 0; }));
        EXPECT_EQ(caller.media.videoFigures().width, -1);
        EXPECT_EQ(caller.media.voiceFigures().level, -1);
    }
}

TEST_F(Media, WhoIsMutedOrQuietIsNoBadNetworkButWhoIsGoneIs)
{
    ASSERT_NO_FATAL_FAILURE(findPath(Voice));
    ASSERT_NO_FATAL_FAILURE(startBoth());
    ASSERT_TRUE(tickUntil([&] { return hearEachOther(); }));

    caller.media.setMuted(true);
    ASSERT_TRUE(tickUntil([&] { return callee.room->isSilent(*caller.room); }));
    Clock::advance(6s);
    EXPECT_TRUE(waitFor([&] { return !callee.media.isNetworkUnAvailable(); }));
    caller.media.setMuted(false);
    ASSERT_TRUE(tickUntil([&] { return hearEachOther(); }));

    caller.media.stop();
    EXPECT_TRUE(runClockUntil([&] { return callee.media.isNetworkUnAvailable(); }, 1s));
}

TEST_F(Media, SilenceIsSentAsOpusInRtpAtMoreThanTheRateOfABadNetwork)
{
    Listener peer;
    caller.room->loudness = 0;
    caller.media.setMuted(true); // of the call before
    ASSERT_NO_FATAL_FAILURE(startTowards(peer, Voice, CPCallConnectType::Direct));
    for (int count = 0; count < 100; ++count)
        caller.room->tick();
    const auto isReport = [](const QByteArray &bytes) { return bytes.startsWith("\x80\xc9"); };
    ASSERT_TRUE(waitFor([&] { return peer.heard.removeIf(isReport), peer.heard.size() == 50; }));
    const auto header = [&](int index) {
        return *media::RtpHeader::read(media::asBytes(peer.heard[index].toStdString()));
    };
    EXPECT_EQ(peer.heard[1].left(2).toHex(), "8078");
    EXPECT_EQ(header(49).timestamp - header(0).timestamp, 49u * 960);
    EXPECT_EQ(std::uint16_t(header(49).sequence - header(0).sequence), 49);
    EXPECT_GT(peer.heard.join().size() * 8 / 1024, 3);
}

TEST_F(Media, AThirdPartysDatagramsChangeNothing)
{
    Listener peer, stranger;
    ASSERT_NO_FATAL_FAILURE(startTowards(peer, Video, CPCallConnectType::Direct));
    ASSERT_TRUE(waitFor([&] { return peer.heard.size() >= 20; }));
    stranger.send(QByteArray::fromHex("fa0000000100000001"), peer.lastSender);
    for (const char *tooShort : {"fa00000001000000", "fb0000ff", "fe", "ff00000000", ""})
        peer.answer(tooShort);
    peer.answer("fa0000000100000002");
    ASSERT_TRUE(peer.hears("fa0000000100000002"));
    EXPECT_EQ(peer.count("fa0000000100000001") + peer.count("fa00000001000000") + stranger.heard.size(), 0);
}

TEST_F(Media, ProbesMeasureTheDelayAndLostPacketsAreSentAgain)
{
    Listener peer;
    ASSERT_NO_FATAL_FAILURE(startTowards(peer, Video, CPCallConnectType::Direct));
    ASSERT_TRUE(waitFor([&] { return peer.heard.size() >= 20; }));
    Clock::advance(600ms);
    peer.send(peer.heard[0], peer.lastSender);
    EXPECT_TRUE(waitFor([&] { return caller.media.videoFigures().timedelay >= 300; }));

    caller.media.processPreviewData(specimen::film(288, 352));
    QByteArray first;
    peer.onHeard = [&](const QByteArray &bytes) { first = first.isEmpty() && bytes[0] == '\x80' ? bytes : first; };
    ASSERT_TRUE(waitFor([&] { return !first.isEmpty(); }));
    EXPECT_EQ(first[12], 0x67);
    peer.send('\xfb' + first.mid(2, 2) + first.mid(2, 2), peer.lastSender);
    EXPECT_TRUE(waitFor([&] { return peer.heard.count(first) == 2; }));
}

TEST_F(Media, ARelayedMediumRegistersBeatsAndQuits)
{
    const char *registration = "fe0000000002633100000007016dc5";
    for (const auto &[type, first, second] :
         {std::tuple(Voice, "ff00000000ff", "ff00000001fe"), std::tuple(Video, "ff00000000", "ff00000001")}) {
        Listener relay;
        ASSERT_NO_FATAL_FAILURE(startTowards(relay, type, CPCallConnectType::Relay));
        ASSERT_TRUE(relay.hears(registration) && relay.hears(first));
        relay.answer("fe0000000001");
        relay.heard.clear();
        ASSERT_TRUE(runClockUntil([&] { return relay.count(registration) >= 2; }, 500ms));

        relay.answer("fe0000000000");
        ASSERT_TRUE(runClockUntil([&] { return relay.count(second) > 0; }, 500ms));
        relay.heard.clear();
        ASSERT_TRUE(runClockUntil([&] { return relay.heard.size() > (type == Voice ? 2 : 40); }, 500ms));
        EXPECT_EQ(relay.count(registration), 0);

        relay.answer("ff0000000101");
        ASSERT_TRUE(runClockUntil([&] { return relay.count(registration) > 0; }, 500ms));
        caller.media.stop();
        EXPECT_TRUE(relay.hears("fc660000000002633100000007016da1"));
    }
}

TEST_F(Media, OwnPicturesAreSentOnlyWhileRegisteredAndNotPaused)
{
    Listener relay;
    ASSERT_NO_FATAL_FAILURE(startTowards(relay, Video, CPCallConnectType::Relay));
    ASSERT_TRUE(relay.hears("ff00000000"));
    // The echo of a probe shows that what came before it has been read.
    const auto settle = [&](const char *probe) {
        relay.answer(probe);
        return relay.hears(probe);
    };
    caller.media.processPreviewData(specimen::film(288, 352));
    relay.answer("fe0000000000");
    ASSERT_TRUE(settle("fa0000000100000001"));
    caller.media.setVideoEncodeFlag(false);
    caller.media.processPreviewData(specimen::film(288, 352));
    caller.media.setVideoEncodeFlag(true);
    caller.media.processPreviewData(media::Picture(288, 352));

    // Black is a few bytes; had another picture gone first, the key frame would be that one.
    const auto isKey = [](const QByteArray &it) { return it[0] == '\x80' && (it[12] == 0x65 || it[12] == 0x7c); };
    ASSERT_TRUE(waitFor([&] { return std::ranges::any_of(relay.heard, isKey); }));
    EXPECT_LT(std::ranges::find_if(relay.heard, isKey)->size(), 100);
}

TEST_F(Media, WhatCannotStartIsTold)
{
    EXPECT_EQ(caller.start().value_or(CPError()).errorCode, 1036);
    caller.path = {CPCallConnectType::Direct, {{nobody.candidate(), nobody.candidate()}}};
    EXPECT_EQ(caller.start().value_or(CPError()).errorCode, 1036); // the port is taken

    caller.room->hasDevices = false;
    startTowards(nobody, Voice, CPCallConnectType::Direct);
    ASSERT_EQ(caller.failures.size(), 1);
    EXPECT_EQ(caller.failures[0].description, "unplugged");
}

TEST_F(Media, TheTenthCallHasTheThreadsAndDescriptorsOfTheFirst)
{
    const auto count = [] { return QDir("/proc/self/fd").count() * 1000 + QDir("/proc/self/task").count(); };
    qsizetype afterFirst = 0;
    for (int call = 0; call < 10; ++call) {
        service.callServers().offersStun = call % 3 == 0;
        ASSERT_NO_FATAL_FAILURE(findPath(Video));
        ASSERT_NO_FATAL_FAILURE(startBoth());
        afterFirst = call == 0 ? count() : afterFirst;
    }
    EXPECT_TRUE(waitFor([&] { return count() <= afterFirst; })) << count() << " after " << afterFirst;
}

TEST(Routes, TheVoiceGoesFromBaseToBaseOnlyWhereBothHaveOne)
{
    const CPCandidate host{.type = "host", .ip = "127.0.0.1", .port = "1"};
    const CPCandidate here{.type = "srflx", .ip = "127.0.0.1", .port = "2", .raddr = "127.0.0.2", .rport = "3"};
    const CPCandidate there{.type = "srflx", .ip = "127.0.0.1", .port = "4", .raddr = "127.0.0.3", .rport = "5"};
    for (const auto &[pair, route] : {std::pair(CandidatePair{host, host}, "127.0.0.1:1 127.0.0.1:1"),
                                      {{host, there}, "127.0.0.1:1 127.0.0.1:4"},
                                      {{here, host}, "127.0.0.2:3 127.0.0.1:1"},
                                      {{here, there}, "127.0.0.2:3 127.0.0.3:5"}}) {
        const auto found = voiceRoute({CPCallConnectType::Direct, {pair}});
        EXPECT_EQ(found->local.text() + ' ' + found->remote.text(), route);
    }
}

}
