#pragma once

#include "messaging/base/Clock.h"
#include "messaging/chat/Acknowledgements.h"
#include "messaging/chat/ChatOptions.h"
#include "messaging/chat/Downloads.h"
#include "messaging/xmpp/XMPPChatdata.h"

/// The road of a message that comes in, on "chat_queue": it is read, stored, confirmed to the server, and told.
/// The server hands out again what was not confirmed, so a message may come twice; it is stored and told once.
class Inbox
{
public:
    Inbox(ChatCore &chat, ChatOptions &options, Acknowledgements &acknowledgements, Downloads &downloads);

private:
    /// One message, or several that waited at the server and piled up here: those are stored in one go.
    struct Arrival {
        QList<XMPPChatdata> chats;
        /// The account may be left while they wait for their turn.
        std::stop_token session;
    };

    void didReceiveMessage(const XMPPChatdata &data);
    void receiveInTurn(const Arrival &arrival);
    void receive(const Arrival &arrival, bool isCertain = true);
    CPMessagePtr read(const XMPPChatdata &data) const;
    void keepOrder(CPMessage &message, CPConversation &conversation) const;
    /// Answers those that were new and are stored now.
    QSet<CPMessage *> storeTogether(const QList<CPMessagePtr> &messages, bool isBuffered);
    /// Each answers false when the message could not be stored, and is to come again.
    bool take(const CPMessagePtr &message, bool isBuffered);
    bool keepUnseen(const CPMessagePtr &message);

    bool isJoined(const CPMessage &message) const;
    void tell(const CPMessagePtr &message, bool isBuffered);

    Shared<QList<Arrival>> arrivals;
    /// When the link was made, by this machine's clock.
    std::atomic<qint64> linked = 0;
    std::atomic<Clock::Duration> linkedSince = {};
    ChatCore &chat;
    ChatOptions &options;
    Acknowledgements &acknowledgements;
    Downloads &downloads;
};
