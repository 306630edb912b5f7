#pragma once

#include "classroom/conference/meeting/Meeting.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <sstream>

/// Somebody in a meeting, who registers in every session and notes all that he hears as lines such as "role 2 1 by 7".
/// What concerns a session begins with its type: "3: registered 0".
class Participant final : public IMeetingSink
{
public:
    struct Module final : IMeetingSessionSink, IFileBlockSink {
        Module(Participant &who, std::uint32_t type) : who(who), prefix(std::to_string(type) + ":") {}

        void OnRegisterConfirm(std::uint32_t result, const MeetingResources &resources, IFileBlock *given) override
        {
            blocks = given;
            channel = channelNamed(resources, "GEN_SESS_DEF_CHANN_A");
            who.note(prefix, "registered", result);
        }
        void OnUnRegister(std::uint32_t reason) override { who.note(prefix, "unregistered", reason); }
        void OnUpdateResource(const MeetingResourceUpdates &updates) override
        {
            last = updates.back().resource;
            who.note(prefix, "resource", updates.back().action, last.description, "of", last.owner);
        }
        void OnReceiveData(std::uint32_t, std::uint64_t sender, std::string_view data) override
        {
            who.note(prefix, "private", data, "from", sender);
        }
        void OnReceiveAppData(std::uint32_t, std::uint64_t sender, std::uint32_t, std::string_view data) override
        {
            ++messages;
            if (data.size() < 100)
                who.note(prefix, "public", data, "from", sender);
        }
        void OnChannelSubscribe(bool nobody, std::uint32_t) override
        {
            who.note(prefix, nobody ? "unwatched" : "watched");
        }
        void OnSetUserData(const std::string &key, const std::string &value) override
        {
            who.note(prefix, "text", key, value);
        }
        void OnSetUserData(const std::string &key, std::uint64_t value) override
        {
            who.note(prefix, "number", key, value);
        }
        void OnSetTokenConfirm(std::uint32_t result, const std::string &name, const std::string &, bool set) override
        {
            who.note(prefix, "own token", name, set, result);
        }
        void OnTokenChanged(std::uint64_t user, const std::string &name, const std::string &, bool set) override
        {
            who.note(prefix, "token", name, set, "by", user);
        }
        void OnAFHandle(std::uint32_t first, std::uint32_t count) override
        {
            handle = first;
            who.note(prefix, "handles", count);
        }
        void OnSendCacheData(std::uint32_t, std::uint32_t block, std::uint32_t) override
        {
            who.note(prefix, "sent", block);
        }
        void OnRequestCacheData(std::uint32_t, std::uint32_t block, std::string_view data) override
        {
            got[block] = data;
            who.note(prefix, "block", block);
        }

        Participant &who;
        const std::string prefix;
        CSmartPointer<IMeetingSession> session;
        IFileBlock *blocks = nullptr;
        std::uint32_t channel = 0, handle = 0;
        std::size_t messages = 0;
        MeetingResource last;
        std::map<std::uint32_t, std::string> got;
    };

    explicit Participant(const MeetingParams &params, bool pingFirst = true)
        : id(params.userId), meeting(CreateMeeting(pingFirst))
    {
        meeting->Init(params, {}, {.m_dwUserID = id, .name = "user " + std::to_string(id)}, *this);
    }

    IMeeting *operator->() const { return meeting.get(); }
    Module &module(std::uint32_t type) { return modules.try_emplace(type, *this, type).first->second; }
    [[nodiscard]] std::size_t count(std::string_view start) const
    {
        return std::size_t(
            std::ranges::count_if(heard, [&](const std::string &line) { return line.starts_with(start); }));
    }

    const std::uint64_t id;
    std::vector<std::string> heard;
    std::function<void()> onNote;
    std::set<std::uint64_t> roster;
    std::uint32_t channel = 0; // of the whole room
    std::map<std::uint32_t, Module> modules;
    MeetingPointer meeting;

private:
    static std::uint32_t channelNamed(const MeetingResources &resources, const std::string &name)
    {
        const auto found = std::ranges::find(resources, name, &MeetingResource::description);
        return found != resources.end() ? found->value : 0;
    }

    void note(const auto &first, const auto &...words)
    {
        std::ostringstream line;
        ((line << first) << ... << (std::ostringstream() << ' ' << words).str());
        heard.push_back(line.str());
        if (onNote)
            onNote();
    }

    void OnJoinConfirm(std::uint32_t result, const MeetingResources &resources) override
    {
        channel = channelNamed(resources, "GEN_ROOM_DEF_CHANN_A");
        roster.clear();
        note("joined", result);
    }
    void OnLeaveConfirm(std::uint32_t result) override { note("left", result); }
    void OnLeaveIndication(std::uint32_t reason) override { note("lost", reason); }
    void OnSessionIndication(std::uint32_t type, CSmartPointer<IMeetingSession> session, bool last) override
    {
        module(type).session = session;
        session->Register(module(type), &module(type));
        note("session", type, last);
    }
    void OnRoster(const std::vector<RosterUpdate> &updates) override
    {
        for (const auto &[action, user] : updates)
            if (action == UT_REMOVE)
                roster.erase(user.m_dwUserID);
            else
                roster.insert(user.m_dwUserID);
        if (!updates.empty())
            note("roster", int(updates.back().action), updates.back().user.name);
    }
    void OnResourceUpdate(const MeetingResourceUpdates &updates) override
    {
        const auto &[action, resource] = updates.back();
        note("resource", action, resource.description, resource.value, "of", resource.owner);
    }
    void OnUserRole(std::uint64_t user, std::uint32_t role, std::uint64_t by) override
    {
        note("role", user, role, "by", by);
    }
    void OnUserPriviledge(std::uint64_t user, std::uint64_t by, std::uint64_t value) override
    {
        note("privileges", user, value, "by", by);
    }
    void OnStatus(std::uint64_t user, std::uint64_t by, std::uint32_t value) override
    {
        note("status", user, value, "by", by);
    }
    void OnOrder(std::uint64_t user, std::uint64_t by, std::uint64_t value) override
    {
        note("order", user, value, "by", by);
    }
    void OnEjectUser(std::uint64_t user, std::uint64_t by) override { note("ejected", user, "by", by); }
    void OnEjectUserEx(std::uint64_t user, std::uint64_t by, std::uint32_t why) override
    {
        note("ejected", user, "by", by, "for", why);
    }
    void OnRoomLock(std::uint64_t by, bool lock) override { note("lock", lock, "by", by); }
    void OnUnicast(std::uint32_t, std::uint64_t sender, std::string_view data) override
    {
        note("private", data, "from", sender);
    }
    void OnUnicastEx(std::uint32_t, std::uint64_t sender, std::uint32_t, std::string_view data) override
    {
        note("public", data, "from", sender);
    }
    void OnPublish(std::uint32_t type, std::uint64_t by) override { note("publish", type, "by", by); }
    void OnRecord(std::uint32_t type, std::uint64_t by, const std::string &id, const std::string &url) override
    {
        note("record", type, "by", by, id, url);
    }
    void OnBroadConfig(const std::string &xml, bool update) override { note("configuration", update, xml); }
    void OnBroadMsgEx(const std::string &xml) override { note("message", xml); }
    void OnTelSysStatus(bool canCall) override { note("telephone", canCall); }
    void OnTelCallStatus(const std::string &number, std::uint32_t status, std::uint32_t more) override
    {
        note("call", number, status, more);
    }
    void OnNetworkReport(NetworkLevel level, bool ofSending) override { note("network", level, ofSending); }
    void OnSetUserData(const std::string &key, const std::string &value) override { note("text", key, value); }
    void OnSetUserData(const std::string &key, std::uint64_t value) override { note("number", key, value); }
    void OnSetTokenConfirm(std::uint32_t result, const std::string &name, const std::string &, bool set) override
    {
        note("own token", name, set, result);
    }
    void OnTokenChanged(std::uint64_t user, const std::string &name, const std::string &, bool set) override
    {
        note("token", name, set, "by", user);
    }
};
