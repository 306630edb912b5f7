/*
 * Counts the frames between two reports and logs their number from within Count, so a stream that
 * stops gets no last line.
 */
#include "classroom/media/common/FrameStatistics.h"

#include "classroom/base/EngineClock.h"
#include "classroom/base/LogWrapper.h"

void CFrameStatistics::Start(std::string_view newName, std::uint32_t periodMs)
{
    name = newName.substr(0, 50);
    period = periodMs;
    started = reported = GetTickCount();
    frames = 0;
}

void CFrameStatistics::Count()
{
    if (name.empty())
        return;
    ++frames;
    const std::uint32_t now = GetTickCount();
    // Unsigned subtraction keeps the difference right when the tick count wraps.
    if (now - reported <= period)
        return;
    UC_LOG(Info,
           name << " use " << now - reported << " ms process " << frames << " frame, total time " << now - started);
    reported = now;
    frames = 0;
}
