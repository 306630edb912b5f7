#pragma once

#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/share/asPayloads.h"

class AsReceiver;
class AsSender;

/// The shared desktop. One user shares at a time; only the staff takes over from him, or asks him to stop.
class ModuleAs final : public ModuleBase
{
public:
    static constexpr SessionType sessionType = SESSION_AS;
    explicit ModuleAs(RoomBase &room);
    ~ModuleAs() override;

    bool AsBegin(bool isSecondForm);
    /// Ends the own share, or asks whoever shares to end his.
    bool AsEnd();
    void ForceKeyFrame();

    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnUnRegister(std::uint32_t reason) override;
    void OnUpdateResource(const MeetingResourceUpdates &updates) override;
    void OnData(std::uint32_t flags, UserId from, std::string_view data) override;
    void OnChannelSubscribe(bool noSubscriber, std::uint32_t channel) override;
    void OnKeyFrameWanted() override { ForceKeyFrame(); }

    static constexpr std::string_view screenChannel = "APPSHARE";

private:
    bool JoinAsChannel();
    bool SendCommand(AsCommand command);
    [[nodiscard]] bool IsSharer(UserId user) const { return !sharer || sharer == user; }
    [[nodiscard]] bool MayBegin(UserId user) const { return IsSharer(user) || room.MayOrder(user); }
    void WhenBegun(UserId user);
    void WhenEnded();

    [[nodiscard]] bool IsHardware();
    void On(UserId from, const pdu_as_cmd &order);
    void On(UserId from, const pdu_as_info &description);
    void On(UserId from, const pdu_as_data &data);

    std::uint32_t m_AsChannel = 0;
    std::optional<UserId> sharer; // nothing, too, when a share was running before we came and the server does not say
    std::unique_ptr<AsSender> sender;
    std::unique_ptr<AsReceiver> receiver;
};
