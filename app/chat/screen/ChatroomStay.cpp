#include "app/chat/screen/ChatroomStay.h"

#include "app/chat/screen/ChatHistory.h"
#include "app/net/Farewell.h"
#include "app/session/JoinedChatrooms.h"
#include "app/session/People.h"
#include "messaging/Chirpa.h"
#include "messaging/message/CPMessagePool.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/ViewController.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

constexpr auto longestDeparture = 60s;

CPChatroomManager &chatrooms() { return Chirpa::sharedInstance().chatrooms; }

QString departureFrom(const QString &room) { return "departure from " + room; }

bool isSending(const ConversationId &chat)
{
    return std::ranges::any_of(CPMessagePool::allCachedMessages(), [&](const CPMessagePtr &message) {
        return message->conversationId() == chat && message->deliveryState() == CPMessageDeliveryState::Delivering;
    });
}

}

ChatroomStay::ChatroomStay(ViewController &screen, const ChatHistory &history)
    : QObject(&screen), screen(screen), queue(history.queue)
{
    const auto tellOf = [this](auto event, const char *wording) {
        connect(&chatrooms(), event, this, [=, this](const CPChatroomPtr &room, const QString &username) {
            if (room->chatroomId() != this->queue.chatter || !this->screen.isOnScreen())
                return;
            lastMove = {username, wording};
            tellOfLastMove();
        });
    };
    tellOf(&CPChatroomManager::occupantDidJoin, "chatroom.join");
    tellOf(&CPChatroomManager::occupantDidLeave, "chatroom.leave");
    connect(&chatrooms(), &CPChatroomManager::beKickedOutFromChatroom, this, [this](const CPChatroomPtr &room) {
        if (room->chatroomId() != this->queue.chatter)
            return;
        isKicked = true;
        emit noticed(text("chatroom.remove").arg(subject()));
        emit kickedOut();
    });
    connect(&screen, &ViewController::removed, this, &ChatroomStay::leaveChatroom);
    joinChatroom();
}

QString ChatroomStay::subject() const { return screen.navigationItem().title; }

// One at a time, as long as a hint stays: nobody reads more, and each of a crowd would ask for every other's name.
void ChatroomStay::tellOfLastMove()
{
    if (isTelling || !lastMove)
        return;
    isTelling = true;
    const Move move = *std::exchange(lastMove, {});
    const auto tell = [=, this](const QString &name) {
        if (screen.isOnScreen())
            emit noticed(text(move.wording).arg(name, subject()));
        QTimer::singleShot(2s, this, [this] {
            isTelling = false;
            tellOfLastMove();
        });
    };
    People::shared().withNameOf(move.username, {this, tell});
}

void ChatroomStay::joinChatroom()
{
    delete qApp->findChild<QTimer *>(departureFrom(queue.chatter)); // who comes back has not left
    const auto joined = [this](const CPChatroomResult &room) {
        if (screen.isRemoved())
            return;
        screen.hideHud();
        emit answered();
        // Without a link the student is let in later, before anything that is said meanwhile.
        if (room.error && room.error->errorCode != errors::ServerNotReachable.code)
            return ViewController::showHint(text("chatroom.joinFailed").arg(subject()));
        JoinedChatrooms::remember(queue.chatter, room.value->chatroomSubject());
    };
    screen.showHud(text("chatroom.joining"));
    queue.ask([id = queue.chatter] { return chatrooms().joinChatroom(id); }, this, joined, ChatQueue::Lane::Server);
}

// It comes after the joining, however long that takes, and after what the student has sent there.
void ChatroomStay::leaveChatroom()
{
    if (isKicked || !queue.isOfSignedInAccount())
        return;
    const auto leave = [id = queue.chatter] {
        chatrooms().leaveChatroom(id); // one that fails is completed by the engine
        Conversations::sharedInstance().removeConversationByChatter({id, CPMessageType::ChatRoom}, true, true);
    };
    auto *departure = new QTimer(qApp);
    departure->setObjectName(departureFrom(queue.chatter));
    departure->callOnTimeout([=, room = ChatQueue(queue.chatter, queue.type), use = queue.use(),
                              patience = QDeadlineTimer(longestDeparture), client = std::make_shared<StayRunning>(3s)] {
        if ((!use.expired() || isSending(room.id())) && !patience.hasExpired())
            return;
        departure->deleteLater();
        room.run(leave, ChatQueue::Lane::Server);
    });
    departure->start(100ms);
}
