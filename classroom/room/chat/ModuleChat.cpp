#include "classroom/room/chat/ModuleChat.h"

#include "classroom/room/chat/chatTexts.h"

#include <algorithm>
#include <ranges>

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t chatFlags = DATA_XML_BIT | 6;
constexpr std::uint16_t chatModeResource = 26;
constexpr std::size_t mostRemembered = 1000;
// After a slow spell the system first waits for up to two minutes, and only then counts how long nothing is confirmed.
constexpr auto longestDeadLink = 3min;
// After the rejoin. There is none before somebody has said something; on a slow line it comes behind much else.
constexpr auto firstCacheIsDue = 5s, cacheIsDue = 60s;

std::size_t hashOf(std::string_view xml) { return std::hash<std::string_view>()(xml); }

// How many of the first messages are the last that were heard.
std::size_t overlap(const std::deque<std::size_t> &heard, const std::vector<std::string_view> &messages)
{
    std::size_t count = std::min(heard.size(), messages.size());
    while (!std::ranges::equal(heard | std::views::drop(heard.size() - count), messages | std::views::take(count), {},
                               {}, hashOf))
        --count;
    return count;
}

std::string FilterEmoji(std::string_view text) { return ReplaceSurrogates(text, "[Emoji]"); }

} // namespace

bool ModuleChat::SendChat(const std::string &text, const std::string &richText, ChatKind kind, UserId user)
{
    if (!IsReady())
        return false;
    const UserInfo &own = room.users.own;
    XmlElement ems("ems");
    ems.attribute("type", "chat").attribute("group", int(kind == CHAT_PUBLIC)).attribute("sender", own.name);
    ems.attribute("senderId", std::uint64_t(own.userId)).attribute("senderRole", std::uint32_t(own.role));
    ems.cdata(WithPlainEnds(FilterEmoji(text))).child(XmlElement("richtext").cdata(FilterEmoji(richText)));
    if (kind == CHAT_PRIVATE)
        return SendDataToUser(user, chatFlags, ems.printDeclared()) == UC_OK;
    if (kind == CHAT_PUBLIC)
        return SayToAll(ems.printDeclared());
    const std::uint32_t channel = GetPanelistChannel();
    return channel != 0 && SendData(channel, chatFlags, ems.printDeclared()) == UC_OK;
}

bool ModuleChat::SayToAll(std::string xml)
{
    const bool mustWait = waiting > 0; // behind what was said before
    if (!mustWait && SendData(m_defChan4All, chatFlags, xml) != UC_OK)
        return false;
    said.push_back({std::move(xml), EngineClock::now()});
    waiting += mustWait;
    return true;
}

void ModuleChat::SayWaiting()
{
    if (waiting == 0)
        return;
    Own &next = said[said.size() - waiting];
    const int refusal = SendData(m_defChan4All, chatFlags, next.xml);
    // Right after a rejoin much is sent at once, and the way is blocked for moments.
    const bool isBlocked = refusal == UC_ERROR_NOT_AVAILABLE || refusal == UC_ERROR_INSUFFICIENT;
    if (!isBlocked) {
        next.time = EngineClock::now();
        --waiting;
    }
    // A session takes three messages in 5 ms. If the link has just gone, all wait for the next rejoin.
    timer.Schedule(isBlocked ? 100ms : 10ms, 1, [this] { SayWaiting(); });
}

// What was said after the last of the cache has not arrived.
void ModuleChat::SayLacking(const std::vector<std::string_view> &cached)
{
    const auto begin = said.end() - std::min(said.size(), cached.size() + waiting);
    if (const auto found = std::ranges::search(begin, said.end(), cached.begin(), cached.end(), {}, &Own::xml))
        waiting = said.end() - found.end();
    SayWaiting();
}

void ModuleChat::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleChat::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    if (!isBack)
        heard.clear();
    if (!isBack || failover) { // a server that has lost its cache cannot tell what had arrived
        said.clear();
        waiting = 0;
    }
    const bool hasCache = waiting < said.size() || !heard.empty();
    if (IsReady() && waiting > 0)
        timer.Schedule(hasCache ? cacheIsDue : firstCacheIsDue, 1, [this] { SayWaiting(); });
    if (IsReady() && GetPanelistChannel() == 0)
        UpdateResource({UT_ADD, {RESOURCE_CHANNEL, std::string(panelistChannelName), 0, 0}});
    if (IsReady())
        FollowResources();
    room.sinks.Tell(&IChatEvent::OnChatJoinConfirm, IsReady());
}

void ModuleChat::OnUnRegister(std::uint32_t reason)
{
    ModuleBase::OnUnRegister(reason);
    timer.Cancel();
    const auto mayBeLost = [](const Own &own) { return EngineClock::now() - own.time < longestDeadLink; };
    while (waiting < said.size() && mayBeLost(said[said.size() - waiting - 1]))
        ++waiting;
}

void ModuleChat::OnUpdateResource(const MeetingResourceUpdates &updates)
{
    ModuleBase::OnUpdateResource(updates);
    FollowResources();
}

void ModuleChat::FollowResources()
{
    if (GetPanelistChannel() != 0 && room.users.own.HasRole(ROLE_STAFF))
        UpdateResource({UT_JOIN_CHANNEL, {RESOURCE_CHANNEL, "", 0, GetPanelistChannel()}});
    if (const auto mode = resources.Find(chatModeResource))
        room.sinks.Tell(&IRoomEvent::OnRoomData, "chat.mode", mode->value & 1);
}

std::uint32_t ModuleChat::GetPanelistChannel() const { return resources.GetDefaultChannel(panelistChannelName); }

ChatKind ModuleChat::KindOn(std::uint32_t channel) const
{
    return channel == GetPanelistChannel() ? CHAT_PANELIST : CHAT_PUBLIC;
}

void ModuleChat::OnReceiveData(std::uint32_t flags, std::uint64_t sender, std::string_view data)
{
    if (flags & DATA_XML_BIT)
        return OnChatXml(UserId(sender), CHAT_PRIVATE, data);
    // The cache speaks in other people's names.
    if (const auto cache = room.MayOrder(UserId(sender)) ? ModulePdu::Decode<ChatCachePdu>(data) : std::nullopt)
        OnCache(*cache);
}

// Who is back has heard its beginning and knows what he has said himself. Only he can tell where his link broke.
void ModuleChat::OnCache(const ChatCachePdu &cache)
{
    const auto isOwn = [&](std::string_view xml) {
        return XmlDocument(xml).child("ems").number<UserId>("senderId") == room.users.own.userId;
    };
    std::vector<std::string_view> messages, own;
    for (const CHAT_CACHE_INFO &entry : cache.entries)
        (isBack && isOwn(entry.xml) ? own : messages).push_back(entry.xml);
    if (isBack)
        SayLacking(own);
    for (const std::string_view xml : messages | std::views::drop(isBack ? overlap(heard, messages) : 0)) {
        if (isOwn(xml)) // of an earlier visit
            said.push_back({std::string(xml)});
        else
            Remember(xml);
        OnChatXml(0, KindOn(0), xml);
    }
}

void ModuleChat::Remember(std::string_view xml)
{
    heard.push_back(hashOf(xml));
    if (heard.size() > mostRemembered)
        heard.pop_front();
}

void ModuleChat::OnReceiveAppData(std::uint32_t flags, std::uint64_t sender, std::uint32_t channel,
                                  std::string_view data)
{
    if (!(flags & DATA_XML_BIT))
        return;
    if (KindOn(channel) == CHAT_PUBLIC)
        Remember(data);
    OnChatXml(UserId(sender), KindOn(channel), data);
}

void ModuleChat::OnChatXml(UserId sender, ChatKind kind, std::string_view xml)
{
    const XmlDocument document(xml);
    const XmlView ems = document.child("ems"), rich = ems.child("richtext");
    if (!ems)
        return;
    const UserId id = sender != 0 ? sender : ems.number<UserId>("senderId");
    // Anybody can write any name into a message.
    const UserInfo *const known = room.users.Find(id);
    room.sinks.Tell(&IChatEvent::OnChatMessage, id, known ? known->name : ems.attribute("sender"), kind,
                    FormatPlainText(ems.text()), rich ? FormatRichText(rich.text()) : "");
}
