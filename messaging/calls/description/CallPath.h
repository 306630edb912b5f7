#pragma once

#include "messaging/calls/description/CPCandidate.h"
#include "messaging/calls/description/CallTypes.h"

struct CandidatePair {
    CPCandidate local = {}, remote = {};
};

/// The way between the two parties that a negotiation has found. The media take the first pair of each kind.
struct CallPath {
    CPCallConnectType type = CPCallConnectType::None;
    QList<CandidatePair> audio = {}, video = {};
};
