#pragma once

#include "classroom/conference/units/ConferenceUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/conference/units/SessionUnits.h"
#include "classroom/conference/units/UcPduBase.h"

#include <map>

/// Makes up what a server might say to a client who is alone in a conference.
class FakeAnswers
{
public:
    /// None for most types.
    [[nodiscard]] std::vector<CUcPduBase> Answer(const CUcPduBase &request);

private:
    void On(const CUcSvrJoinConfRqst &request);
    void On(const CUcSvrLeaveConfRqst &request);
    void On(const CUcSvrCreateRoomRqst &request);
    void On(const CUcSvrDestoryRoomRqst &request);
    void On(const CUcSvrBindDataChannRqst &request);
    void On(const CUcSvrMcuJoinChannRqst &request);
    void On(const CUcSvrRegisterRoomRqst &request);
    void On(const CUcSvrSetUserRoleRoomRqst &request);
    void On(const CUcSvrSetUserPriRoomRqst &request);
    void On(const CUcUserStatusRoomRqst &request);
    void On(const CUcUpdateResourceRoomRqst &request);
    void On(const CUcSvrRoomCreateSessRqst &request);
    void On(const CUcSvrRoomDestorySessRqst &request);
    void On(const CUcSvrSessRegistRqst &request);
    void On(const CUcSvrSessUnRegisterRqst &request);
    void On(const CUcSvrSessAppData &request);
    void On(const CUcSvrSessUpdateResourceRqst &request);
    void On(const CUcSvrSessAFHandleRqst &request);

    template <class Unit>
    void Say(Unit answer)
    {
        said.emplace_back(std::move(answer));
    }
    /// From where the request went to where it came from.
    template <class Request, class Unit>
    void Reply(const Request &request, Unit answer)
    {
        answer.source = request.channelId;
        answer.channelId = request.source;
        Say(std::move(answer));
    }

    std::uint32_t NewChannelId() { return channels++ & 0x3ff; }
    std::uint32_t NewRoomId() { return 0x400000 + ((rooms++ & 0x3fff) << 8); }
    std::uint32_t NewUserId() { return 0x400100 | (users++ & 0xff); }
    ResourceItem NewChannel(std::string name) { return {RESOURCE_CHANNEL, noId, std::move(name), NewChannelId()}; }
    ResourceItem WithNewId(const ResourceItem &wish)
    {
        return {wish.type, wish.owner, wish.description, NewChannelId()};
    }
    void AddRoomChannels();

    std::vector<CUcPduBase> said;
    std::uint32_t channels = 1, rooms = 2, users = 0, fileHandles = 1;
    std::uint8_t handleSequence = 0;
    std::vector<ResourceItem> roomResources;
    std::map<std::uint32_t, std::vector<ResourceItem>> sessionResources; // a session's server id is its type
};
