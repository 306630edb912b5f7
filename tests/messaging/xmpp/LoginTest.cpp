#include "messaging/xmpp/SaslLogin.h"
#include "messaging/xmpp/XMPPZIPCompressor.h"
#include "platform/base/Configuration.h"
#include "platform/base/NetworkState.h"
#include "service/LocalService.h"
#include "tests/messaging/xmpp/ObservedLink.h"
#include "tests/support/TwoAddresses.h"

#include <QTest>

namespace {

using testing::ElementsAre;
using State = XMPPManager::LoginState;

class Login : public AtAPeer
{
protected:
    // Whether the link, which has just failed, tries again after that time and not before.
    bool triesAgainAfter(std::chrono::seconds delay)
    {
        const qsizetype failures = link.events.count("disconnect");
        link.settle();
        Clock::advance(delay - 1500ms);
        link.settle();
        const bool hasWaited = link.isDisconnected() && link.events.count("disconnect") == failures;
        Clock::advance(2s);
        link.settle();
        const bool hasTried = !link.isDisconnected() || (link.settle(), link.events.count("disconnect") > failures);
        return hasWaited && hasTried;
    }

    bool comesBack()
    {
        const qsizetype before = link.events.count("reconnect");
        Clock::advance(30s);
        return link.tells("reconnect", before + 1);
    }

    static QByteArray conflict(const QByteArray &text)
    {
        return "<stream:error><conflict xmlns='urn:ietf:params:xml:ns:xmpp-streams'/>"
               "<text xmlns='urn:ietf:params:xml:ns:xmpp-streams'>"
            + text + "</text></stream:error>";
    }
};

TEST_F(Login, ADeadAddressOfTheServerHoldsUpNobody)
{
    const TwoAddresses two(peer.port());
    config.sdkConfig.change([](auto &sdk) { sdk.imAddress = TwoAddresses::host; });
    const QDeadlineTimer deadline(15'000);
    EXPECT_EQ(logIn(), 0);
    EXPECT_FALSE(deadline.hasExpired());
}

TEST_F(Login, IntroducesItselfAndLeavesNothingAtLogoff)
{
    config.sdkConfig.change([](auto &sdk) { sdk.sdkVersion = "2.1.9.2"; });
    config.loginInfo = {"alice", {}, "token"};
    ASSERT_EQ(logIn(), 0);
    EXPECT_TRUE(link.isConnected() && link.isLoggedIn());
    EXPECT_EQ(link.myJID().full(), "org#app_alice@localhost/mobile");
    EXPECT_EQ(link.loginInfo()->jid, "org#app_alice@localhost");

    const XMPPElement statistics = peer.next("presence");
    EXPECT_EQ(statistics.type(), "time_statistics");
    EXPECT_GT(statistics.child("im_login_time").text.toInt(), 0);
    EXPECT_FALSE(statistics.has("chat_login_time"));
    EXPECT_TRUE(peer.heard().contains(R"(<iq type="result" to="localhost"><query xmlns="jabber:iq:version">)"
                                      "<name>chirpa</name><version>2.192</version><os>ios</os></query></iq>"));

    link.logoff();
    ASSERT_TRUE(link.tells("logoff"));
    EXPECT_TRUE(waitFor([&] { return peer.heard().endsWith("</stream:stream>"); }));
    EXPECT_EQ(link.loginInfo(), std::nullopt);
    EXPECT_EQ(config.loginInfo().password, "");
    EXPECT_EQ(config.loginInfo().username, "alice");
    EXPECT_THAT(link.events, ElementsAre("logoff"));
}

TEST_F(Login, IsNotEndedByTheLogoffBeforeIt)
{
    link.logoff();
    ASSERT_EQ(logIn(), 0);
    Clock::advance(1s);
    link.settle();
    EXPECT_TRUE(link.isConnected());
    EXPECT_THAT(link.events, ElementsAre("logoff"));
}

TEST_F(Login, GivesThePasswordToNoServerThatHasNotProvedItself)
{
    peer.follow({.offersTls = false});
    EXPECT_EQ(logIn(), 1003);
    peer.follow({.name = "elsewhere.example"});
    EXPECT_EQ(logIn(), 1003);
    peer.follow({});
    config.sdkConfig.change([](auto &sdk) { sdk.imAuthority.clear(); });
    EXPECT_EQ(logIn(), 1003);
    EXPECT_EQ(peer.connections(), 3);
    EXPECT_FALSE(peer.heard().contains("<auth"));
}

TEST_F(Login, GoesInTheClearOnlyWhereHttpDoes)
{
    const QString nearby = configuration::text("plainHttpHosts");
    peer.follow({.offersTls = false, .mechanism = "DIGEST-MD5"});
    for (const bool prefersTls : {true, false}) {
        config.sdkConfig.change([=](auto &sdk) { sdk.usingSSL = prefersTls; });
        configuration::set("plainHttpHosts", "localhost");
        EXPECT_EQ(logIn(), 1003);
        EXPECT_FALSE(peer.heard().contains("<auth"));
    }
    configuration::set("plainHttpHosts", nearby);
    (void)logIn();
    EXPECT_TRUE(peer.heard().contains("<auth"));
}

TEST_F(Login, TellsWhyItFailed)
{
    peer.follow({.refusal = "not-authorized"});
    EXPECT_EQ(logIn(), 1005);
    EXPECT_EQ(link.loginState(), State::LoggedOut);
    peer.follow({.mechanism = "SCRAM-SHA-1"});
    EXPECT_EQ(logIn(), 1003) << "the server says yes and has proved nothing";

    peer.follow({.isSilent = true});
    EXPECT_EQ(link.loginWithJid("a@localhost", "secret"), std::nullopt);
    EXPECT_TRUE(runClockUntil([&] { return link.logins.size() == 3; }, 10s));

    peer.refuse(true);
    EXPECT_EQ(logIn(), 1042);
    EXPECT_EQ(link.loginState(), State::LoggingIn);
    EXPECT_EQ(link.loginWithJid("a@localhost", "secret", "", 1)->errorCode, 1003);
    link.settle();
    EXPECT_THAT(link.logins, ElementsAre(1005, 1003, 1003, 1042, 1003));
}

TEST_F(Login, BeginsAnewWhereItsPathIsDead)
{
    peer.follow({.isSilent = true});
    EXPECT_EQ(link.loginWithJid("a@localhost", "secret"), std::nullopt);
    ASSERT_TRUE(waitFor([&] { return peer.connections() == 1; }));
    peer.follow({});
    link.loginAnew();
    ASSERT_TRUE(reaches(link.logins, 1));
    link.logoff();
    link.loginAnew();
    ASSERT_TRUE(link.tells("logoff"));
    link.settle();
    EXPECT_THAT(link.logins, ElementsAre(0));
    EXPECT_EQ(peer.connections(), 2);

    peer.follow({.isSilent = true});
    EXPECT_EQ(link.loginWithJid("a@localhost", "secret"), std::nullopt);
    ASSERT_TRUE(waitFor([&] { return peer.connections() == 3; }));
    peer.say(" ");
    ASSERT_TRUE(waitFor([&] { return link.numberOfBytesReceived() > 0; }));
    link.loginAnew();
    EXPECT_GT(link.numberOfBytesReceived(), 0) << "a slow line would never get to its end";
}

TEST(Sasl, WantsTheServersProofWhereTheMechanismHasOne)
{
    EXPECT_EQ(SaslLogin::choose({"PLAIN", "SCRAM-SHA-1"}, false), "SCRAM-SHA-1");
    SaslLogin login("SCRAM-SHA-1", XMPPJID("user@localhost"), "pencil");
    const QByteArray first = QByteArray::fromBase64(login.step({})->toUtf8());
    ASSERT_TRUE(first.startsWith("n,,n=user,r="));
    EXPECT_FALSE(login.step((first.mid(10) + "more,s=QSXCR+Q6sek8bf92,i=20000000").toBase64())) << "takes too long";
    EXPECT_TRUE(login.step((first.mid(10) + "more,s=QSXCR+Q6sek8bf92,i=4096").toBase64()));
    EXPECT_FALSE(login.accepts(QByteArray("v=rmF9pqV8S7suAoZWja4dJRkFsKQ=").toBase64()));
}

TEST_F(Login, CompressesOnlyWhenBothWantTo)
{
    struct Case {
        bool isOn;
        const char *answer;
        bool isCompressed;
    };
    for (const auto [isOn, answer, isCompressed] :
         {Case{false, "compressed", false}, {true, "failure", false}, {true, "compressed", true}}) {
        config.sdkConfig.change([on = isOn](auto &sdk) { sdk.enableXMPPCompression = on; });
        peer.follow({.compression = answer});
        ASSERT_EQ(logIn(), 0);
        EXPECT_EQ(peer.heard().contains(R"(<compress xmlns="http://jabber.org/protocol/compress"><method>zlib<)"),
                  isOn);
        link.chats.clear();
        peer.say("<message type='chat'><body>" + QByteArray(1'000'000, 'a') + "</body></message>");
        ASSERT_TRUE(reaches(link.chats, 1));
        EXPECT_EQ(link.chats[0].rawMessage.size(), 1'000'000);
        EXPECT_EQ(link.numberOfBytesReceived() < 10'000, isCompressed);
    }
}

TEST_F(Login, SendsASpaceWhenItWasIdleForLong)
{
    config.sdkConfig.change([](auto &sdk) { sdk.pingIntervalWIFI = 30; });
    ASSERT_EQ(logIn(), 0);
    Clock::advance(70s);
    link.settle();
    link.send(XMPPElement::presence("first"));
    Clock::advance(70s);
    link.settle();
    link.send(XMPPElement::presence("second"));
    Clock::advance(100s);
    EXPECT_TRUE(
        waitFor([&] { return peer.heard().endsWith(R"(><presence type="first"/><presence type="second"/> )"); }));
}

TEST_F(Login, ComesBackWithGrowingPauses)
{
    ASSERT_EQ(logIn(), 0);
    peer.refuse(true);
    peer.cut();
    int failures = 0;
    for (const auto delay : {2s, 7s, 12s, 17s, 22s, 27s, 30s, 30s}) {
        ASSERT_TRUE(link.tells("disconnect", ++failures));
        EXPECT_TRUE(triesAgainAfter(delay)) << delay.count();
    }
    ASSERT_TRUE(link.tells("disconnect", ++failures));
    peer.refuse(false);
    ASSERT_TRUE(comesBack());
    EXPECT_THAT(link.events.last(2), ElementsAre("will reconnect", "reconnect"));

    peer.cut();
    ASSERT_TRUE(link.tells("disconnect", ++failures));
    EXPECT_TRUE(triesAgainAfter(2s));
}

TEST_F(Login, LeavesAConnectionThatHangsForANewOneWithoutAPause)
{
    ASSERT_EQ(logIn(), 0);
    Clock::setRunning(false);
    peer.hang();
    link.send(XMPPElement::presence("unheard"));
    EXPECT_TRUE(link.tells("reconnect"));
    Clock::setRunning(true);
}

TEST_F(Login, WaitsForTheNetworkAndForTheApplication)
{
    NetworkState &network = NetworkState::instance();
    network.setKind(NetworkState::Kind::Wifi);
    const CPDeviceManager device(network);
    link.observe(device);
    ASSERT_EQ(logIn(), 0);
    network.setKind(NetworkState::Kind::Cellular);
    link.settle();
    EXPECT_TRUE(link.isConnected());

    network.setKind(NetworkState::Kind::None);
    peer.cut();
    ASSERT_TRUE(link.tells("disconnect"));
    link.tryReconnect();
    Clock::advance(60s);
    link.settle();
    EXPECT_TRUE(link.isReconnecting() && link.isDisconnected());
    network.setKind(NetworkState::Kind::Wifi);
    EXPECT_TRUE(triesAgainAfter(2s));
    ASSERT_TRUE(link.tells("reconnect"));

    link.scheduleReconnect();
    Clock::advance(60s);
    link.settle();
    EXPECT_TRUE(link.isReconnecting() && link.isDisconnected());
    link.tryReconnect();
    EXPECT_TRUE(link.tells("reconnect", 2));
    EXPECT_EQ(link.events.count("disconnect"), 1);
}

TEST_F(Login, ComesBackOnlyAfterAYes)
{
    std::atomic<int> questions = 0;
    std::atomic<bool> mayReturn = false;
    link.asked = [&](const std::function<void(bool)> &answer) {
        if (++questions > 1) // the first is lost
            answer(mayReturn);
    };
    ASSERT_EQ(logIn(), 0);
    EXPECT_EQ(questions, 0) << "whoever logs in has asked";
    peer.cut();
    ASSERT_TRUE(runClockUntil([&] { return questions == 3; }, 1s));
    EXPECT_EQ(peer.connections(), 1);
    mayReturn = true;
    ASSERT_TRUE(runClockUntil([&] { return link.isLoggedIn(); }, 1s));
    EXPECT_EQ(questions, 4);
}

TEST_F(Login, WaitsForTheLatestQuestionWhenAnEarlierOneIsGivenUp)
{
    std::atomic<int> questions = 0;
    std::function<void(bool)> first;
    link.asked = [&](const std::function<void(bool)> &answer) {
        if (++questions == 1) {
            first = answer;
            return;
        }
        first(false);
        answer(true);
    };
    ASSERT_EQ(logIn(), 0);
    peer.cut();
    ASSERT_TRUE(runClockUntil([&] { return link.isLoggedIn() && questions > 0; }, 1s));
    EXPECT_EQ(questions, 2);
}

TEST_F(Login, MovesOnFromAHostThatRefusesButPausesWhenAllDo)
{
    ScriptedPeer other;
    other.refuse(true);
    LocalService service;
    service.serve("/tovani/server.xml", [&](const service::Request &) {
        const QString host = "<host><ip>127.0.0.1</ip><port>%1</port></host>";
        return service::Response{
            200,
            ("<ebs><file_version>1</file_version><valid_before>99999999999</valid_before><im><hosts>"
             + host.arg(peer.port()) + host.arg(other.port()) + "</hosts></im></ebs>")
                .toUtf8()};
    });
    ASSERT_EQ(logIn(), 0);
    config.appkey = "org#app";
    config.sdkConfig.change([&](auto &sdk) {
        sdk.enableIPAccess = true;
        sdk.dnsAddress = service.address().section("//", 1);
    });
    peer.refuse(true);
    peer.cut();
    ASSERT_TRUE(link.tells("disconnect"));
    Clock::advance(3s);
    ASSERT_TRUE(link.tells("disconnect", 2));
    QTest::qWait(300);
    EXPECT_LE(link.events.count("disconnect"), 3);

    other.follow({.isSilent = true});
    other.refuse(false);
    EXPECT_TRUE(runClockUntil([&] { return other.connections() > 0; }, 10s));
}

TEST_F(Login, StaysAwayWhenTheAccountIsElsewhereOrGone)
{
    for (const auto &[text, event] :
         {std::pair{"replaced BY new connection", "elsewhere"}, {"User removed", "removed"}}) {
        ASSERT_EQ(logIn(), 0);
        link.events.clear();
        peer.say(conflict(text));
        ASSERT_TRUE(link.tells("disconnect"));
        Clock::advance(60s);
        link.settle();
        EXPECT_THAT(link.events, ElementsAre(event, "disconnect"));
        EXPECT_TRUE(link.isDisconnected());
    }
}

TEST_F(Login, EndsAStreamThatIsHarmfulAndComesBack)
{
    config.sdkConfig.change([](auto &sdk) { sdk.enableXMPPCompression = true; });
    peer.follow({.compression = "compressed"});
    const QByteArray opening = "<message type='chat'><body>", closing = "</body></message>";
    const std::function<void()> attacks[] = {
        [&] { peer.say(opening + QByteArray(20 << 20, 'a') + closing); },
        [&] { peer.say(QByteArray(40 << 20, ' ')); },
        [&] { peer.sayRaw(QByteArray(300, '\xff')); },
        [&] { peer.say("<!DOCTYPE a [<!ENTITY b 'c'>]>" + opening + "&b;" + closing); },
        [&] { peer.say(opening + "&b;" + closing); },
        [&] { peer.say(opening + "\xff\xfe" + closing); },
        [&] { peer.say(opening + "</message></body>"); },
        [&] { peer.say(QByteArray("<a>").repeated(2'000'000)); },
        [&] { peer.say(conflict("for another reason")); },
    };
    ASSERT_EQ(logIn(), 0);
    int failures = 0;
    for (const auto &attack : attacks) {
        attack();
        ASSERT_TRUE(link.tells("disconnect", ++failures)) << failures;
        link.settle();
        ASSERT_TRUE(comesBack()) << failures;
    }
    EXPECT_TRUE(link.chats.isEmpty());

    peer.say(opening + QByteArray("<a>").repeated(100'000) + QByteArray("</a>").repeated(100'000) + closing);
    EXPECT_TRUE(reaches(link.chats, 1));
}

}
