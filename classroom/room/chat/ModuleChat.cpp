#include "classroom/room/chat/ModuleChat.h"

#include "classroom/room/chat/chatTexts.h"

namespace {

constexpr std::uint32_t chatFlags = DATA_XML_BIT | 6;
constexpr std::uint16_t chatModeResource = 26;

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
    ems.cdata(FilterEmoji(text)).child(XmlElement("richtext").cdata(FilterEmoji(richText)));
    if (kind == CHAT_PRIVATE)
        return SendDataToUser(user, chatFlags, ems.printDeclared()) == UC_OK;
    const std::uint32_t channel = kind == CHAT_PUBLIC ? m_defChan4All : GetPanelistChannel();
    return channel != 0 && SendData(channel, chatFlags, ems.printDeclared()) == UC_OK;
}

void ModuleChat::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleChat::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    if (IsReady() && GetPanelistChannel() == 0)
        UpdateResource({UT_ADD, {RESOURCE_CHANNEL, std::string(panelistChannelName), 0, 0}});
    if (IsReady())
        FollowResources();
    room.sinks.Tell(&IChatEvent::OnChatJoinConfirm, IsReady());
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
        for (const CHAT_CACHE_INFO &entry : cache->entries)
            OnChatXml(0, KindOn(0), entry.xml);
}

void ModuleChat::OnReceiveAppData(std::uint32_t flags, std::uint64_t sender, std::uint32_t channel,
                                  std::string_view data)
{
    if (flags & DATA_XML_BIT)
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
