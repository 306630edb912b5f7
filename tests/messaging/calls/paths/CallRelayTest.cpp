#include "messaging/calls/wire/relay.h"
#include "tests/messaging/calls/paths/Listener.h"
#include "tests/messaging/calls/paths/Parties.h"

namespace {

class CallRelay : public Parties
{
protected:
    quint16 port() const { return conference["serverPort"].toInt(); }

    void ask(Listener &who, relay::Kind kind, const char *party, unsigned channel = 1)
    {
        const relay::Member member{conference["conferenceId"].toString().toStdString(), channel,
                                   conference["rcodes"].toObject()[party].toString().toStdString()};
        who.send(QByteArray::fromStdString(std::string(media::asText(relay::Request{kind, 5, member}.bytes()))),
                 port());
    }

    // What the relay says to a heartbeat, which also shows that it has dealt with all that came before.
    bool isRegistered(Listener &who)
    {
        who.heard.removeIf([](const QByteArray &bytes) { return bytes.startsWith('\xff'); });
        who.send(QByteArray::fromHex("ff00000009"), port());
        EXPECT_TRUE(waitFor([&] { return who.count("ff000000090000f6") + who.count("ff000000090100f7") > 0; }));
        return who.count("ff000000090000f6") > 0;
    }

    Listener alice, bob, mallory;
};

TEST_F(CallRelay, PassesDatagramsOnlyBetweenThoseWhoKnowTheirCodes)
{
    relayEntries(CPCallType::Voice);
    ask(alice, relay::RegistrationKind, "caller");
    ask(bob, relay::RegistrationKind, "callee");
    ask(mallory, relay::RegistrationKind, "nobody");
    ask(mallory, relay::RegistrationKind, "callee", 2);
    ask(mallory, relay::QuitKind, "callee");
    mallory.send("\2", port());
    EXPECT_TRUE(alice.hears("fe000000050000fb"));
    EXPECT_FALSE(isRegistered(mallory));

    alice.send("\1", port());
    EXPECT_TRUE(bob.hears("01"));
    EXPECT_EQ(alice.count("02") + bob.count("02") + mallory.count("01"), 0);

    ask(bob, relay::QuitKind, "callee");
    EXPECT_FALSE(isRegistered(bob));
    const QString id = conference["conferenceId"].toString();
    EXPECT_FALSE(service.callServers().removeConference("mallory", id));
    EXPECT_TRUE(isRegistered(alice));
    EXPECT_TRUE(service.callServers().removeConference("alice", id));
    EXPECT_FALSE(isRegistered(alice));
}

}
