#pragma once

#include "classroom/conference/units/AnyPdu.h"
#include "classroom/conference/units/SessionUnits.h"
#include "service/classroom/Group.h"
#include "service/classroom/Keeper.h"

namespace service::classroom {

class Room;

/// The channels and shared values of one module in a room.
class Session final : public Group
{
public:
    Session(Room &room, std::uint16_t type, const std::vector<ResourceItem> &wanted, Switchboard &board);

    /// Of a user of the room.
    void enter(std::uint32_t roomUser, std::uint32_t refusal);
    void leave(std::uint32_t user);
    /// A request of a registered user.
    void handle(const Peer &peer, const AnyPdu &request);
    void onListen(const Peer &peer, std::uint32_t channel);
    bool isForStaff(std::uint32_t channel) const;

    /// A module's payload, from the server to a user or a channel.
    void tell(std::uint32_t destination, std::string_view payload) const;
    void tellUnit(std::uint32_t destination, UnitView unit) const;
    /// A user's data, to another destination.
    void pass(std::uint32_t destination, CUcSvrSessAppData unit) const;
    /// By the server itself.
    void change(const ResourceUpdate &update) { updateResources<CUcSvrSessUpdateResourceRspn>(id, {update}); }
    /// 0 when there is none of that name.
    std::uint32_t channel(std::string_view name) const;
    std::size_t listenerCount(std::uint32_t channel) const { return board.listenerCount(channel); }
    using Group::isOpenTo;
    /// The resource with that number, or null.
    const ResourceItem *find(std::uint16_t number) const;

    Room &room;
    const std::uint16_t type;
    const std::uint32_t channelOfAll = board.openChannel();

private:
    bool admit(const Peer &peer, const AnyPdu &request);

    void on(const CUcSvrSessUnRegisterRqst &request);
    void on(const CUcSvrSessAppData &request) { board.relay(request); }
    void on(const CUcSvrSessUpdateResourceRqst &request);
    void on(const CUcSvrQueryUserIdRqst &request);
    void on(const CUcSvrSessToken_Rqst &request) { setToken<CUcSvrSessToken_Rspn>(request); }
    void on(const CUcSvrSessUserData_Rqst &request) { setUserData<CUcSvrSessUserData_Rspn>(request); }

    const std::unique_ptr<Keeper> keeper = keeperOf(type, *this);
};

}
