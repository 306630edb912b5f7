#include "tests/classroom/room/Party.h"

#include "classroom/base/ThreadManager.h"

#include <sys/socket.h>

using namespace std::chrono_literals;

namespace {

std::atomic<EngineClock::rep> skipped = 0;

auto matching(const std::string &wanted)
{
    return [&wanted](const std::string &line) {
        return wanted.ends_with('*') ? line.starts_with(wanted.substr(0, wanted.size() - 1)) : line == wanted;
    };
}

} // namespace

// Each test begins at the system's time: what an earlier one has skipped would come on top of the first skip.
Party::Party(int line) : line(line)
{
    skipped = 0;
    attach();
}

void Party::attach()
{
    RoutineInstance()->SetRoomEvent(this);
    RoutineInstance()->SetHongbaoEvent(this);
}

Party::Result Party::joins()
{
    if (!RoutineInstance()->LaunchWithINI(ini) || !RoutineInstance()->RoomJoin())
        return testing::AssertionFailure() << "refused";
    const std::string own = std::to_string(RoutineInstance()->UserQueryMyInfo().userId);
    const Result isIn = hears("joined 0 " + own + " *");
    return isIn ? hears("user " + own + " *") : isIn;
}

void Party::add(const std::string &text)
{
    {
        const std::lock_guard guard(mutex);
        heard.push_back(text);
    }
    if (whenHeard)
        std::function{whenHeard}(text);
}

Party::Result Party::hears(const std::string &wanted)
{
    const bool hasCome = pumpUntil([&] { return count(wanted) > 0; });
    const std::lock_guard guard(mutex);
    if (!hasCome) {
        std::erase_if(heard, [](const std::string &text) { return text.starts_with("setting "); });
        Result failure = testing::AssertionFailure() << "heard only";
        for (const std::string &text : heard)
            failure << "\n    " << text;
        return failure;
    }
    heard.erase(std::ranges::find_if(heard, matching(wanted)));
    return testing::AssertionSuccess();
}

Party::Result Party::hearsAll(std::initializer_list<std::string> lines)
{
    for (const std::string &wanted : lines)
        if (auto result = hears(wanted); !result)
            return result << "\nbut not: " << wanted;
    return testing::AssertionSuccess();
}

// The clock is put forward only when the timer is there.
Party::Result Party::rejoins(const std::string &confirmation)
{
    if (const auto isLost = hears("reconnecting"); !isLost)
        return isLost;
    skip(2s);
    return hears(confirmation);
}

std::size_t Party::count(const std::string &wanted) const
{
    const std::lock_guard guard(mutex);
    return std::size_t(std::ranges::count_if(heard, matching(wanted)));
}

void Party::forget()
{
    const std::lock_guard guard(mutex);
    heard.clear();
}

void Party::skip(EngineClock::duration time)
{
    skipped += time.count();
    EngineClock::SetSource([] { return std::chrono::steady_clock::now() + EngineClock::duration(skipped); });
    CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue().Send([] {}); // it sleeps by the old time
    RoutineHeartBeat();
}

// An empty packet would read as the end of the line.
void Party::say(const std::string &text) const { send(line, ('>' + text).c_str(), text.size() + 1, MSG_NOSIGNAL); }

std::optional<std::string> Party::listen() const
{
    std::string packet(1 << 16, '\0');
    ssize_t length = -1;
    const auto hasCome = [&] {
        length = recv(line, packet.data(), packet.size(), MSG_DONTWAIT);
        return length >= 0 || errno != EAGAIN;
    };
    while (!pumpUntil(hasCome)) { // the other may need long, and his end closes the line
    }
    return length > 0 ? std::optional(packet.substr(1, std::size_t(length) - 1)) : std::nullopt;
}

bool Party::meet() const
{
    say("");
    return listen().has_value();
}

void Party::OnUserUpdate(const UserInfo &user, UserUpdate what)
{
    switch (what) {
    case UPDATE_ROSTER: return note("renamed", user.userId, user.name);
    case UPDATE_ROLE: return note("role", user.userId, user.role);
    case UPDATE_PRIVILEGE: return note("privilege", user.userId, user.privilege);
    case UPDATE_STATUS: return note("status", user.userId, (std::ostringstream() << std::hex << user.status).str());
    case UPDATE_ORDER: return note("ordered", user.userId, user.order != 0);
    }
}

bool Party::OnSettingQueryNumber(Text key, std::int32_t &value)
{
    if (settings.contains(key))
        value = std::int32_t(LeadingNumber(settings[key]));
    return settings.contains(key);
}

Party::Result settles(Party &party)
{
    static int count = 0;
    const std::string key = "mark" + std::to_string(party->UserQueryMyInfo().userId);
    party->RoomSetData(key, ++count);
    return party.hears("data " + key + ' ' + std::to_string(count));
}
