/*
 * Records the staff's lottery commands under a single empty topic, where a new one takes the place
 * of the last.
 */
#include "service/classroom/modules/LotteryKeeper.h"

#include "classroom/room/lottery/ModuleBC.h"

namespace service::classroom {

bool LotteryKeeper::admit(const Peer &peer, std::uint32_t, std::string_view payload)
{
    if (const auto lottery = ModulePdu::Decode<LotteryPdu>(payload); lottery && peer.isStaff) {
        journal.forget("");
        if (lottery->command == LOTTERY_BEGINS)
            journal.add("", payload);
        else
            journal.end("", payload);
    }
    // Recorded or not, the payload goes on.
    return true;
}

}
