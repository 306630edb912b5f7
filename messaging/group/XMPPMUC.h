#pragma once

#include "messaging/chat/Asking.h"
#include "messaging/group/MembershipMessage.h"
#include "messaging/group/RoomRecords.h"

/// The rooms of groups and chat rooms on the link: which of them this stream is in, what they and other users say about
/// membership, and what is asked of their domain as a whole. Nothing is kept of a room that it is not in.
/// Its operations block; its signals are sent from "xmpp_queue".
class XMPPMUC : public QObject
{
    Q_OBJECT

public:
    explicit XMPPMUC(ChatCore &chat);

    /// Gives the nickname that the room took. Nothing is sent or given for one that is joined or being joined.
    CPResult<QString> joinRoom(const QString &groupId, const QString &nickname);
    /// The new room waits for its configuration.
    CPResult<QString> createRoom(const QString &groupId, const QString &nickname);
    /// Only a room that was entered on this stream confirms, so no other is waited for.
    CPOutcome leaveRoom(const QString &groupId);
    /// A join that is under way ends with 1009.
    void leaveRoomWithoutWaiting(const QString &groupId);

    /// One request of that action at a time for each room. A refusal is an error too.
    CPResult<XMPPElement> ask(const QString &action, const QString &groupId, const XMPPElement &iq,
                              const asking::Terms &terms = {});

    // The same lists as the REST interface has, by service discovery.
    using List = CPResult<QList<XMPPGroupRoughInfo>>;
    List discoverServices();
    List fetchMyRoomsList();
    List fetchAllPublicRoomList();
    List fetchAllChatroomsList();
    bool checkRoomExistency(const QString &groupId);

    ChatCore &chat;

signals:
    void didReceiveMembershipMessage(const MembershipMessage &message);
    void occupantDidJoin(const QString &groupId, const QString &nickname);
    void occupantDidLeave(const QString &groupId, const QString &nickname);
    /// The account is out of a room that it had not asked to leave.
    void didLoseRoom(const QString &groupId, bool isDestroyed);

private:
    struct Stay {
        QString groupId;
        QString nickname;
        /// The key of the wait for the room's answer; empty once it has let the account in.
        QString entering;
        int number = 0;
    };

    CPResult<QString> enter(const QString &groupId, const QString &nickname, bool isNew);
    void didReceivePresence(const XMPPElement &presence);
    void didReceiveOwnPresence(const XMPPElement &presence, const Stay &stay);
    void streamDidClose();
    List fetchItems(const QString &action, const QString &domain, const QString &node);

    /// By the room's address.
    Shared<QHash<QString, Stay>> rooms;
};
