#pragma once

#include "classroom/room/chat/ModuleChat.h"

/// The chat in IRoutine.
class ChatOperations : ModuleOperations<ModuleChat>
{
public:
    bool ChatSendToPublic(Text text, Text richText) { return module().SendChat(text, richText, CHAT_PUBLIC); }
    bool ChatSendToPanelist(Text text, Text richText) { return module().SendChat(text, richText, CHAT_PANELIST); }
    bool ChatSendToUser(Text text, Text richText, UserId user)
    {
        return module().SendChat(text, richText, CHAT_PRIVATE, user);
    }

protected:
    ~ChatOperations() = default;
};
