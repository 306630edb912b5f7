#include "classroom/base/RelativeTimeStamp.h"

#include "classroom/base/EngineClock.h"
#include "classroom/base/LogWrapper.h"

#include <atomic>

namespace {

// Conference time less tick count. Both wrap at 32 bits, and so does their difference.
std::atomic<std::uint32_t> offset = 0;

} // namespace

void CRelativeTimeStamp::SetRootTimestamp(std::uint32_t root)
{
    offset = root - GetTickCount();
    UC_LOG(Info, "CRelativeTimeStamp::SetRootTimestamp, m_nRootTimeStamp=" << root);
}

std::uint32_t CRelativeTimeStamp::GetRelativeTimestamp() { return offset + GetTickCount(); }
