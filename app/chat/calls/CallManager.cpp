/*
 * Stands in for the engine: placing a call of either type returns ServerNotReachable, and ending
 * one emits callSessionStatusChanged at once, with a session that carries only its id.
 */
#include "app/chat/calls/CallManager.h"

CallManager &CallManager::sharedInstance()
{
    static CallManager manager;
    return manager;
}

std::variant<CPCallSession, CPError> CallManager::asyncMakeVoiceCall(const QString &, int)
{
    return errors::ServerNotReachable;
}

std::variant<CPCallSession, CPError> CallManager::asyncMakeVideoCall(const QString &chatter, int timeout)
{
    return asyncMakeVoiceCall(chatter, timeout);
}

void CallManager::asyncEndCall(const QString &sessionId, CPCallReason reason)
{
    emit callSessionStatusChanged({.sessionId = sessionId}, reason);
}
