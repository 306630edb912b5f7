#include "messaging/calls/description/CPSDP.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace {

constexpr char rtp[] = "urn:xmpp:jingle:apps:rtp:1";
constexpr char iceUdp[] = "urn:xmpp:jingle:transports:ice-udp:1";
constexpr int audioComponents = 2;

}

CPSDP CPSDP::constructFromJingleNode(const XMPPElement &jingle)
{
    CPSDP sdp;
    sdp.setCandidatesJsonString(jingle.attribute("sdp_json_string"));
    for (const XMPPElement &content : jingle.childrenNamed("content")) {
        if (content.child("description", rtp).attribute("media") == u"video")
            sdp.mediaType = CPCallType::Video;
        if (sdp.json.isEmpty())
            sdp.takeTransport(content.child("transport", iceUdp));
    }
    if (sdp.json.isEmpty())
        sdp.writeJson();
    return sdp;
}

void CPSDP::setCandidatesJsonString(const QString &text)
{
    if (std::exchange(json, text) == text)
        return;
    const QJsonObject description = QJsonDocument::fromJson(text.toUtf8()).object();
    if (description.isEmpty())
        return;
    pwd = description["pwd"].toString();
    ufrag = description["ufrag"].toString();
    if (const QJsonObject relay = description["relayMS"].toObject();
        relay.contains("caller") && relay.contains("callee"))
        for (const char *party : {"caller", "callee"})
            relayCandidates[party] = CPCandidate::initWithRelayDictionary(relay[party].toObject());
    for (const QJsonValue dictionary : description["candidates"].toArray()) {
        CPCandidate candidate = CPCandidate::initWithIceDictionary(dictionary.toObject());
        if (const int component = candidate.component.toInt(); component > audioComponents) {
            candidate.component = QString::number(component - audioComponents);
            videoCandidates << candidate;
        } else {
            audioCandidates << candidate;
        }
    }
}

QList<XMPPElement> CPSDP::toContentElements() const
{
    const bool hasVideo = mediaType == CPCallType::Video;
    if (audioCandidates.isEmpty() || (hasVideo && videoCandidates.isEmpty()))
        return {};
    QList contents{content("audio", audioCandidates)};
    if (hasVideo)
        contents << content("video", videoCandidates);
    return contents;
}

void CPSDP::takeTransport(const XMPPElement &transport)
{
    for (const auto &[name, value] : {std::pair("pwd", &pwd), {"ufrag", &ufrag}})
        if (const QString given = transport.attribute(name); !given.isEmpty())
            *value = given;
    QList<CPCandidate> &candidates = mediaType == CPCallType::Video ? videoCandidates : audioCandidates;
    for (const XMPPElement &candidate : transport.childrenNamed("candidate"))
        candidates << CPCandidate::initWithCandidateNode(candidate);
}

// In the text, the components of the video follow those of the voice.
void CPSDP::writeJson()
{
    qint64 highest = 0;
    for (const CPCandidate &candidate : audioCandidates)
        highest = std::max<qint64>(highest, candidate.component.toInt());
    for (CPCandidate &candidate : videoCandidates)
        candidate.component = QString::number(highest + candidate.component.toInt());
    QJsonArray candidates;
    for (const CPCandidate &candidate : videoCandidates + audioCandidates)
        candidates << candidate.candidateToDictionary();
    QJsonObject description{{"candidates", candidates}};
    for (const auto &[name, value] : {std::pair("pwd", pwd), {"ufrag", ufrag}})
        if (!value.isEmpty())
            description[name] = value;
    json = QJsonDocument(description).toJson();
}

XMPPElement CPSDP::content(const QString &medium, const QList<CPCandidate> &candidates) const
{
    XMPPElement transport("transport", iceUdp);
    for (const auto &[name, value] : {std::pair("pwd", pwd), {"ufrag", ufrag}})
        if (!value.isEmpty())
            transport.set(name, value);
    for (const CPCandidate &candidate : candidates)
        transport.add(candidate.toElement());
    return XMPPElement("content")
        .set("creator", "initiator")
        .set("name", medium)
        .add(XMPPElement("description", rtp).set("media", medium))
        .add(transport);
}
