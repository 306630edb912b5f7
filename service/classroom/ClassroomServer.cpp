/*
 * Runs the server side of a classroom on the engine's network thread and lets other threads steer
 * it. Methods that touch changing state wrap their work in a closure, post it to that thread and
 * wait for the result. Parts ties the pieces together: the timetable says which of two servers a
 * conference belongs to, and both servers share it with the reception, which holds what is to be
 * refused or ignored. Calls about a conference look on both servers, because a move leaves the old
 * conference in place.
 */
#include "service/classroom/ClassroomServer.h"

#include "classroom/base/ThreadManager.h"
#include "service/classroom/Balancer.h"
#include "service/classroom/EnvelopeLedger.h"
#include "service/classroom/LaunchSite.h"
#include "service/classroom/UploadNode.h"
#include "service/classroom/WebApi.h"

#include <array>
#include <ranges>

using namespace service::classroom;

// The members are built from top to bottom. The timetable, the reception and the web port come
// first because the others are handed references to them, and for the same reason they are
// destroyed last. The web port has to be open before the nodes are built, since a node's
// constructor already asks it for a URL.
struct ClassroomServer::Parts {
    bool open()
    {
        web.handlers["/hongbao/"] = [this](const WebRequest &request) { return ledger.answer(request); };
        ledger.announce = [this](const std::string &confId, const std::string &text) { broadcast(confId, text); };
        // Stops at the first port that cannot be opened. The constructor then drops all parts, and
        // isRunning() is false.
        return isWebOpen && balancer.port.open("127.0.0.1") && uploads.port.open("127.0.0.2")
            && nodes[0].port.open("127.0.0.2") && nodes[1].port.open("127.0.0.3");
    }

    // After a move there may be members on both servers.
    void forConference(const std::string &id, const std::function<void(Conference &)> &work)
    {
        // A closed conference is not found, so the work runs for no server, for one or for both.
        for (ConferenceNode &node : nodes)
            if (Conference *conference = node.find(id))
                work(*conference);
    }

    void broadcast(const std::string &confId, const std::string &text)
    {
        forConference(confId, [&](Conference &conference) { conference.rootRoom().broadcast(text); });
    }

    void forUser(const std::string &confId, std::uint64_t userId, const std::function<void(Member &)> &work)
    {
        forConference(confId, [&](Conference &conference) {
            // Walks a copy of the map, because the work may lead to the member's removal, which
            // would break a walk over the original. The copied pointers also keep him alive until
            // the work returns. A user who has joined twice is visited twice.
            for (const auto &[nodeId, member] : decltype(conference.members)(conference.members))
                if (member->guest->userId == userId)
                    work(*member);
        });
    }

    Timetable timetable;
    Reception reception;
    WebPort web;
    const bool isWebOpen = web.open(); // the others hand its address out
    // The nodes are numbered from 1, but the timetable counts from 0: its server 0 is node 1.
    std::array<ConferenceNode, 2> nodes{{{1, timetable, reception, web}, {2, timetable, reception, web}}};
    Balancer balancer{nodes, timetable, reception, web};
    UploadNode uploads{reception, web};
    EnvelopeLedger ledger;
    WebApi api{timetable, web};
    LaunchSite site{timetable, web};
};

// The work and `result` live on the caller's stack, so this relies on Send returning only after
// the work has run. Results are handed out as values, not as references into the parts, and their
// type needs a default constructor. Since the return type is deduced, the definition must stand
// above its first use.
template <class Work>
auto ClassroomServer::onItsThread(Work work) const
{
    if constexpr (std::is_void_v<decltype(work())>) {
        thread->GetMsgQueue().Send(work);
    } else {
        decltype(work()) result{};
        thread->GetMsgQueue().Send([&] { result = work(); });
        return result;
    }
}

ClassroomServer::ClassroomServer() : thread(CThreadManager::Instance().GetDefaultNetworkThread())
{
    UC_CHECK(thread, );
    onItsThread([&] {
        parts = std::make_unique<Parts>();
        if (!parts->open())
            parts.reset();
    });
}

ClassroomServer::~ClassroomServer()
{
    // Without parts there is nothing to take down, and perhaps no thread to do it on.
    if (parts)
        onItsThread([&] { parts.reset(); });
}

std::string ClassroomServer::tcpBalancer() const { return parts->balancer.port.address(); }

std::string ClassroomServer::url(const std::string &path) const { return parts->web.url(path); }

std::string ClassroomServer::uploadNode() const { return "tcp://" + parts->uploads.port.address(); }

std::string ClassroomServer::conferenceServer(const std::string &confId) const
{
    return onItsThread([&] { return "tcp://" + parts->nodes[parts->timetable.find(confId).server].port.address(); });
}

void ClassroomServer::open(const Classroom &classroom)
{
    // Replaces the description only; the server chosen for the entry stays. A conference that is
    // already running was built from the earlier description and keeps its sessions.
    onItsThread([&] { parts->timetable.entries[classroom.id].classroom = classroom; });
}

Invitation ClassroomServer::invite(const std::string &confId, const Guest &guest)
{
    return onItsThread([&] { return parts->api.invite(confId, guest, tcpBalancer()); });
}

std::vector<std::string> ClassroomServer::posted() const
{
    return onItsThread([&] { return parts->api.posted; });
}

std::vector<Attendee> ClassroomServer::attendees(const std::string &confId) const
{
    std::vector<Attendee> all;
    onItsThread([&] {
        parts->forConference(confId, [&](const Conference &conference) {
            for (const auto &[nodeId, member] : conference.members)
                all.push_back(conference.describe(*member));
        });
    });
    return all;
}

std::optional<std::string> ClassroomServer::uploaded(const std::string &name) const
{
    return onItsThread([&]() -> std::optional<std::string> {
        // Searched from the back, so of two uploads with the same name the later one is found.
        for (const UploadNode::File &file : parts->uploads.files | std::views::reverse)
            if (file.name == name)
                return file.bytes;
        return std::nullopt;
    });
}

std::size_t ClassroomServer::count(std::uint16_t type) const
{
    return onItsThread([&] { return parts->reception.seen[type].count; });
}

AnyPdu ClassroomServer::lastOf(std::uint16_t type) const
{
    return onItsThread([&] { return parts->reception.seen[type].last; });
}

void ClassroomServer::refuse(std::uint16_t type, std::uint32_t result)
{
    onItsThread([&] { parts->reception.refused[type] = result; });
}

void ClassroomServer::ignore(std::uint16_t type)
{
    onItsThread([&] { parts->reception.ignored.insert(type); });
}

void ClassroomServer::serve(const std::string &path, WebHandler handler)
{
    onItsThread([&] { parts->web.overrides[path] = std::move(handler); });
}

void ClassroomServer::mend()
{
    // What the reception has counted so far is kept.
    onItsThread([&] {
        parts->reception.refused.clear();
        parts->reception.ignored.clear();
        parts->web.overrides.clear();
    });
}

void ClassroomServer::send(const std::string &confId, std::uint64_t userId, UnitView unit)
{
    // The unit is only a view of the caller's data, which lasts because the caller waits here.
    onItsThread([&] { parts->forUser(confId, userId, [&](Member &member) { member.command->send(unit); }); });
}

void ClassroomServer::broadcast(const std::string &confId, const std::string &text)
{
    onItsThread([&] { parts->broadcast(confId, text); });
}

void ClassroomServer::cut(const std::string &confId, std::uint64_t userId, Link link)
{
    onItsThread([&] {
        parts->forUser(confId, userId, [&](Member &member) {
            // A member without a data link is passed over when that link is to be cut.
            if (auto *const chosen = link == CommandLink ? member.command : member.data)
                chosen->close();
        });
    });
}

void ClassroomServer::eject(const std::string &confId, std::uint64_t userId)
{
    onItsThread([&] {
        parts->forUser(confId, userId, [](Member &member) {
            Room &room = member.conference->rootRoom();
            room.eject({.source = room.id, .userId = inRoom(member.nodeId)});
        });
    });
}

void ClassroomServer::close(const std::string &confId, std::uint32_t result)
{
    onItsThread([&] { parts->forConference(confId, [&](Conference &conference) { conference.close(result); }); });
}

void ClassroomServer::move(const std::string &confId)
{
    onItsThread([&] {
        // The index changes before anybody is told, so that a client who pings at once finds the
        // new one in place. With two nodes it goes from 0 to 1, and from 1 back to 0.
        if (const auto found = parts->timetable.entries.find(confId); found != parts->timetable.entries.end())
            found->second.server = (found->second.server + 1) % parts->nodes.size();
        parts->forConference(confId, [](const Conference &conference) {
            for (const auto &[nodeId, member] : conference.members)
                conference.board.send(nodeId,
                                      CUcUserReconnectNotify{.userId = member->guest->userId,
                                                             .instruction = CUcUserReconnectNotify::PingAgain});
        });
    });
}

void ClassroomServer::restart()
{
    onItsThread([&] {
        for (ConferenceNode &node : parts->nodes)
            node.restart();
        for (Links *links : {&parts->web.links, &parts->balancer.port.links, &parts->uploads.port.links})
            links->closeAll();
    });
}
