#include "service/classroom/Session.h"

namespace service::classroom {

Session::Session(std::uint32_t roomId, std::uint16_t type, const std::vector<ResourceItem> &wanted, Switchboard &board)
    : Group(roomId + type, board), type(type)
{
    constexpr std::uint16_t audio = 1;
    addChannel("GEN_SESS_DEF_CHANN_A", board.openChannel());
    if (type == audio)
        addChannel("VOIP_SPEAKER", board.openChannel());
    for (const ResourceItem &resource : wanted)
        apply(std::vector{ResourceUpdate{UT_ADD, resource}});
}

void Session::enter(std::uint32_t roomUser, std::uint32_t refusal)
{
    CUcSvrSessRegisterRspn answer{
        .source = id, .sessionValue = id, .second = id, .sessionType = type, .result = refusal};
    if (refusal)
        return board.send(roomUser, answer);
    answer.userId = *users.insert(roomUser + type).first;
    answer.resources = resources;
    board.send(roomUser, answer);
    tellState<CUcSvrSessTokenListNotify, CUcSvrSessUserDataListNotify>(answer.userId);
}

void Session::leave(std::uint32_t user) { removeUser<CUcSvrSessUpdateResourceRspn, CUcSvrSessToken_Rspn>(user); }

void Session::handle(const AnyPdu &request)
{
    request.Dispatch<CUcSvrSessAppData, CUcSvrSessUnRegisterRqst, CUcSvrSessUpdateResourceRqst, CUcSvrQueryUserIdRqst,
                     CUcSvrSessToken_Rqst, CUcSvrSessUserData_Rqst>([this](const auto &unit) { on(unit); });
}

void Session::on(const CUcSvrSessUnRegisterRqst &request)
{
    leave(request.source);
    board.send(request.source, CUcSvrSessUnRegisterRspn{.source = id, .serverValue = id});
}

void Session::on(const CUcSvrSessUpdateResourceRqst &request)
{
    updateResources<CUcSvrSessUpdateResourceRspn>(request.source, request.updates);
}

void Session::on(const CUcSvrQueryUserIdRqst &request)
{
    const std::uint32_t user = inRoom(request.id) + type;
    board.send(request.source, CUcSvrQueryUserIdRspn{.source = id, .id = request.id, .found = has(user) ? user : 0});
}

}
