#pragma once

#include "messaging/conversation/CPConversation.h"
#include "platform/base/Relay.h"

/// Does the work of one chat on the store, off the window's thread and in the order in which it was asked. Work goes
/// on when the screen has left, and is dropped when another account has signed in.
class ChatQueue
{
public:
    /// Work that waits for the server has an order of its own, so that it keeps no rows waiting.
    enum class Lane { Store, Server };

    ChatQueue(const QString &chatter, CPMessageType type);

    /// Not while the student is signed out of messaging: then nothing can be sent, nor kept.
    bool hasAccount() const { return !account.isEmpty(); }
    /// Whether the account whose chat this is has stayed.
    bool isOfSignedInAccount() const;

    void run(std::function<void()> work, Lane lane = Lane::Store) const;

    /// Nothing happens when the conversation has been removed meanwhile.
    void withConversation(std::function<void(CPConversation &)> work) const;

    /// Hands the result to done on the window's thread, in the same order, while the asker lives.
    template <typename Work, typename Done>
    void ask(Work work, QObject *asker, Done done, Lane lane = Lane::Store) const
    {
        const auto answer = relayed(asker, std::function<void(std::invoke_result_t<Work>)>(done));
        run([=] { answer(work()); }, lane);
    }

    /// The engine replaces its conversations when it loads them anew, so none is held. Null when there is none.
    CPConversationPtr conversation() const;

    ConversationId id() const { return {chatter, type}; }

    /// Expires once the chat's screen has gone and all that was given there has been handed to the engine.
    std::weak_ptr<void> use() const { return users; }

    const QString chatter;
    const CPMessageType type;

private:
    const QString account;
    std::shared_ptr<void> users = std::make_shared<char>(); // of this and of every copy
};
