/*
 * Estimates the server's present time as its reported stamp plus half the round trip, and sets the
 * local time stamp to it. Start does so with the join answer and Handle with each later one, and
 * both send the result back for the server to check.
 */
#include "classroom/conference/core/TimeSync.h"

#include "classroom/base/RelativeTimeStamp.h"

void TimeSync::Start(const std::vector<ResourceItem> &confResources, std::uint32_t rtt)
{
    std::uint32_t root = 0;
    for (const ResourceItem &resource : confResources)
        if (resource.type == RESOURCE_ROOT_TIME)
            root = resource.id;
    // A round trip of 300 ms allows 600, one of 100 ms the minimum of 500.
    longestHalfRtt = std::max(rtt / 2 * 4, 500u);
    VerifyRootTime2Svr(root, rtt / 2);
}

void TimeSync::Handle(const CUcSvrRealtimeStampSyncSet &answer)
{
    // Unsigned subtraction stays right when the tick counter wraps.
    VerifyRootTime2Svr(answer.rootTimeStamp, (GetTickCount() - answer.tick) / 2);
}

void TimeSync::VerifyRootTime2Svr(std::uint32_t root, std::uint32_t halfRtt)
{
    const std::uint32_t before = CRelativeTimeStamp::GetRelativeTimestamp();
    if (halfRtt <= longestHalfRtt)
        CRelativeTimeStamp::SetRootTimestamp(root + halfRtt);
    UC_LOG(Info,
           "CConf::VerifyRootTime2Svr, dwCurrentRTT=" << halfRtt << ", nRootTime=" << root << ", dwCurrentTimeStamp="
                                                      << before << ", current=" << GetTickCount() << " this=" << this);
    // Sent even when the stamp was left alone, or the exchange would stop after one slow answer.
    conference.Send(CUcSvrRealtimeStampSyncCheck{CRelativeTimeStamp::GetRelativeTimestamp(), GetTickCount()});
}
