#include "classroom/net/tp/UdpRecvBuffer.h"

#include "classroom/base/LogWrapper.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t ackAfter = 4096; // bytes
// Peers answer no more at once.
constexpr std::size_t longestRequest = 24;
// A unit that is missing may just have been overtaken, but hardly by so many others, or by so many milliseconds.
constexpr std::size_t mostOvertaking = 2;
constexpr std::uint32_t longestOvertaking = 10;
constexpr std::uint32_t patience = 120'000;

// Units further ahead are dropped, and the peer sends them again. The longest message of full units fits.
constexpr std::uint32_t window = 0x4000;

} // namespace

void CUdpRecvBuffer::RecvData(std::uint32_t number, Part part)
{
    if (!wakesSoon)
        WakeUp(true);
    m_dwReqeustInterval.CountArrival(number);
    if (number < m_nCallbackSN || held.contains(number)) {
        UC_LOG(Info, "CUdpRecvBuffer::RecvData, re-receive data, sn=" << number << " this=" << this);
        return;
    }
    if (number - m_nCallbackSN >= window)
        return;
    // A copy, or many small parts could each keep a large datagram.
    if (number != m_nCallbackSN)
        part.payload = CDataPackage(part.payload.FlattenPackage());
    held.emplace(number, std::move(part));
    DeliverHeld();
}

// Soon after an arrival, to confirm it or to ask for what is missing, and else now and then: that may have got lost.
void CUdpRecvBuffer::WakeUp(bool soon)
{
    wakesSoon = soon;
    requestTimer.Schedule(soon ? 20ms : 400ms, 1, [this] {
        CheckRequest(true);
        if (link.IsOpen())
            WakeUp(!paused && !held.empty());
    });
}

void CUdpRecvBuffer::StopTimer()
{
    requestTimer.Cancel();
    wakesSoon = false;
}

void CUdpRecvBuffer::SetPaused(bool pause)
{
    if (std::exchange(paused, pause) && !pause)
        DeliverHeld();
}

void CUdpRecvBuffer::DeliverHeld()
{
    while (!paused && link.IsOpen() && !held.empty() && held.begin()->first == m_nCallbackSN)
        Deliver(std::move(held.extract(held.begin()).mapped()));
    CheckRequest(false);
}

void CUdpRecvBuffer::Deliver(Part part)
{
    ++m_nCallbackSN;
    const std::size_t length = part.payload.GetPackageLength();
    unacknowledged += length;
    const bool first = messageRest == 0;
    if (first)
        messageRest = part.total.value_or(length);
    // Parts that do not add up to their message would never end it.
    if (length > messageRest || messageRest > longestMessage || (part.total && !first)) {
        UC_LOG(Error,
               "CUdpRecvBuffer::Deliver, wrong part, rest=" << messageRest << ", len=" << length << " this=" << this);
        return link.GiveUp(UC_ERROR_WRONG_STATE);
    }
    message.Append(std::move(part.payload));
    messageRest -= length;
    if (messageRest == 0)
        link.Deliver(std::exchange(message, {}));
}

void CUdpRecvBuffer::CheckRequest(bool fromTimer)
{
    if (!link.IsOpen())
        return;
    // A request confirms everything before it, and so would make room for more.
    const std::vector<std::uint32_t> missing = paused ? std::vector<std::uint32_t>() : CollectMissing();
    if (missing.empty()) {
        if (fromTimer || unacknowledged >= ackAfter)
            SendAck();
        return;
    }
    if (WaitedTooLong(missing.front())) {
        UC_LOG(Error,
               "CUdpRecvBuffer::CheckRequest,too long to wait the re-send,disconect it, sn=" << missing.front()
                                                                                             << " this=" << this);
        return link.GiveUp(UC_ERROR_DATA_LOST);
    }
    UC_LOG(Info,
           "CUdpRecvBuffer::CheckRequest, nRequestNum=" << missing.size() << ", first=" << missing.front() << ", last="
                                                        << missing.back() << ", m_nCallbackSN=" << m_nCallbackSN);
    m_dwReqeustInterval.CountRequest(missing.back());
    link.SendRaw(EncodePdu(CTPPduNACK(false, missing)));
}

std::vector<std::uint32_t> CUdpRecvBuffer::CollectMissing()
{
    std::vector<std::uint32_t> missing;
    std::uint32_t next = m_nCallbackSN;
    std::size_t behind = held.size();
    for (auto &[number, part] : held) {
        if (next < number) {
            if (!IsDue(part, behind))
                break;
            part.time = GetTickCount();
            part.asked = true;
        }
        for (; next < number; ++next) {
            missing.push_back(next);
            if (missing.size() == longestRequest)
                return missing;
        }
        ++next;
        --behind;
    }
    return missing;
}

bool CUdpRecvBuffer::IsDue(const Part &part, std::size_t behind) const
{
    const std::uint32_t waited = GetTickCount() - part.time;
    return part.asked ? waited >= m_dwReqeustInterval.milliseconds()
                      : behind > mostOvertaking || waited >= longestOvertaking;
}

bool CUdpRecvBuffer::WaitedTooLong(std::uint32_t missing)
{
    const std::uint32_t now = GetTickCount();
    if (watchedSince && watched == missing)
        return now - *watchedSince >= patience;
    watched = missing;
    watchedSince = now;
    return false;
}

void CUdpRecvBuffer::SendAck()
{
    unacknowledged = 0;
    link.SendRaw(EncodePdu(CTPPduACK{.number = m_nCallbackSN, .ackOnly = 1}));
}
