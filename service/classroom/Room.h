#pragma once

#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "service/classroom/BlockCache.h"
#include "service/classroom/Session.h"

namespace service::classroom {

/// A roster and its sessions. Whatever a registered user changes, all of them are told, he too. An attendee changes
/// only his own record, without its role and privileges; his other orders are dropped.
class Room final : public Group
{
public:
    Room(std::uint32_t id, std::uint32_t creator, const std::vector<ResourceItem> &wanted, Switchboard &board,
         BlockCache &files);

    /// Null for a type that clients do not have.
    Session *openSession(std::uint16_t type, const std::vector<ResourceItem> &wanted = {});
    Session *session(std::uint32_t type);

    /// The record names his id in the room.
    void enter(std::uint32_t nodeId, const CUserInfo &user);
    void leave(std::uint32_t user);
    void leave(const Member &member);
    /// A request of a registered user.
    void handle(const AnyPdu &request);
    void broadcast(const std::string &text);
    /// He is told first.
    void eject(const CUcRoomEjectUserRqst &request);

    /// `user` is any of his ids.
    bool isStaff(std::uint32_t user) const;
    Peer peer(const Member &member, std::uint32_t user) const
    {
        return {user, std::int64_t(member.guest->userId), isStaff(user), member.isBack};
    }
    bool mayListen(std::uint32_t user, std::uint32_t channel) const;
    std::uint32_t userOf(const Member &member) const; ///< 0 when he is not here

    const std::uint32_t creator;
    bool isLocked = false;
    std::map<std::string, std::uint32_t> recordings; ///< the classroom's
    BlockCache &files;

private:
    void putOut(std::uint32_t user);
    void sendRoster(std::uint32_t user) const;
    template <class Unit>
    bool isAllowed(const Unit &request) const;
    bool mayAttendeeMake(std::uint32_t attendee, const ResourceUpdate &update) const;

    void on(const CUcSvrUnRegisterRoomRqst &request);
    void on(const CUcSvrRoomRosterApplyRq &request);
    void on(const CUcRosterNotifyRoom &request);
    void on(const CUcSvrSetUserRoleRoomRqst &request);
    void on(const CUcSvrSetUserPriRoomRqst &request);
    void on(const CUcUserStatusRoomRqst &request);
    void on(const CUcSvrSetUserSortRoomRqst &request);
    void on(const CUcUpdateResourceRoomRqst &request);
    void on(const CUcSvrRoomCreateSessRqst &request);
    void on(const CUcSvrRoomDestorySessRqst &request);
    void on(const CUcSvrRoomLockRqst &request);
    void on(const CUcRoomEjectUserRqst &request) { eject(request); }
    void on(const CUcSvrRoomEjectUser_rqst &request);
    void on(const CUcSvrRoomappData &request)
    {
        if (reaches(request.channelId))
            board.relay(request);
    }
    void on(const CUcSvrRoomShutUp_rqst &request);
    void on(const CUcSvrRoomPublish_Rqst &request);
    void on(const CUcSvrRoomRecord_Rqst &request);
    void on(const CUcSvrRoomToken_Rqst &request) { setToken<CUcSvrRoomToken_Rspn>(request); }
    void on(const CUcSvrRoomUserData_Rqst &request) { setUserData<CUcSvrRoomUserData_Rspn>(request); }
    void on(const CUcSvrRoomInviteTeleUser &request);

    template <class Field, class Answer>
    void change(Field CUserInfo::*field, Field value, const Answer &answer);

    std::map<std::uint32_t, CUserInfo> roster;
    std::map<std::uint32_t, Session> sessions;
    std::optional<CUcSvrRoomPublish_Rspn> published;
    std::optional<CUcSvrRoomRecord_Rspn> recorded;
};

}
