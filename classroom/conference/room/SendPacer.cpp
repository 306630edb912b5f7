/*
 * Decides for each package whether it may go out now; one mutex covers both the burst count and
 * the byte budget. Commands and reliable packages are let through untested, voice skips only the
 * burst test, and the rest face both.
 */
#include "classroom/conference/room/SendPacer.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/conference/link/SendFlags.h"

int SendPacer::Admit(std::uint32_t flags, std::size_t length)
{
    const std::lock_guard guard(mutex);
    const std::uint32_t now = GetTickCount();
    const bool free = IsCommand(flags) || (flags & FLAG_RELIABLE);
    if (!free && KindOf(flags) != KIND_VOICE && IsBurst(now)) {
        UC_LOG(Warn, "CArmSession::SendData, SEND TOO MANY PACKAGE IN A LOOP1 this=" << this);
        return UC_ERROR_INSUFFICIENT;
    }
    // Free packages count towards the burst too, and so does one that the budget then refuses.
    ++counted;
    return free || budget == 0 || Spend(now, length) ? UC_OK : UC_ERROR_FAILURE;
}

bool SendPacer::IsBurst(std::uint32_t now)
{
    if (counted == 0 || now - burstStart >= 5) {
        counted = 0;
        burstStart = now;
    }
    return counted >= 3;
}

bool SendPacer::Spend(std::uint32_t now, std::size_t length)
{
    if (now - budgetStart > 1000) {
        budgetStart = now;
        left = budget;
    }
    if (left < 1)
        return false;
    // May go below zero: with 1000 left, a package of 1500 still goes and leaves -500, and the
    // next is refused until a new second restores the full budget.
    left -= std::int64_t(length);
    return true;
}

void SendPacer::SetBudget(std::uint64_t bytesPerSecond)
{
    const std::lock_guard guard(mutex);
    budget = left = std::int64_t(bytesPerSecond);
}
