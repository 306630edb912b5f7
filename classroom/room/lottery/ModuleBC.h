#pragma once

#include "classroom/room/base/ModuleBase.h"

enum LotteryCommand : std::uint8_t { LOTTERY_BEGINS = 1, LOTTERY_ENDS, LOTTERY_CANCELLED };

struct LotteryPdu {
    static constexpr std::uint16_t type = 2566;
    std::uint8_t command{};
    std::string winners{};
    void fields(Wire &wire) { wire(command, winners); }
};

/// The lottery, and the notices that older peers send on this session.
class ModuleBC final : public ModuleBase
{
public:
    static constexpr SessionType sessionType = SESSION_BC;
    using ModuleBase::ModuleBase;

    bool Lottery(LotteryCommand command, const std::string &winners = {})
    {
        return SendToAll(LotteryPdu{command, winners});
    }

private:
    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;
    void OnXml(XmlView ems);

    std::string lastLottery;
};
