#include "messaging/calls/NetworkWatch.h"
#include "tests/messaging/calls/Calling.h"

namespace {

// Calls whose stanzas are overheard, and into which a bare link may speak.
class Overheard : public Calling
{
protected:
    Overheard()
    {
        stranger.handleIQs(&stranger, [this](const XMPPElement &iq) {
            heard.change([&](auto &all) { all << iq; });
            return true;
        });
        EXPECT_EQ(stranger.logIn(CPUsernameConverter::username2Key("stu10003"), "im-10003"), 0);
    }

    void say(const Party &to, const QByteArray &action, const QString &sid, const QByteArray &content = {})
    {
        stranger.send(XMPPElement::iq("set", to.address() + "/mobile", "id")
                          .add(XMPPElement::fromXml("<jingle xmlns='urn:xmpp:jingle:1' action='" + action + "' sid='"
                                                    + sid.toUtf8() + "'>" + content + "</jingle>")));
    }

    XMPPElement next()
    {
        EXPECT_TRUE(waitFor([&] { return !heard().isEmpty(); }));
        return heard.change([](auto &all) { return all.isEmpty() ? XMPPElement() : all.takeFirst(); });
    }

    // Rain calls the stranger, who gets this.
    XMPPElement offer()
    {
        QTest::qWait(2); // ids are made of the time
        EXPECT_EQ(rain.call("stu10003"), 0);
        return next();
    }

    Shared<QList<XMPPElement>> heard;
    ObservedLink stranger;
};

TEST_F(Overheard, AThirdPartyChangesNothing)
{
    const auto meddle = [&](Party &party) {
        for (const char *action :
             {"session-accept", "call-accept", "session-info", "session-terminate", "content-add", "session-initiate"})
            say(party, action, party.session.sessionId, "<mute xmlns='urn:xmpp:jingle:apps:rtp:info:1'/>");
        // Nothing is acknowledged, so the refusal of the last is the first thing to come back.
        EXPECT_TRUE(next().child("jingle").child("reason").has("busy"));
        QCoreApplication::processEvents();
        EXPECT_THAT(party.told, testing::IsEmpty());
    };
    ASSERT_NO_FATAL_FAILURE(ring());
    meddle(rain);
    ming.answer();
    ASSERT_TRUE(rain.tells("6"));
    ASSERT_TRUE(ming.tells("6"));
    meddle(ming);
    hangUp();
}

TEST_F(Overheard, AnOfferThatComesBackEndsTheCall)
{
    const std::pair<QByteArray, const char *> cases[] = {
        {"<error code='500'/>", "0/6/1036"},
        {"<error code='501'/>", "0/6/1036"},
        {"<error code='503'/>", "0/2/1034"},
    };
    for (const auto &[error, told] : cases) {
        const XMPPElement iq = offer();
        stranger.send(XMPPElement::iq("error", iq.attribute("from"), iq.id())
                          .add(iq.child("jingle"))
                          .add(XMPPElement::fromXml(error)));
        EXPECT_TRUE(rain.tells(told));
    }
}

TEST_F(Overheard, AnEndIsSaidAgainWhenTheLineBreaksRightAfterIt)
{
    const QString sid = offer().child("jingle").attribute("sid");
    const auto hearsTheEnd = [&] {
        const XMPPElement jingle = next().child("jingle");
        return jingle.attribute("action") == "session-terminate" && jingle.attribute("sid") == sid;
    };
    rain.end();
    EXPECT_TRUE(hearsTheEnd());
    EXPECT_EQ(rain.call("stu10003"), 0); // over the dead line, and so nobody hears of this one
    rain.end();
    next();
    rain.link.scheduleReconnect();
    ASSERT_TRUE(waitFor([&] { return !rain.link.isConnected(); }));
    comeBack(rain);
    EXPECT_TRUE(hearsTheEnd()) << "the other side may have heard nothing, and would ring on";
}

TEST_F(Overheard, TheReasonOfAnEndIsUnderstood)
{
    for (const auto &[reason, told] : {std::pair("<timeout/>", "0/2"), {"<gone/>", "0"}, {"", "0"}}) {
        offer();
        say(rain, "session-terminate", rain.session.sessionId, QByteArray("<reason>") + reason + "</reason>");
        EXPECT_TRUE(rain.tells(told));
    }
}

TEST_F(Overheard, AnOfferThatCannotBeAnsweredEndsAtOnce)
{
    XMPPElement iq = offer();
    rain.end();
    next();
    iq.children[0].set("sdp_json_string", "no description");
    stranger.send(iq.set("to", rain.address() + "/mobile").set("from", stranger.myJID().full()));
    EXPECT_TRUE(rain.tells("1/6/1038"));
    EXPECT_TRUE(rain.tells("0/6"));
    EXPECT_TRUE(next().child("jingle").child("reason").has("failed-transport"));
    expectTheNextCallToWork();
}

TEST_F(Overheard, ACalleeWhoFindsNoPathDoesNotLeaveTheCallerWaiting)
{
    XMPPElement iq = offer();
    rain.end(); // so that nobody is left behind the addresses in the offer
    next();
    stranger.send(iq.set("to", ming.address() + "/mobile").set("from", stranger.myJID().full()));
    EXPECT_EQ(next().child("jingle").attribute("action"), "session-accept");
    EXPECT_TRUE(ming.tells("0/6", 100ms));
    EXPECT_TRUE(next().child("jingle").child("reason").has("failed-transport"));
}

TEST_F(Overheard, AnAnswerThatOvertakesTheCallersSearchIsKept)
{
    // The stranger stands between the two, and holds the description back until Ming has answered.
    const auto passOn = [&](XMPPElement iq, const Party &to) {
        stranger.send(iq.set("to", to.address() + "/mobile").set("from", stranger.myJID().full()));
    };
    passOn(offer(), ming);
    const XMPPElement description = next();
    say(rain, "call-accept", rain.session.sessionId); // too early to mean anything
    passOn(description, rain);
    say(rain, "call-accept", rain.session.sessionId);
    ASSERT_TRUE(waitFor([&] { return rain.told.contains("6"); }));
    EXPECT_EQ(rain.told.join(' '), "2 4 5 6");
}

TEST_F(Overheard, WhatTheCalleeSaysIsNotSaidAgainOnceItHasServed)
{
    // The stranger stands between the two.
    const auto passOn = [&](XMPPElement iq, const Party &to) {
        stranger.send(iq.set("to", to.address() + "/mobile").set("from", stranger.myJID().full()));
    };
    const auto breakTheLine = [&] {
        ming.link.scheduleReconnect();
        ASSERT_TRUE(waitFor([&] { return !ming.link.isConnected(); }));
        comeBack(ming);
        Clock::advance(1s);
        ming.link.settle();
    };

    passOn(offer(), ming);
    const XMPPElement description = next();
    breakTheLine();
    EXPECT_EQ(next().child("jingle").toXml(), description.child("jingle").toXml()) << "the caller may have heard none";
    passOn(description, rain);
    ASSERT_TRUE(ming.tells("5"));
    breakTheLine();
    ming.answer();
    EXPECT_EQ(next().child("jingle").attribute("action"), "call-accept") << "the caller would look for another path";

    say(ming, "session-terminate", ming.session.sessionId);
    ASSERT_TRUE(ming.tells("0"));
    breakTheLine();
    say(ming, "session-initiate", "another");
    EXPECT_EQ(next().child("jingle").attribute("sid"), "another");
}

TEST(CallStanzas, AreSpelledAsPeersExpect)
{
    CPConfigManager &config = CPConfigManager::shareManager();
    config.sdkConfig = CPSDKConfigModel::load();
    config.appkey = "o#a";
    NetworkState::instance().setKind(NetworkState::Kind::Wired);
    ScriptedPeer server;
    server.configure();
    Party rain("stu10001");
    rain.logIn();
    server.next("iq"); // the version
    const auto next = [&] {
        return server.next("iq").toXml().replace('"', '\'').replace(" xmlns='jabber:client'", "");
    };
    const auto conference = [&](const QByteArray &content) {
        return "<iq type='set' to='media.localhost' id='" + rain.session.sessionId.toUtf8()
            + "' from='o#a_stu10001@localhost/mobile'><query xmlns='urn:xmpp:media-conference'>"
            + "<ConferencePacketExtension>" + content + "</ConferencePacketExtension></query></iq>";
    };
    const auto entry = [](const QByteArray &name) {
        return "<ConferencePacketExtension><username>" + name + "</username><conferenceId>of " + name
            + "</conferenceId><serverIp>127.0.0.1</serverIp><serverPort>9</serverPort><rcode>r</rcode>"
            + "<channelId>1</channelId><vchannelId>2</vchannelId></ConferencePacketExtension>";
    };

    ASSERT_EQ(rain.call("bob", CPCallType::Video), 0);
    const QByteArray sid = rain.session.sessionId.toUtf8();
    EXPECT_THAT(sid.toStdString(), testing::MatchesRegex("[0-9a-f]{8}"));
    EXPECT_EQ(next(), conference("<action>join-p2p-video</action><username>bob</username>"));
    server.say("<iq type='result' id='" + sid + "'><query xmlns='urn:xmpp:media-conference'>" + entry("bob")
               + entry("STU10001") + "</query></iq>");

    const XMPPElement offer = server.next("iq");
    const XMPPElement &jingle = offer.child("jingle", "urn:xmpp:jingle:1");
    EXPECT_EQ(offer.attribute("to"), "o#a_bob@localhost/mobile");
    EXPECT_EQ(jingle.attribute("action") + ' ' + jingle.attribute("sdp_version"), "session-initiate 1");
    EXPECT_EQ(jingle.childrenNamed("content").size(), 2);

    // A newer server's way to say that Bob is not there.
    server.say(
        XMPPElement::iq("error", {}, offer.id())
            .set("from", offer.attribute("to"))
            .add(jingle)
            .add(XMPPElement("error").add(XMPPElement("service-unavailable", "urn:ietf:params:xml:ns:xmpp-stanzas")))
            .toXml());
    EXPECT_TRUE(rain.tells("0/2/1034"));
    EXPECT_EQ(next(), conference("<action>remove-p2p</action><conferenceId>of STU10001</conferenceId>"));

    // The service does not answer this one, which rings longer than it was asked to.
    ASSERT_EQ(rain.call("bob"), 0);
    next();
    Clock::advance(55s);
    rain.link.settle();
    EXPECT_EQ(rain.call("bob"), 1009);
    Clock::advance(15s);
    EXPECT_TRUE(rain.tells("0/2"));
    EXPECT_EQ(server.next("iq").child("jingle").toXml().replace('"', '\''),
              "<jingle xmlns='urn:xmpp:jingle:1' action='session-terminate' initiator='o#a_stu10001@localhost/mobile' "
              "sid='"
                  + rain.session.sessionId.toUtf8()
                  + "'><statistics network='WIFI' version='ios,2.2.5' "
                    "identity='caller' type='audio' duration='0'/><reason><cancel/></reason></jingle>");
}

TEST(NetworkWatch, TellsEachChangeOnce)
{
    struct Case {
        CPCallType type;
        std::vector<int> bitrates; // -1: nothing arrives
        const char *told;
    };
    const Case cases[] = {
        {CPCallType::Voice, {3, 3, 3, 3, 3, 4}, "...2.0"},
        {CPCallType::Voice, {3, 3, 3, 0, 3, 3}, "......"},
        {CPCallType::Video, {90, 90, 90, 90, 91}, "...20"},
        {CPCallType::Video, {-1, -1, 150}, "1.0"},
    };
    for (const auto &[type, bitrates, expected] : cases) {
        NetworkWatch watch(type);
        QString told;
        for (const int bitrate : bitrates) {
            const auto status = watch.look(bitrate < 0, bitrate);
            told += status ? QString::number(int(*status)) : ".";
            Clock::advance(NetworkWatch::interval);
        }
        EXPECT_EQ(told, expected);
    }
}

}
