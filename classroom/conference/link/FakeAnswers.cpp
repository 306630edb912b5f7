#include "classroom/conference/link/FakeAnswers.h"

#include "classroom/base/EngineClock.h"
#include "classroom/conference/link/SendFlags.h"

namespace {

constexpr std::uint32_t audioSession = 1, documentSession = 3;
constexpr std::uint16_t fileHandleRequest = 517; // of the document module

} // namespace

std::vector<CUcPduBase> FakeAnswers::Answer(const CUcPduBase &request)
{
    request.Dispatch<CUcSvrJoinConfRqst, CUcSvrLeaveConfRqst, CUcSvrCreateRoomRqst, CUcSvrDestoryRoomRqst,
                     CUcSvrBindDataChannRqst, CUcSvrMcuJoinChannRqst, CUcSvrRegisterRoomRqst, CUcSvrSetUserRoleRoomRqst,
                     CUcSvrSetUserPriRoomRqst, CUcUserStatusRoomRqst, CUcUpdateResourceRoomRqst,
                     CUcSvrRoomCreateSessRqst, CUcSvrRoomDestorySessRqst, CUcSvrSessRegistRqst,
                     CUcSvrSessUnRegisterRqst, CUcSvrSessAppData, CUcSvrSessUpdateResourceRqst, CUcSvrSessAFHandleRqst>(
        [this](const auto &unit) { On(unit); });
    return std::exchange(said, {});
}

void FakeAnswers::AddRoomChannels()
{
    const ResourceItem all = NewChannel("GEN_ROOM_DEF_CHANN_GET_A");
    roomResources.push_back(all);
    roomResources.push_back(NewChannel("GEN_ROOM_DEF_CHANN_GET_V"));
    for (const char *name : {"GEN_ROOM_DEF_CHANN_A_SVR", "GEN_ROOM_DEF_CHANN_A"})
        roomResources.emplace_back(NewChannel(name)).id = all.id;
}

void FakeAnswers::On(const CUcSvrJoinConfRqst &)
{
    const ResourceItem channel = NewChannel("GEN_CONF_DEF_CHANN");
    const std::uint32_t roomId = NewRoomId();
    AddRoomChannels();
    Say(CUcSvrJoinConfRspn{.nodeId = 0x400100,
                           .confChannelId = 0x10000000,
                           .confRootId = 0x10000000,
                           .roomId = roomId,
                           .roomSvrId = roomId,
                           .addresses = {"127.0.0.1:1110"},
                           .confResources = {channel},
                           .roomResources = roomResources});
}

void FakeAnswers::On(const CUcSvrLeaveConfRqst &request)
{
    Say(CUcSvrLeaveConfRspn{.reason = request.nodeId, .channelId = request.nodeId, .nodeId = request.nodeId});
}

void FakeAnswers::On(const CUcSvrCreateRoomRqst &request)
{
    const std::uint32_t roomId = NewRoomId();
    AddRoomChannels();
    for (const ResourceItem &wish : request.resources)
        roomResources.push_back(WithNewId(wish));
    Say(CUcSvrCreateRoomRspn{request.channelId, request.nodeId, UC_OK, request.nodeId, roomId, roomId, roomResources});
}

void FakeAnswers::On(const CUcSvrDestoryRoomRqst &request)
{
    roomResources.clear();
    Say(CUcSvrDestoryRoomRspn{request.channelId, request.nodeId, request.channelId, request.roomId});
}

void FakeAnswers::On(const CUcSvrBindDataChannRqst &) { Say(CUcSvrBindDataChannRspn()); }

void FakeAnswers::On(const CUcSvrMcuJoinChannRqst &request)
{
    Say(CUcSvrMcuJoinChannRspn{request.channel, request.userId});
}

void FakeAnswers::On(const CUcSvrRegisterRoomRqst &request)
{
    Reply(request,
          CUcSvrRegisterRoomRspn{.userId = NewUserId(), .roomId = request.channelId, .resources = roomResources});
}

void FakeAnswers::On(const CUcSvrSetUserRoleRoomRqst &request)
{
    Reply(request,
          CUcSvrSetUserRoleRoomRspn{.operatorId = request.source, .userId = request.userId, .role = request.role});
}

void FakeAnswers::On(const CUcSvrSetUserPriRoomRqst &request)
{
    Reply(request, CUcSvrSetUserPriRoomRspn{.userId = request.userId, .privileges = request.privileges});
}

void FakeAnswers::On(const CUcUserStatusRoomRqst &request)
{
    Reply(request, CUcUserStatusRoomRspn{.userId = request.userId, .status = request.status});
}

void FakeAnswers::On(const CUcUpdateResourceRoomRqst &request)
{
    CUcUpdateResourceRoomRspn answer;
    for (const auto &[action, wish] : request.updates)
        if (action == UT_ADD && wish.type == RESOURCE_CHANNEL)
            answer.updates.push_back({action, WithNewId(wish)});
    Reply(request, answer);
}

void FakeAnswers::On(const CUcSvrRoomCreateSessRqst &request)
{
    const std::uint16_t type = request.sessionType;
    std::vector resources = {NewChannel("GEN_SESS_DEF_CHANN_A")};
    if (type == audioSession)
        resources.push_back(NewChannel("VOIP_SPEAKER"));
    for (const ResourceItem &wish : request.resources)
        if (wish.type == RESOURCE_CHANNEL)
            resources.push_back(WithNewId(wish));
    sessionResources.emplace(type, resources);
    Reply(request,
          CUcSvrRoomCreateSessRspn{
              .userId = NewUserId(), .svrId = type, .rootSvrId = type, .sessionType = type, .resources = resources});
}

void FakeAnswers::On(const CUcSvrRoomDestorySessRqst &request)
{
    sessionResources.erase(request.sessionType);
    Reply(request, CUcRoomSvrDestorySessRspn{.userId = request.source, .sessionType = request.sessionType});
}

void FakeAnswers::On(const CUcSvrSessRegistRqst &request)
{
    const std::uint32_t server = request.channelId;
    const auto found = sessionResources.find(server);
    Reply(request,
          CUcSvrSessRegisterRspn{.userId = NewUserId(),
                                 .sessionValue = server,
                                 .second = server,
                                 .sessionType = std::uint16_t(server),
                                 .resources =
                                     found != sessionResources.end() ? found->second : std::vector<ResourceItem>()});
}

void FakeAnswers::On(const CUcSvrSessUnRegisterRqst &request)
{
    Reply(request, CUcSvrSessUnRegisterRspn{.serverValue = request.channelId});
}

void FakeAnswers::On(const CUcSvrSessAppData &request)
{
    std::uint16_t moduleType = 0;
    request.data.Peek(&moduleType, sizeof moduleType, 1);
    if (!IsCommand(request.flags) || request.channelId != documentSession || !sessionResources.contains(documentSession)
        || moduleType != fileHandleRequest)
        return;
    handleSequence = handleSequence % 254 + 1;
    constexpr std::uint8_t version = 1;
    const std::uint32_t handle = (GetTickCount() << 8) + handleSequence;
    CDataPackage data(sizeof version + sizeof moduleType + sizeof handle);
    CByteStreamT stream(data);
    stream << version << moduleType << handle;
    Reply(request, CUcSvrSessAppData{.flags = KIND_COMMAND, .data = data});
}

void FakeAnswers::On(const CUcSvrSessUpdateResourceRqst &request)
{
    CUcSvrSessUpdateResourceRspn answer{.updates = request.updates};
    std::optional<std::uint32_t> videoChannel;
    for (auto &[action, resource] : answer.updates) {
        if (resource.type != RESOURCE_CHANNEL || (action != UT_ADD && action != UT_MODIFY))
            continue;
        resource = WithNewId(resource);
        if (resource.description.find("VIDEO_") != std::string::npos)
            videoChannel = resource.id;
    }
    Reply(request, answer);
    if (videoChannel)
        Say(CUcSvrSessionVideoSubChangNotify{*videoChannel, request.source, 1});
}

void FakeAnswers::On(const CUcSvrSessAFHandleRqst &request)
{
    Reply(request, CUcSvrSessAFHandleRspn{.firstHandle = fileHandles, .count = request.count});
    fileHandles += request.count;
}
