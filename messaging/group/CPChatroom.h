#pragma once

#include "messaging/people/CPGroup.h"

#include <mutex>

/// A room that is listed for everybody, who enter and leave it at will. While anybody holds it, everybody who asks for
/// its id holds the same object.
class CPChatroom
{
public:
    /// Null for an id that no room can have.
    static std::shared_ptr<CPChatroom> chatroomWithId(const QString &id);
    static void forgetAll();

    QString chatroomId() const { return group->groupId; }
    QString chatroomSubject() const { return group->groupSubject(); }
    QString chatroomDescription() const { return group->groupDescription(); }
    qint64 chatroomMaxOccupantsCount() const { return group->groupSetting().groupMaxUsersCount; }

    const CPGroupPtr group;
    /// A join or a leave is running.
    std::atomic<bool> isBusy = false;
    /// Held until the room has answered whoever enters it.
    std::mutex entering;

private:
    explicit CPChatroom(const QString &id) : group(CPGroup::groupWithId(id)) {}
};

using CPChatroomPtr = std::shared_ptr<CPChatroom>;
