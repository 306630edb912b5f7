/*
 * Sends and receives the room's small messages. Outgoing requests answer false when they fail;
 * incoming data has one entrance, OnData, with an On overload for each of three payload types. The
 * hand and the token are state, not messages: the hand is a bit of the own status, the token a
 * numbered resource in room.resources.
 */
#pragma once

#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/routine/Rollcall.h"
#include "classroom/room/routine/roomPayloads.h"

/// The small traffic of the room: notices, hands, the token, and what the staff asks of users.
class RoomMessages
{
public:
    static constexpr std::uint16_t tokenResource = 30;

    RoomMessages(RoomBase &room, Rollcall &rollcall) : room(room), rollcall(rollcall) {}

    /// The target 0 is everybody.
    bool ControlUser(ControlOperation operation, UserId target);
    bool PublishNotifyMsg(const std::string &text, bool isMarked);
    /// False when the hand is there already.
    bool HandUp() { return !IsHandUp() && room.SetMyStatusBits(STATUS_HAND_UP, true); }
    bool HandDown(bool ofAll);

    bool GetToken(std::uint8_t value)
    {
        // The own user id goes along with the value. RoomSwitches::OnResourceUpdate skips token
        // records owned by that id, so the value written here stands until somebody else's record
        // arrives.
        return room.resources.SetNumberText(tokenResource, value, room.users.own.userId);
    }
    // Writes 0 only when needed: a token that reads 0 or was never set counts as released.
    bool ReleaseToken() { return DetectToken() == 0 || GetToken(0); }
    [[nodiscard]] std::int64_t DetectToken() const { return room.resources.GetNumberText(tokenResource).value_or(0); }

    void OnData(std::uint32_t flags, UserId sender, bool isToAll, std::string_view data);

private:
    struct Origin {
        UserId sender;
        bool isToAll;
    };

    bool ControlWebUser(ControlOperation operation, UserId target);
    bool ControlClient(ControlOperation operation, UserId target);
    bool EjectForGood(UserId target);
    [[nodiscard]] bool IsHandUp() const { return room.GetMyStatus() & STATUS_HAND_UP; }

    void OnXml(UserId sender, XmlView ems);
    void On(Origin origin, const RoomAvCtrlPdu &control);
    void On(Origin origin, const RoomAvCtrl2Pdu &control);
    void On(Origin origin, const RoomQueryUserLogPdu &query);
    void Obey(Origin origin, ControlOperation operation);
    void ControlDevice(ControlOperation operation);
    void SetMyOrder(std::uint32_t order);

    RoomBase &room;
    Rollcall &rollcall;
};
