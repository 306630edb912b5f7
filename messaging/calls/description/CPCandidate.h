#pragma once

#include "messaging/xmpp/XMPPElement.h"

#include <QJsonObject>

/// A place where a party of a call may be reached: an ICE candidate, or its entry in a conference of the relay. What
/// its source has no value for is empty.
struct CPCandidate {
    static CPCandidate initWithIceDictionary(const QJsonObject &dictionary);
    /// Takes "ip" and "port", although candidateToDictionary() writes "serverIp" and "serverPort".
    static CPCandidate initWithRelayDictionary(const QJsonObject &dictionary);
    /// From a Jingle transport.
    static CPCandidate initWithCandidateNode(const XMPPElement &candidate);
    /// From the answer to the media-conference request.
    static CPCandidate initWithConferenceNode(const XMPPElement &conference);

    QJsonObject candidateToDictionary() const;
    XMPPElement toElement() const;

    /// Of a relay entry, the id of the conference.
    QString candidateId = {};
    QString component = {}, type = {}, protocol = {}, ip = {}, port = {};
    QString foundation = {}, generation = {}, priority = {}, network = {};
    /// What lies behind a reflexive candidate.
    QString raddr = {}, rport = {};
    /// The member's code, a secret, and its channels for voice and video.
    QString rcode = {}, channelId = {}, vchannelId = {};
};
