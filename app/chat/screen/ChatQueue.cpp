#include "app/chat/screen/ChatQueue.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/conversation/Conversations.h"
#include "platform/base/WorkQueue.h"

namespace {

QString signedIn() { return CPConfigManager::shareManager().loginAccount(); }

// All chats share them: a thread keeps the fonts that it has loaded, and a chat that is opened again comes after the
// leaving of the one before.
struct Queues {
    WorkQueue store{"chat_screen"};
    WorkQueue server{"chat_screen_rooms"};
};

Queues &queues()
{
    static std::optional<Queues> made;
    if (!made) {
        made.emplace();
        qAddPostRoutine([] { made.reset(); });
    }
    return *made;
}

}

ChatQueue::ChatQueue(const QString &chatter, CPMessageType type)
    : chatter(chatter.toLower()), type(type), account(signedIn())
{
}

bool ChatQueue::isOfSignedInAccount() const { return account == signedIn(); }

void ChatQueue::run(std::function<void()> work, Lane lane) const
{
    (lane == Lane::Store ? queues().store : queues().server).async([chat = *this, work = std::move(work)] {
        if (chat.isOfSignedInAccount())
            work();
    });
}

void ChatQueue::withConversation(std::function<void(CPConversation &)> work) const
{
    run([chat = *this, work = std::move(work)] {
        if (const CPConversationPtr conversation = chat.conversation())
            work(*conversation);
    });
}

CPConversationPtr ChatQueue::conversation() const
{
    return Conversations::sharedInstance().conversationForChatter(id());
}
