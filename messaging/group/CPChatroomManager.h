#pragma once

#include "messaging/base/CPCursorResult.h"
#include "messaging/chat/CPChatManager.h"
#include "messaging/group/CPChatroom.h"
#include "messaging/group/XMPPMUC.h"

using CPChatroomResult = CPResult<CPChatroomPtr>;

enum class CPChatroomBeKickedReason { BeRemoved = 1, Destroyed };

/// Chat rooms as the application uses them; operations and events are as those of CPGroupManager.
class CPChatroomManager final : public QObject, private ChatExtension
{
    Q_OBJECT
    using Self = CPChatroomManager;

public:
    CPChatroomManager(CPChatManager &chat, XMPPMUC &rooms);

    /// The service has one page of rooms, and one of a room's people: neither cursor nor size is sent.
    CPResult<CPCursorResult<CPChatroomPtr>> fetchChatroomsFromServerWithCursor(const QString &cursor, qint64 pageSize);
    const Async<&Self::fetchChatroomsFromServerWithCursor> asyncFetchChatroomsFromServerWithCursor{this};
    CPChatroomResult fetchChatroomInfo(const QString &id);
    const Async<&Self::fetchChatroomInfo> asyncFetchChatroomInfo{this};
    /// As last fetched, the owner last.
    CPResult<CPCursorResult<QString>> fetchOccupantsForChatroom(const QString &id, const QString &cursor,
                                                                qint64 pageSize);
    const Async<&Self::fetchOccupantsForChatroom> asyncFetchOccupantsForChatroom{this};

    /// It is entered again after a reconnection, and then for the first time if the link is broken now (1003).
    CPChatroomResult joinChatroom(const QString &id);
    const Async<&Self::joinChatroom> asyncJoinChatroom{this};
    /// One that fails is completed after the next reconnection; the room's messages end at once.
    CPChatroomResult leaveChatroom(const QString &id);
    const Async<&Self::leaveChatroom> asyncLeaveChatroom{this};

    QList<CPChatroomPtr> joinedChatrooms() const { return stays().joined.values(); }

signals:
    void occupantDidJoin(const CPChatroomPtr &room, const QString &username);
    void occupantDidLeave(const CPChatroomPtr &room, const QString &username);
    void beKickedOutFromChatroom(const CPChatroomPtr &room, CPChatroomBeKickedReason reason);
    void didReceiveChatroomInvitationFrom(const QString &id, const QString &inviter, const QString &message);

private:
    struct Stays {
        QHash<QString, CPChatroomPtr> joined;
        QSet<QString> leaving;
    };

    void didLogin() override { leaveAllJoinedChatrooms(); }
    void willLogoff() override { leaveAllJoinedChatrooms(); }
    void clearMemory() override;
    void didReconnect() override;
    bool isJoined(const QString &id, CPMessageType type) override;
    void willSendTo(const ConversationId &chatter) override;

    void leaveAllJoinedChatrooms();
    /// Waits also for whoever does it already; nothing is sent while the account is inside.
    CPOutcome enter(const CPChatroomPtr &room);
    void rejoin(const CPChatroomPtr &room);
    void lose(const CPChatroomPtr &room, CPChatroomBeKickedReason reason);
    bool forget(const CPChatroomPtr &room);

    CPChatManager &chat;
    XMPPMUC &rooms;
    Shared<Stays> stays;
};
