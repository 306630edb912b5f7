#pragma once

#include "messaging/chat/Acknowledgements.h"
#include "messaging/chat/ChatOptions.h"
#include "messaging/chat/Downloads.h"

struct XMPPChatdata;

/// The road of a message that comes in, on "chat_queue": it is read, stored, confirmed to the server, and told.
/// The server hands out again what was not confirmed, so a message may come twice; it is stored and told once.
class Inbox
{
public:
    Inbox(ChatCore &chat, ChatOptions &options, Acknowledgements &acknowledgements, Downloads &downloads);

private:
    /// Each answers false when the message could not be stored, and is to come again.
    bool didReceiveMessage(const XMPPChatdata &data, const std::stop_token &session);
    bool take(const CPMessagePtr &message);

    bool isJoined(const CPMessage &message) const;
    void tell(const CPMessagePtr &message, bool isCommand, bool isBuffered);

    ChatCore &chat;
    ChatOptions &options;
    Acknowledgements &acknowledgements;
    Downloads &downloads;
};
