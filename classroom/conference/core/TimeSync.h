#pragma once

#include "classroom/conference/routing/ConferenceState.h"
#include "classroom/conference/units/ConferenceUnits.h"

/// Keeps the conference's time stamp in step with the server's. Each answer leads to the next question: the server sets
/// the pace.
class TimeSync
{
public:
    explicit TimeSync(ConferenceState &conference) : conference(conference) {}

    void Start(const std::vector<ResourceItem> &confResources, std::uint32_t rtt);
    void Handle(const CUcSvrRealtimeStampSyncSet &answer);

private:
    void VerifyRootTime2Svr(std::uint32_t root, std::uint32_t halfRtt);

    ConferenceState &conference;
    std::uint32_t longestHalfRtt = 0; // an answer that took longer tells too little
};
