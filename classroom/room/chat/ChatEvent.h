#pragma once

#include "classroom/room/base/UserInfo.h"

enum ChatKind : int { CHAT_PUBLIC, CHAT_PANELIST, CHAT_PRIVATE };

/// On the main thread.
class IChatEvent
{
public:
    virtual void OnChatJoinConfirm(bool /*isReady*/) {}
    /// Of the others only. Both texts are the sender's HTML, unchecked: show them without scripts or remote loads.
    virtual void OnChatMessage(UserId /*sender*/, const std::string & /*senderName*/, ChatKind,
                               const std::string & /*text*/, const std::string & /*richText*/)
    {
    }
    virtual void OnChatEnable(bool /*isAllowed*/) {}
    virtual void OnChatParamString(const std::string & /*icons*/) {}

protected:
    ~IChatEvent() = default;
};
