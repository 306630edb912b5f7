#pragma once

#include "classroom/conference/units/ConferenceUnits.h"
#include "service/classroom/BlockCache.h"
#include "service/classroom/Classroom.h"
#include "service/classroom/Reception.h"
#include "service/classroom/Room.h"

namespace service::classroom {

/// One conference on one server: its members, rooms and files. A member can speak only under his own ids.
class Conference
{
public:
    Conference(const Classroom &classroom, std::uint32_t serverNumber, const Reception &reception,
               const std::string &blocksUrl);

    /// Answers the request; null when it is refused. The answer names `address` as the one for UDP.
    std::shared_ptr<Member> join(Link &link, const CUcSvrJoinConfRqst &request, std::shared_ptr<Guest> guest,
                                 const std::string &address);
    void handle(Member &member, const AnyPdu &request);
    /// The others are told. His links stay open until he closes them, so that he gets what was sent last.
    void remove(Member &member);
    /// Ends his membership, whatever his client makes of being told so.
    void putOut(Member &member);
    /// Sends every member away. Nobody joins a closed conference; a new one takes its place.
    void close(std::uint32_t result);

    Attendee describe(const Member &member) const;
    Room &rootRoom() { return rooms.begin()->second; }

    const std::string blocksKey; ///< in the addresses of its blocks, so that only members can fetch them
    std::map<std::uint32_t, std::shared_ptr<Member>> members; ///< by node id
    Switchboard board;
    BlockCache cache;
    EngineClock::time_point lastLeft = EngineClock::now();
    bool isClosed = false;

private:
    void on(Member &member, const CUcSvrLeaveConfRqst &request);
    void on(Member &member, const CUcSvrCreateRoomRqst &request);
    void on(Member &member, const CUcSvrDestoryRoomRqst &request);
    void on(Member &member, const CUcSvrRealtimeStampSyncCheck &request);
    void on(Member &member, const CUcSvrRegisterRoomRqst &request);
    void on(Member &member, const CUcSvrMcuJoinChannRqst &request);
    void on(Member &member, const CUcSvrMcuLeaveChannRqst &request);
    void route(const Member &member, const AnyPdu &request);

    Room &openRoom(std::uint32_t creator, const std::vector<ResourceItem> &resources);
    void announce(const Room &room, const Member &member) const;
    std::uint32_t timeStamp() const { return GetTickCount() - born; }

    const Reception &reception;
    const std::uint32_t born = GetTickCount();
    const std::uint32_t token; // another one tells a client who comes back that the conference has lost its state
    const std::uint32_t channel = board.openChannel();
    std::uint32_t lastRoomId;
    std::map<std::uint32_t, Room> rooms;
};

}
