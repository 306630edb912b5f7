#include "classroom/net/tp/UdpSendBuffer.h"

#include "classroom/base/LogWrapper.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t capacity = 0x40000;
constexpr std::uint32_t m_dwResendInterval = 1500;
constexpr std::size_t resentAtOnce = 0x8000; // bytes for one acknowledgement or tick
constexpr std::size_t resentPerTick = 5;

} // namespace

bool CUdpSendBuffer::HasRoom() const { return m_dwCurrentBuffer < capacity; }

void CUdpSendBuffer::SendRUDPData(CDataPackage message, std::size_t maxPackSize)
{
    const auto total = std::uint32_t(message.GetPackageLength());
    CDataPackage rest = message.Disjoint(maxPackSize);
    if (rest.empty())
        AddData(CTPPduRUDPData{.payload = std::move(message)});
    else
        AddData(CTPPduRUDPDataSplitFirst{.total = total, .payload = std::move(message)});
    while (!rest.empty())
        AddData(CTPPduRUDPData{.payload = std::exchange(rest, rest.Disjoint(maxPackSize))});
    SendWaiting();
}

template <class Pdu>
void CUdpSendBuffer::AddData(Pdu pdu)
{
    pdu.number = nextNumber++;
    waiting.push_back(EncodePdu(std::move(pdu)));
    m_dwCurrentBuffer += waiting.back().GetPackageLength();
}

void CUdpSendBuffer::SendWaiting()
{
    while (!waiting.empty() && link.SendRaw(waiting.front()) != UC_ERROR_INSUFFICIENT) {
        underway.push_back({std::move(waiting.front()), GetTickCount()});
        waiting.pop_front();
    }
}

void CUdpSendBuffer::Ack(const CTPPduACK &pdu)
{
    Acknowledge(pdu.number);
    std::size_t resent = 0;
    for (std::size_t place = 0; !pdu.ackOnly && place < underway.size() && resent < resentAtOnce; ++place)
        resent += SendAgain(place);
    SendWaiting();
}

void CUdpSendBuffer::Ack(const CTPPduNACK &pdu)
{
    const std::vector<std::uint32_t> missing = pdu.missing();
    if (!missing.empty())
        Acknowledge(missing.front());
    std::size_t resent = 0;
    for (std::uint32_t number : missing) {
        const std::size_t place = number - firstUnderway;
        if (place >= underway.size())
            UC_LOG(Info, "CUdpSendBuffer::Ack,get wrong sn=" << number << ", current sn=" << firstUnderway);
        else if (resent < resentAtOnce)
            resent += SendAgain(place);
    }
    SendWaiting();
}

void CUdpSendBuffer::Acknowledge(std::uint32_t next)
{
    for (; !underway.empty() && firstUnderway < next; ++firstUnderway) {
        m_dwCurrentBuffer -= underway.front().unit.GetPackageLength();
        underway.pop_front();
        lastProgress = GetTickCount();
    }
}

std::size_t CUdpSendBuffer::SendAgain(std::size_t place)
{
    Sent &sent = underway[place];
    const std::size_t length = sent.unit.GetPackageLength();
    UC_LOG(Info,
           "CUdpSendBuffer::SendAgain, sn=" << firstUnderway + place << ", last send time=" << sent.time
                                            << ", datalen=" << length << " this=" << this);
    sent.time = GetTickCount();
    link.SendRaw(sent.unit);
    return length;
}

void CUdpSendBuffer::StartTimer()
{
    resendTimer.Schedule(1s, 0, [this] { OnTimer(); });
}

// Nothing has been heard of the oldest units for a while, not even that they are missing.
void CUdpSendBuffer::OnTimer()
{
    const std::uint32_t now = GetTickCount();
    if (now - lastProgress < m_dwResendInterval)
        return;
    for (std::size_t place = 0; place < std::min(underway.size(), resentPerTick); ++place) {
        if (now - underway[place].time < m_dwResendInterval)
            return;
        SendAgain(place);
    }
}
