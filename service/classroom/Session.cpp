/*
 * Serves the users of one module in a room, under an id made of the room's id and the module's
 * type. A request passes admit, where the keeper for that type has its say on data and resource
 * changes, and then goes to the matching handler. The keeper also hears when someone leaves or
 * begins to listen. What the server itself says to a user or channel goes out through tell and
 * tellUnit, which end in the switchboard's relay.
 */
#include "service/classroom/Session.h"

#include "classroom/room/audio/ModuleAudio.h"
#include "classroom/room/chat/chatTexts.h"
#include "service/classroom/Room.h"

namespace service::classroom {

// The keeper is a member and gets this session before the body runs, so its constructor cannot
// count on the channels added below.
Session::Session(Room &room, std::uint16_t type, const std::vector<ResourceItem> &wanted, Switchboard &board)
    : Group(room.id + type, board), room(room), type(type)
{
    addChannel("GEN_SESS_DEF_CHANN_A", channelOfAll);
    if (type == SESSION_CHAT)
        addChannel(std::string(panelistChannelName), board.openChannel());
    if (type == SESSION_AUDIO)
        for (const std::string_view name : {ModuleAudio::speakerChannel, ModuleAudio::listenChannel})
            addChannel(std::string(name), board.openChannel());
    for (const ResourceItem &resource : wanted)
        apply(std::vector{ResourceUpdate{UT_ADD, resource}});
}

void Session::enter(std::uint32_t roomUser, std::uint32_t refusal)
{
    CUcSvrSessRegisterRspn answer{
        .source = id, .sessionValue = id, .second = id, .sessionType = type, .result = refusal};
    // Refused, he is not registered and has no id here yet, so the answer goes to his id in the
    // room.
    if (refusal)
        return board.send(roomUser, answer);
    // For someone who is registered already, insert gives the id that is there, so entering again
    // is harmless to the set and yields the same answer id.
    answer.userId = *users.insert(roomUser + type).first;
    answer.resources = resources;
    board.send(roomUser, answer);
    tellState<CUcSvrSessTokenListNotify, CUcSvrSessUserDataListNotify>(answer.userId);
}

void Session::leave(std::uint32_t user)
{
    removeUser<CUcSvrSessUpdateResourceRspn, CUcSvrSessToken_Rspn>(user);
    keeper->onLeave(user);
}

// Not at his registration: what passes between the two would be lost to him.
void Session::onListen(const Peer &peer, std::uint32_t channel)
{
    if (channel == channelOfAll)
        keeper->welcome(peer);
    else
        keeper->onListen(peer, channel);
}

// The channel of all is never the staff's, whatever the keeper says, and a channel that is not
// among the resources here gives false.
bool Session::isForStaff(std::uint32_t channel) const
{
    return std::ranges::any_of(resources, [&](const ResourceItem &each) {
        return each.type == RESOURCE_CHANNEL && each.id == channel && channel != channelOfAll
            && keeper->isForStaff(each);
    });
}

void Session::tell(std::uint32_t destination, std::string_view payload) const
{
    board.relay(CUcSvrSessAppData{id, destination, DATA_CODED, CDataPackage(payload)});
}

void Session::tellUnit(std::uint32_t destination, UnitView unit) const
{
    if (CDataPackage payload; Encode(unit, payload) == UC_OK)
        tell(destination, payload.FlattenPackage());
}

void Session::pass(std::uint32_t destination, CUcSvrSessAppData unit) const
{
    // Changes the copy only. The source stays the user's, so relay still treats the data as his.
    unit.channelId = destination;
    board.relay(unit);
}

std::uint32_t Session::channel(std::string_view name) const
{
    const auto found = std::ranges::find_if(
        resources, [&](const ResourceItem &each) { return each.type == RESOURCE_CHANNEL && each.description == name; });
    // Channel numbers begin at 1, so 0 cannot be mistaken for one.
    return found != resources.end() ? found->id : 0;
}

const ResourceItem *Session::find(std::uint16_t number) const
{
    const auto found = std::ranges::find(resources, number, &ResourceItem::type);
    return found != resources.end() ? &*found : nullptr;
}

bool Session::admit(const Peer &peer, const AnyPdu &request)
{
    // The keeper is asked only about data for a channel that it can reach, and its false keeps the
    // data from being relayed.
    if (const auto *const unit = request.As<CUcSvrSessAppData>())
        return reaches(unit->channelId) && keeper->carry(peer, *unit);
    const auto *const change = request.As<CUcSvrSessUpdateResourceRqst>();
    // Other requests pass. Changes are taken together or not at all: one that the keeper refuses
    // stops the rest.
    return !change
        || ((peer.isStaff || change->updates.size() <= mostOfAttendee)
            && std::ranges::all_of(change->updates,
                                   [&](const ResourceUpdate &update) { return keeper->admitChange(peer, update); }));
}

void Session::handle(const Peer &peer, const AnyPdu &request)
{
    if (!admit(peer, request))
        return;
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
    // Any id of the client will do: a low byte of 0 becomes 21, and 25 in a session of type 4.
    const std::uint32_t user = inRoom(request.id) + type;
    board.send(request.source, CUcSvrQueryUserIdRspn{.source = id, .id = request.id, .found = has(user) ? user : 0});
}

}
