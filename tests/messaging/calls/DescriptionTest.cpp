#include "messaging/calls/description/CPSDP.h"
#include "messaging/calls/signalling/JingleIQ.h"
#include "tests/messaging/xmpp/ObservedLink.h"

#include <QJsonDocument>

namespace {

QByteArray compact(const QJsonObject &object) { return QJsonDocument(object).toJson(QJsonDocument::Compact); }

QByteArray xmlOf(const QList<XMPPElement> &elements)
{
    QByteArray xml;
    for (const XMPPElement &element : elements)
        xml += element.toXml();
    return xml.replace('"', '\'');
}

TEST(CallDescription, ATextBecomesContents)
{
    const QString text =
        R"({"pwd":"p","ufrag":"u","relayMS":{"caller":{"conferenceId":"c","ip":"127.0.0.1"},"callee":{}},
        "candidates":[{"component":1,"id":7,"ip":"127.0.0.1","port":4000,"priority":2130706431,"type":"host"},
                      {"component":3,"id":8,"type":"srflx","rel-addr":"127.0.0.2","rel-port":5,"network":null}]})";
    CPSDP sdp;
    sdp.mediaType = CPCallType::Video;
    sdp.setCandidatesJsonString(text);
    sdp.setCandidatesJsonString(text);
    const QByteArray transport = "<transport xmlns='urn:xmpp:jingle:transports:ice-udp:1' pwd='p' ufrag='u'>";
    EXPECT_EQ(
        xmlOf(sdp.toContentElements()),
        "<content creator='initiator' name='audio'><description xmlns='urn:xmpp:jingle:apps:rtp:1' media='audio'/>"
            + transport + "<candidate component='1' id='7' ip='127.0.0.1' port='4000' priority='2130706431' "
            + "type='host'/></transport></content><content creator='initiator' name='video'>"
            + "<description xmlns='urn:xmpp:jingle:apps:rtp:1' media='video'/>" + transport
            + "<candidate component='1' id='8' type='srflx' rel-addr='127.0.0.2' rel-port='5'/>"
            + "</transport></content>");
    EXPECT_EQ(compact(sdp.relayCandidates["caller"].candidateToDictionary()),
              R"({"conferenceId":"c","serverIp":"127.0.0.1"})");

    sdp.setCandidatesJsonString("[]");
    EXPECT_EQ(sdp.pwd, "p");
    sdp.setCandidatesJsonString(R"({"candidates":[{"component":2}]})");
    EXPECT_EQ(sdp.audioCandidates.size(), 2);
    sdp.videoCandidates.clear();
    EXPECT_TRUE(sdp.toContentElements().isEmpty());
}

TEST(CallDescription, ContentsBecomeATextWhenThePeerSendsNone)
{
    const auto content = [](const QByteArray &medium, const QByteArray &port) {
        return "<content><description xmlns='urn:xmpp:jingle:apps:rtp:1' media='" + medium
            + "'/><transport xmlns='urn:xmpp:jingle:transports:ice-udp:1' pwd='p'><candidate component='1' id='1' "
              "port='"
            + port + "'/><candidate component='2' id='2'/></transport></content>";
    };
    XMPPElement jingle =
        XMPPElement::fromXml("<jingle>" + content("audio", "abc") + content("video", "9x") + "</jingle>");
    const CPSDP built = CPSDP::constructFromJingleNode(jingle);
    EXPECT_EQ(compact(QJsonDocument::fromJson(built.candidatesJsonString().toUtf8()).object()),
              R"({"candidates":[{"component":3,"id":1,"port":9},{"component":4,"id":2},)"
              R"({"component":1,"id":1,"port":0},{"component":2,"id":2}],"pwd":"p"})");

    const CPSDP given = CPSDP::constructFromJingleNode(jingle.set("sdp_json_string", R"({"pwd":"q"})"));
    EXPECT_EQ(given.mediaType, CPCallType::Video);
    EXPECT_EQ(given.pwd, "q");
    EXPECT_TRUE(given.audioCandidates.isEmpty());
}

TEST(JingleWords, ThoseThatACallDoesNotUse)
{
    using namespace JingleElements;
    EXPECT_EQ(actionTypeFromString(actionType2String(XMPPJingleActionType::ContentAdd)), XMPPJingleActionType::None);
    EXPECT_EQ(xmlOf({reasonElement(XMPPJingleReason::AlternativeSession, "abc"), reasonElement(XMPPJingleReason(20)),
                     ringingElement()}),
              "<reason><alternative-session><sid>abc</sid></alternative-session></reason><reason/>"
              "<ringing xmlns='urn:xmpp:jingle:apps:rtp:1:info'/>");
    const XMPPElement asked = XMPPElement::iq("set", {}, "1").set("from", "a@b/c");
    EXPECT_EQ(xmlOf(JingleIQ::ackForIQ(asked, XMPPJingleAckType::UnknownSession).children),
              "<error type='cancel'><unknown-session xmlns='urn:xmpp:jingle:errors:1'/>"
              "<item-not-found xmlns='urn:ietf:params:xml:ns:xmpp-stanzas'/></error>");
}

}
