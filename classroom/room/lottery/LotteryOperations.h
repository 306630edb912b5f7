#pragma once

#include "classroom/room/lottery/ModuleBC.h"

/// The lottery in IRoutine.
class LotteryOperations : ModuleOperations<ModuleBC>
{
public:
    bool LotteryBegin() { return module().Lottery(LOTTERY_BEGINS); }
    bool LotteryEnd(Text winners) { return module().Lottery(LOTTERY_ENDS, winners); }
    bool LotteryCancel() { return module().Lottery(LOTTERY_CANCELLED); }

protected:
    ~LotteryOperations() = default;
};
