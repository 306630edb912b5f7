#pragma once

#include "messaging/calls/description/CPCandidate.h"
#include "messaging/calls/description/CallTypes.h"

#include <QMap>

/// How one party of a call describes itself for the negotiation: a JSON text, and what the signalling reads out of it.
/// It holds secrets and belongs in no log.
class CPSDP
{
public:
    /// From an offer or its answer; the text is made of the contents when the peer sent none.
    static CPSDP constructFromJingleNode(const XMPPElement &jingle);

    const QString &candidatesJsonString() const { return json; }
    /// The candidates of a second text are added to those of the first.
    void setCandidatesJsonString(const QString &text);

    /// None unless every medium has candidates.
    QList<XMPPElement> toContentElements() const;

    CPCallType mediaType = CPCallType::Voice;
    QString pwd, ufrag;
    /// The components of each medium count from 1.
    QList<CPCandidate> audioCandidates, videoCandidates;
    /// Under "caller" and "callee".
    QMap<QString, CPCandidate> relayCandidates;

private:
    void takeTransport(const XMPPElement &transport);
    void writeJson();
    XMPPElement content(const QString &medium, const QList<CPCandidate> &candidates) const;

    QString json;
};
