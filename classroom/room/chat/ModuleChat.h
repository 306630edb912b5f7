#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/chat/ChatEvent.h"

#include <deque>

struct ChatCachePdu;

/// Text messages to everybody, to the panelists or to one user. Before a link is lost it has been dead for a while:
/// what was said to everybody meanwhile is said again after the rejoin, as far as the server's cache lacks it.
class ModuleChat final : public ModuleBase
{
public:
    static constexpr SessionType sessionType = SESSION_CHAT;
    using ModuleBase::ModuleBase;

    /// False too for more than three messages within 5 ms. `user` is for a private one.
    bool SendChat(const std::string &text, const std::string &richText, ChatKind kind, UserId user = 0);

private:
    struct Own {
        std::string xml{};
        EngineClock::time_point time{};
    };

    void SetFeature() override { room.sinks.Tell(&IChatEvent::OnChatParamString, room.config.m_strIcon); }
    void OnChatEnable(bool isAllowed) override { room.sinks.Tell(&IChatEvent::OnChatEnable, isAllowed); }
    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnUnRegister(std::uint32_t reason) override;
    void OnUpdateResource(const MeetingResourceUpdates &updates) override;
    void OnReceiveData(std::uint32_t flags, std::uint64_t sender, std::string_view data) override;
    void OnReceiveAppData(std::uint32_t flags, std::uint64_t sender, std::uint32_t channel,
                          std::string_view data) override;

    bool SayToAll(std::string xml);
    void SayWaiting();
    void SayLacking(const std::vector<std::string_view> &cached);
    void OnCache(const ChatCachePdu &cache);
    void Remember(std::string_view xml);
    void OnChatXml(UserId sender, ChatKind kind, std::string_view xml);
    void FollowResources();
    [[nodiscard]] std::uint32_t GetPanelistChannel() const;
    [[nodiscard]] ChatKind KindOn(std::uint32_t channel) const;

    std::deque<std::size_t> heard; // the last public messages of the others, as hashes
    std::deque<Own> said;          // the own ones
    std::size_t waiting = 0;       // the last of them, which the server may lack, and what was written after those
    CTimerWrapper timer;
};
