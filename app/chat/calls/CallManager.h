#pragma once

#include "messaging/base/CPError.h"

#include <QObject>

#include <variant>

enum class CPCallType { Voice, Video };
enum class CPCallStatus { Idle = 0, New = 1, Inviting = 2, Negotiating = 4, Connected = 5, Accepted = 6 };
enum class CPCallReason { None = 0, Timeout = 2, Hangup = 3, Reject = 4, Busy = 5, Failure = 6 };

/// One voice or video call.
struct CPCallSession {
    QString sessionId = {};
    QString sessionChatter = {}; // the other side's messaging user name
    CPCallType type = CPCallType::Voice;
    CPCallStatus status = CPCallStatus::Idle;
};

/// The call side of the messaging engine, as far as the tabs need it to place and to refuse calls. There is no link to
/// the messaging server yet, so a call cannot be placed, and the error says why.
class CallManager : public QObject
{
    Q_OBJECT

public:
    static CallManager &sharedInstance();

    [[nodiscard]] std::variant<CPCallSession, CPError> asyncMakeVoiceCall(const QString &chatter, int timeout);
    [[nodiscard]] std::variant<CPCallSession, CPError> asyncMakeVideoCall(const QString &chatter, int timeout);
    void asyncEndCall(const QString &sessionId, CPCallReason reason);

signals:
    /// A session that is Connected waits for an answer.
    void callSessionStatusChanged(const CPCallSession &session, CPCallReason reason);

private:
    using QObject::QObject;
};
