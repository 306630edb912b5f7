#pragma once

#include "messaging/base/Clock.h"
#include "messaging/calls/description/CPCandidate.h"
#include "messaging/calls/description/CallPath.h"

#include <optional>

/// The other party of a call.
struct XMPPCallPeer {
    /// Whichever of its devices that is.
    bool is(const XMPPJID &address) const { return address.bare() == peerJid.bare(); }

    XMPPJID peerJid;
    /// Once it is negotiated.
    CallPath path;
};

/// One call as the signalling knows it. Whatever waits on its behalf ends with it.
struct XMPPCallSession : QObject {
    QString sessionId;
    CPCallType callType = CPCallType::Voice;
    CPCallStatus callStatus = CPCallStatus::Idle;
    /// On the caller's side.
    bool isControlling = false;
    XMPPCallPeer remotePeer;

    /// The caller's entry in the relay's conference, which it has to release.
    std::optional<CPCandidate> relayEntry;
    bool isOffered = false;
    /// The callee may find the path first, and its user answer while the caller still looks.
    bool isAnswered = false;
    Alarm ringingTimer;
};
