#include "classroom/net/tp/UdpRecvBufferRTT.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/net/tp/TPPdu.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t longestRequest = 40;
constexpr std::uint32_t ackPeriod = 1000;
constexpr std::uint32_t unorderedPatience = 10'000;

// Senders keep only their last 512 units, so a gap with this many behind it will never be filled.
constexpr std::size_t mostRecords = 1024;

} // namespace

void CUdpRecvBufferRTT::RecvData(std::uint32_t number, CDataPackage payload)
{
    if (ordered && !deliveryTimer.IsScheduled())
        deliveryTimer.Schedule(50ms, 0, [this] { OnTimer(); });
    m_dwDelay.CountArrival(number);
    if (number < m_nCallbackSN || records.contains(number)) {
        UC_LOG(Warn,
               "CUdpRecvBufferRTT::RecvData, recv less sn=" << number << ", m_nCallbackSN=" << m_nCallbackSN
                                                            << ", m_dwMissNum=" << m_dwMissNum);
        return;
    }
    Record &record = records[number];
    if (ordered)
        record.payload = CDataPackage(payload.FlattenPackage()); // it would keep the whole datagram
    else if (!payload.empty())
        link.Deliver(std::move(payload));
    Advance(!ordered);
    CheckRequest();
}

void CUdpRecvBufferRTT::Advance(bool overGaps)
{
    while (link.IsOpen() && !records.empty()) {
        auto &[number, record] = *records.begin();
        const bool givesUp = records.size() > mostRecords || (overGaps && WaitedEnough(number, record));
        if (number != m_nCallbackSN && !givesUp)
            return;
        m_dwMissNum += number - m_nCallbackSN;
        m_nCallbackSN = number + 1;
        const auto done = records.extract(records.begin());
        if (!done.mapped().payload.empty())
            link.Deliver(std::move(done.mapped().payload));
    }
}

bool CUdpRecvBufferRTT::WaitedEnough(std::uint32_t number, const Record &record) const
{
    const std::uint32_t waited = GetTickCount() - record.arrival;
    if (!ordered)
        return waited >= unorderedPatience;
    const bool onlyOneMissing = number - m_nCallbackSN < 2;
    return waited >= (onlyOneMissing ? maximumDelay / 2 : maximumDelay);
}

void CUdpRecvBufferRTT::OnTimer()
{
    if (!ordered)
        return;
    Advance(true);
    CheckRequest();
}

void CUdpRecvBufferRTT::CheckRequest()
{
    if (!link.IsOpen())
        return;
    CDataPackage answer;
    if (const std::vector<std::uint32_t> missing = CollectMissing(); !missing.empty()) {
        UC_LOG(Info,
               "CUdpRecvBufferRTT::SendAck,reqeus size=" << missing.size() << ", first=" << missing.front() << ", last="
                                                         << missing.back() << ", m_nCallbackSN=" << m_nCallbackSN);
        m_dwDelay.CountRequest(missing.back());
        answer = EncodePdu(CTPPduNACK(true, missing));
    } else if (m_nCallbackSN > 0 && GetTickCount() - lastAck > ackPeriod) {
        answer = EncodePdu(CTPPduACK{.ofChannels = 1, .number = m_nCallbackSN - 1, .ackOnly = 1});
    } else {
        return;
    }
    if (link.SendRaw(std::move(answer)) == UC_OK)
        lastAck = GetTickCount();
}

std::vector<std::uint32_t> CUdpRecvBufferRTT::CollectMissing()
{
    const std::uint32_t now = GetTickCount();
    std::vector<std::uint32_t> missing;
    std::uint32_t next = m_nCallbackSN;
    for (auto &[number, record] : records) {
        if (missing.size() > longestRequest)
            break;
        // At once: a repeat costs little, and what comes late is of no use.
        if (number > next && (!record.request || now - *record.request >= m_dwDelay.milliseconds())) {
            record.request = now;
            const std::uint32_t last = next + std::min<std::uint32_t>(number - next, longestRequest);
            while (next < last)
                missing.push_back(next++);
        }
        next = number + 1;
    }
    return missing;
}
