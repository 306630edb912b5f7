#pragma once

#include "messaging/calls/description/CallTypes.h"

#include <QString>

/// One voice or video call as the application sees it, at the moment that it was told.
struct CPCallSession {
    QString sessionId = {};
    /// The other party's user name; empty when the call is not known.
    QString sessionChatter = {};
    CPCallType type = CPCallType::Voice;
    CPCallStatus status = CPCallStatus::Idle;
    CPCallConnectType connectType = CPCallConnectType::None;
};
