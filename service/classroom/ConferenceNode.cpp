/*
 * Accepts the connections of one conference server and turns them into members. Each link gets a
 * seat, a weak pointer that is empty at first: a join or a bind request fills it, and from then on
 * messages go to the member's conference. The first join that is let in creates the conference,
 * which lasts until it has been deserted for long, is replaced after its closing, or the node
 * restarts. File blocks are served from here over HTTP as well.
 */
#include "service/classroom/ConferenceNode.h"

#include "classroom/base/TextUtils.h"
#include "classroom/conference/units/UcPduBase.h"

using namespace std::chrono_literals;

namespace service::classroom {

namespace {

// So long a conference without members keeps its state for those who come back.
constexpr auto longestDeserted = 10min;

}

ConferenceNode::ConferenceNode(std::uint32_t number, Timetable &timetable, Reception &reception, WebPort &web)
    : number(number), timetable(timetable), reception(reception), blocksUrl(web.url("/blocks/" + hostId()))
{
    web.handlers["/blocks/" + hostId()] = [this](const WebRequest &request) { return serveBlock(request); };
    sweep.Schedule(1min, 0, [this] { forgetDeserted(); });
}

Conference *ConferenceNode::find(const std::string &id)
{
    const auto found = conferences.find(id);
    return found == conferences.end() || found->second.isClosed ? nullptr : &found->second;
}

void ConferenceNode::restart()
{
    // The conferences go first, which empties the seats; when the links close afterwards, no
    // member is left to be removed.
    conferences.clear();
    port.links.closeAll();
}

void ConferenceNode::forgetDeserted()
{
    // This also clears away closed conferences, as they have no members.
    std::erase_if(conferences, [](const auto &entry) {
        return entry.second.members.empty() && EngineClock::now() - entry.second.lastLeft > longestDeserted;
    });
}

void ConferenceNode::accept(Link &link)
{
    // Both callbacks share the seat. It does not own the member, so his conference decides how
    // long he lives.
    const auto seat = std::make_shared<Seat>();
    link.received = [this, &link, seat](CDataPackage &message) { handle(link, *seat, message); };
    // Losing the data link only takes it from the member, who may bind another. Losing the command
    // link ends his membership.
    link.closed = [&link, seat] {
        const auto member = seat->lock();
        if (member && member->data == &link)
            member->data = nullptr;
        else if (member)
            member->conference->remove(*member);
    };
}

void ConferenceNode::handle(Link &link, Seat &seat, CDataPackage &message)
{
    CUcPduBase request;
    if (CUcPduBase::DecodePdu(message, request) != UC_OK || !reception.admit(request))
        return;
    // The locked pointer keeps the member alive even if his own request removes him. On an empty
    // seat anything but the two requests below is dropped without an answer.
    if (const auto member = seat.lock())
        member->conference->handle(*member, request);
    else
        request.Dispatch<CUcSvrJoinConfRqst, CUcSvrBindDataChannRqst>(
            [&](const auto &unit) { seat = enter(link, unit); });
}

ConferenceNode::Seat ConferenceNode::enter(Link &link, const CUcSvrJoinConfRqst &request)
{
    const auto guest = timetable.admit(request.confId, request.password, request.userId);
    if (const std::uint32_t refusal = guest ? reception.refusal(request.type) : WrongPassword) {
        link.send(CUcSvrJoinConfRspn{.result = refusal});
        return {};
    }
    // A closed conference still occupies its place in the map, and try_emplace would leave it
    // there, so it is erased first.
    if (!find(request.confId)) {
        conferences.erase(request.confId);
        conferences.try_emplace(request.confId, timetable.find(request.confId).classroom, number, reception,
                                blocksUrl + "?confid=" + UrlEncode(request.confId));
    }
    return find(request.confId)->join(link, request, guest, port.address());
}

// The request carries no secret. All that speaks for it is that it comes first, and from the member's host.
ConferenceNode::Seat ConferenceNode::enter(Link &link, const CUcSvrBindDataChannRqst &request)
{
    Conference *const conference = find(request.confId);
    // Looks before using the brackets, which would otherwise add an empty member under an unknown
    // id.
    const auto member =
        conference && conference->members.contains(request.nodeId) ? conference->members[request.nodeId] : nullptr;
    const bool isHis = member && !member->data && member->command->peerHost() == link.peerHost();
    const std::uint32_t result = isHis ? reception.refusal(request.type) : Unknown;
    link.send(CUcSvrBindDataChannRspn{request.nodeId, request.nodeId, request.confId, result});
    if (result != UC_OK)
        return {};
    // Set after the answer has been sent, so nothing for the member can precede it on this link.
    member->data = &link;
    return member;
}

WebAnswer ConferenceNode::serveBlock(const WebRequest &request)
{
    const Conference *const conference = find(request.text("confid"));
    const CDataPackage *const block = conference && request.text("key") == conference->blocksKey
        ? conference->cache.find(request.number("file"), request.number("block"))
        : nullptr;
    // An unknown conference, a wrong key and a block that is not yet whole all give the same 404.
    return block ? WebAnswer{block->FlattenPackage()} : WebAnswer{.status = 404};
}

}
