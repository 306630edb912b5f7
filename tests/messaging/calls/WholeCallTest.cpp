#include "service/calls/CallServers.h"
#include "service/messaging/ChatServer.h"
#include "tests/messaging/calls/Calling.h"

#include <malloc.h>

namespace {

using enum CPCallType;

class OnEitherPath : public Calling, public testing::WithParamInterface<CPCallConnectType>
{
protected:
    OnEitherPath() { service.callServers().offersStun = GetParam() == CPCallConnectType::Direct; }

    bool seeEachOther()
    {
        return waitFor([&] {
            rain.film(Qt::red);
            ming.film(Qt::blue);
            QTest::qWait(60);
            return rain.sees(Qt::blue) && ming.sees(Qt::red);
        });
    }
};

TEST_P(OnEitherPath, TwoStudentsHearEachOther)
{
    ASSERT_EQ(rain.call(ming.name), 0);
    ASSERT_TRUE(waitFor([&] { return rain.told.size() == 3 && ming.told.size() == 2; }));
    EXPECT_EQ(rain.told.join(' ') + ", " + ming.told.join(' '), "2 4 5, 1 5");
    EXPECT_EQ(ming.session.sessionChatter, rain.name);
    ming.answer();
    ASSERT_TRUE(rain.tells("6"));
    ASSERT_TRUE(ming.tells("6"));
    EXPECT_EQ(rain.session.connectType, GetParam());
    EXPECT_EQ(ming.session.connectType, GetParam());
    EXPECT_TRUE(waitFor([&] { return rain.hears(700) && ming.hears(440); }));
    EXPECT_EQ(rain.calls.getVideoWidth(), -1);

    rain.calls.markCallSession(rain.session.sessionId, true);
    EXPECT_TRUE(ming.tells("net/1"));
    EXPECT_TRUE(ming.tells("data 0"));
    EXPECT_TRUE(waitFor([&] { return !ming.hears(440); }));
    rain.calls.resumeVoiceTransfer();
    EXPECT_TRUE(ming.tells("data 1"));
    EXPECT_TRUE(waitFor([&] { return ming.hears(440); }));

    Clock::advance(70s); // the time to ring in is over
    hangUp();
    const qsizetype releases = GetParam() == CPCallConnectType::Direct ? 2 : 1;
    EXPECT_TRUE(waitFor([&] { return service.requests("/calls/conferences/remove").size() == releases; }));
}

TEST_P(OnEitherPath, TwoStudentsSeeEachOther)
{
    ASSERT_NO_FATAL_FAILURE(talk(Video));
    EXPECT_EQ(ming.session.type, Video);
    EXPECT_TRUE(seeEachOther());
    EXPECT_EQ(QSize(ming.calls.getVideoWidth(), ming.calls.getVideoHeight()), QSize(288, 352));

    ASSERT_TRUE(ming.calls.videoStartRecord(home.path()));
    ming.calls.takeRemotePicture(home.filePath("rain.jpeg"));
    for (int picture = 0; picture < 20; ++picture) {
        ming.seen = QImage();
        ASSERT_TRUE(seeEachOther());
    }
    EXPECT_GT(QImage(home.filePath("rain.jpeg")).pixelColor(9, 9).red(), 200);
    hangUp();
    EXPECT_GT(QFileInfo(ming.calls.videoStopRecord().value).size(), 0);
}

INSTANTIATE_TEST_SUITE_P(Calls, OnEitherPath, testing::Values(CPCallConnectType::Direct, CPCallConnectType::Relay),
                         [](const auto &info) { return info.index ? "Relayed" : "Direct"; });

TEST_F(Calling, APausedVideoStaysPausedUntilItsReasonsAreGone)
{
    ASSERT_NO_FATAL_FAILURE(talk(Video));
    const auto look = [&] {
        Clock::advance(2s);
        QCoreApplication::processEvents();
        rain.calls.pauseVoiceTransfer(); // comes after whatever the look has sent
        EXPECT_TRUE(waitFor([&] { return ming.told.contains("data 0"); }));
        return std::exchange(ming.told, {}).filter(QRegularExpression("data [23]")).join(", ");
    };
    EXPECT_EQ(look(), "");
    rain.isLockedScreen = true;
    EXPECT_EQ(look(), "data 2");
    EXPECT_EQ(look(), "");
    rain.isLockedScreen = false;
    EXPECT_EQ(look(), "data 3");
    rain.calls.pauseVideoTransfer();
    rain.calls.pauseVideoTransfer();
    EXPECT_EQ(look(), "data 2");
    rain.calls.resumeVideoTransfer();
    EXPECT_EQ(look(), "data 3");
}

TEST_F(Calling, WhatTheCameraSeesDuringAPauseIsNotSent)
{
    ASSERT_NO_FATAL_FAILURE(talk(Video));
    ming.calls.takeRemotePicture(home.filePath("first.jpeg"));
    rain.calls.pauseVideoTransfer();
    rain.film(Qt::blue);
    rain.calls.resumeVideoTransfer();
    ASSERT_TRUE(waitFor([&] {
        rain.film(Qt::red);
        QTest::qWait(60);
        return ming.sees(Qt::red);
    }));
    EXPECT_GT(QImage(home.filePath("first.jpeg")).pixelColor(9, 9).red(), 200);
}

TEST_F(Calling, ACallThatCannotBePlacedSaysWhy)
{
    EXPECT_EQ(rain.call(""), 1026);
    EXPECT_EQ(rain.call("STU10001"), 1025);
    EXPECT_EQ(Party("stu10003").call(ming.name), 1002);
    EXPECT_EQ(rain.calls.asyncAnswerCall("")->errorCode, 1035);
    rain.calls.asyncAnswerCall("unknown");
    EXPECT_TRUE(rain.tells("0/6/1035"));

    ASSERT_EQ(rain.call("stu10003"), 0);
    EXPECT_TRUE(rain.tells("0/2/1034"));

    ASSERT_NO_FATAL_FAILURE(talk());
    EXPECT_EQ(rain.call("stu10003"), 1009);
    EXPECT_EQ(ming.call("stu10003"), 1009);
    Party third("stu10003");
    third.logIn();
    ASSERT_EQ(third.call(ming.name), 0);
    EXPECT_TRUE(third.tells("0/5"));

    rain.calls.asyncEndCall("unknown", CPCallReason::Reject);
    EXPECT_TRUE(rain.tells("0/4"));
    EXPECT_TRUE(waitFor([&] { return ming.hears(440); }));
    EXPECT_THAT(ming.told, testing::IsEmpty());
}

TEST_F(Calling, ARingingCallEndsInEveryWay)
{
    struct Case {
        Party &ender;
        CPCallReason reason;
        const char *own, *other;
    };
    for (const Case &each : {Case{ming, CPCallReason::Reject, "0/4", "0/4"},
                             {rain, CPCallReason::Hangup, "0/3", "0/3"},
                             {ming, CPCallReason::Busy, "0/5", "0/5"},
                             {rain, CPCallReason::Failure, "0/6", "0/6"},
                             {rain, CPCallReason::None, "0", "0/4"}}) {
        ASSERT_NO_FATAL_FAILURE(ring());
        each.ender.end(each.reason);
        EXPECT_TRUE(each.ender.tells(each.own));
        EXPECT_TRUE((&each.ender == &rain ? ming : rain).tells(each.other));
    }

    ASSERT_EQ(rain.call(ming.name, Voice, 900), 0);
    ASSERT_TRUE(rain.tells("5"));
    ASSERT_TRUE(ming.tells("5"));
    Clock::advance(70s);
    EXPECT_TRUE(ming.tells("0/2"));
    EXPECT_TRUE(rain.tells("0/4"));
    expectTheNextCallToWork();
}

TEST_F(Calling, EitherMayHangUpAtAnyMoment)
{
    for (const auto &[party, status] :
         {std::pair(&rain, 2), {&ming, 1}, {&rain, 4}, {&ming, 5}, {&rain, 6}, {&ming, 6}}) {
        QObject when;
        QObject::connect(&party->calls, &CPCallManager::callSessionStatusChanged, &when,
                         [&](const CPCallSession &call) {
                             if (int(call.status) == status)
                                 party->end();
                         });
        ASSERT_EQ(rain.call(ming.name, Video), 0);
        if (status == 6 && ming.tells("5"))
            ming.answer();
        EXPECT_TRUE(rain.tells("0/3")) << status;
        EXPECT_TRUE(status == 2 || ming.tells("0/3")) << status;
        QTest::qWait(2); // ids are made of the time
    }
    expectTheNextCallToWork();
}

TEST_F(Calling, BothCallAtOnce)
{
    ASSERT_EQ(rain.call(ming.name), 0);
    ASSERT_EQ(ming.call(rain.name), 0);
    // The slower one may be refused before its own offer has left: then the other one's call rings.
    ASSERT_TRUE(waitFor([&] { return (rain.told + ming.told).contains("0/5"); }));
    const auto hasSettled = [](const Party &party) { return party.told.last() == "0/5" || party.told.last() == "5"; };
    ASSERT_TRUE(waitFor([&] { return hasSettled(rain) && hasSettled(ming) && rain.told.last() == ming.told.last(); }));
    rain.calls.clearCallManager();
    ASSERT_TRUE(waitFor([&] { return rain.told.last()[0] == '0' && ming.told.last()[0] == '0'; }));
    rain.told = ming.told = {};
    expectTheNextCallToWork();
}

TEST_F(Calling, APeerThatVanishesEndsTheCall)
{
    std::optional<Party> third(std::in_place, "stu10003");
    third->logIn();
    ASSERT_EQ(third->call(rain.name), 0);
    ASSERT_TRUE(rain.tells("5"));
    rain.answer();
    ASSERT_TRUE(rain.tells("6"));
    third.reset();
    EXPECT_TRUE(rain.tells("net/0/1046", 100ms));
    EXPECT_TRUE(rain.tells("0/6", 100ms));
    expectTheNextCallToWork();
}

TEST_F(Calling, WhatIsSaidWhileTheCallersLineIsBrokenArrivesOnceItIsBack)
{
    const auto isKnownToBeAway = [&](const Party &party) {
        std::optional<bool> isAway;
        ming.link.request(
            XMPPElement::iq("get", party.address() + "/mobile").add(XMPPElement("query", "jabber:iq:version")),
            &ming.link.listener, [&](const XMPPElement &answer) { isAway = answer.type() == u"error"; }, 1s);
        return waitFor([&] { return isAway.has_value(); }) && *isAway;
    };
    for (const bool isAnswered : {true, false}) {
        ASSERT_NO_FATAL_FAILURE(ring());
        rain.link.scheduleReconnect();
        ASSERT_TRUE(waitFor([&] { return !rain.link.isConnected(); }));
        if (isAnswered) {
            ming.answer(); // perhaps into a line of which the server still thinks that it holds
        } else {
            ASSERT_TRUE(waitFor([&] { return isKnownToBeAway(rain); }));
            ming.end(CPCallReason::Reject);
        }
        ASSERT_TRUE(ming.tells(isAnswered ? "6" : "0/4"));
        ming.link.settle();
        comeBack(rain);
        ASSERT_TRUE(rain.tells(isAnswered ? "6" : "0/4"));
        if (isAnswered)
            hangUp();
    }
}

TEST_F(Calling, WithoutTheLinkNobodyAnswersButTalkGoesOn)
{
    ASSERT_NO_FATAL_FAILURE(ring());
    ming.link.scheduleReconnect();
    ASSERT_TRUE(waitFor([&] { return !ming.link.isConnected(); }));
    ming.answer();
    EXPECT_TRUE(ming.tells("0/6/1003"));
    EXPECT_EQ(ming.call(rain.name), 1003);
    comeBack(ming);
    EXPECT_TRUE(rain.tells("0/6", 100ms)) << "it would ring on";

    ASSERT_NO_FATAL_FAILURE(talk());
    service.chatServer().kill();
    ASSERT_TRUE(waitFor([&] { return !ming.link.isConnected(); }));
    EXPECT_TRUE(waitFor([&] { return ming.hears(440); }));
    ming.link.logoff();
    EXPECT_TRUE(ming.tells("0/3"));
    EXPECT_TRUE(waitFor([&] { return ming.sound->openDevices == 0; }));
}

TEST_F(Calling, WithoutAMicrophoneTheCallEndsWithThatReason)
{
    ming.sound->hasDevices = false;
    ASSERT_NO_FATAL_FAILURE(ring());
    ming.answer();
    EXPECT_TRUE(ming.tells("0/6/1036"));
    EXPECT_TRUE(rain.tells("0/6"));
    ming.sound->hasDevices = true;
    expectTheNextCallToWork();
}

TEST_F(Calling, ACallGoesOnWhenTheServiceHasNoConferenceForIt)
{
    service.failOnce("/calls/conferences", service::Failure::status(500));
    ASSERT_EQ(rain.call(ming.name), 0);
    EXPECT_TRUE(ming.tells("1"));
}

TEST_F(Calling, WhoeverDoesNotCallHasNoThreadForCalls)
{
    const auto threads = [] {
        QStringList names;
        for (const QFileInfo &task : QDir("/proc/self/task").entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot))
            if (QFile name(task.filePath() + "/comm"); name.open(QFile::ReadOnly))
                names << name.readAll();
        return names.filter(QRegularExpression("ice_queue|call media")).size();
    };
    rain.calls.asyncEndCall("unknown", CPCallReason::Hangup);
    ASSERT_TRUE(rain.tells("0/3"));
    EXPECT_EQ(threads(), 0);
    ASSERT_NO_FATAL_FAILURE(talk());
    EXPECT_EQ(threads(), 4);
}

TEST_F(Calling, FiftyCallsLeaveNothingBehind)
{
    const auto countOf = [](const char *folder) {
        return QDir(folder).entryList(QDir::AllEntries | QDir::System).size();
    };
    const auto callOnce = [&](int number) {
        service.callServers().offersStun = number % 3 == 0;
        ASSERT_NO_FATAL_FAILURE(talk(number % 2 ? Video : Voice));
        rain.film(Qt::red);
        hangUp();
        service.forgetRequests();
        rain.sound->forgetPlayed();
        ming.sound->forgetPlayed();
    };
    const auto memory = [] { return qint64(mallinfo2().uordblks + mallinfo2().hblkhd); };
    for (int number = 0; number < 4; ++number)
        ASSERT_NO_FATAL_FAILURE(callOnce(number));
    const qint64 threads = countOf("/proc/self/task"), descriptors = countOf("/proc/self/fd"), bytes = memory();
    for (int number = 4; number < 50; ++number)
        ASSERT_NO_FATAL_FAILURE(callOnce(number));
    EXPECT_TRUE(waitFor([&] { return countOf("/proc/self/task") <= threads; })) << threads;
    EXPECT_TRUE(waitFor([&] { return countOf("/proc/self/fd") <= descriptors; })) << descriptors;
    EXPECT_TRUE(waitFor([&] { return memory() - bytes < 1 << 20; })) << memory() - bytes;
}

}
