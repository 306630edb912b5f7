#pragma once

#include "messaging/group/MembershipMessage.h"

class XMPPMUC;

/// Decides who may say what about membership. Whatever changes something, tells the student something or claims to be
/// an answer passes here: anybody can write it.
namespace MembershipGate {

/// Only what is noted here can be answered or come back, once, also after a restart. Note it before it is sent.
void willSend(MembershipMessage::Kind kind, const QString &groupId, const QString &username);

/// It may ask the service who owns the group, and whether the account is in it, unless that is known.
[[nodiscard]] bool admits(XMPPMUC &rooms, const MembershipMessage &message, bool isMember = false);

}
