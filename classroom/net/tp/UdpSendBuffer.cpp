#include "classroom/net/tp/UdpSendBuffer.h"

#include "classroom/base/LogWrapper.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t capacity = 0x40000;
// Longer than a peer takes to confirm even a single unit, which may be 400 ms. It doubles while nothing is heard.
constexpr std::uint32_t m_dwResendInterval = 500;
constexpr int mostDoublings = 2;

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
    while (!waiting.empty() && window.HasRoom(waiting.front().GetPackageLength())
           && link.SendRaw(waiting.front()) != UC_ERROR_INSUFFICIENT) {
        window.Send(waiting.front().GetPackageLength());
        underway.push_back({std::move(waiting.front()), GetTickCount()});
        waiting.pop_front();
    }
}

void CUdpSendBuffer::Ack(const CTPPduACK &pdu)
{
    Acknowledge(pdu.number);
    for (std::size_t place = 0; !pdu.ackOnly && place < underway.size(); ++place)
        SendAgain(place);
    SendWaiting();
}

void CUdpSendBuffer::Ack(const CTPPduNACK &pdu)
{
    const std::vector<std::uint32_t> missing = pdu.missing();
    if (!missing.empty())
        Acknowledge(missing.front());
    for (std::uint32_t number : missing) {
        const std::size_t place = number - firstUnderway;
        if (place >= underway.size())
            UC_LOG(Info, "CUdpSendBuffer::Ack,get wrong sn=" << number << ", current sn=" << firstUnderway);
        else
            SendAgain(place);
    }
    SendWaiting();
}

void CUdpSendBuffer::Acknowledge(std::uint32_t next)
{
    for (; !underway.empty() && firstUnderway < next; ++firstUnderway) {
        const std::size_t length = underway.front().unit.GetPackageLength();
        m_dwCurrentBuffer -= length;
        window.Confirm(length);
        underway.pop_front();
        lastProgress = GetTickCount();
        silences = 0;
    }
}

// What got lost makes room for itself.
void CUdpSendBuffer::SendAgain(std::size_t place)
{
    Sent &sent = underway[place];
    const std::size_t length = sent.unit.GetPackageLength();
    UC_LOG(Info,
           "CUdpSendBuffer::SendAgain, sn=" << firstUnderway + place << ", last send time=" << sent.time
                                            << ", datalen=" << length << " this=" << this);
    if (!std::exchange(sent.wasLost, true)) // on a far line it is asked for more than once
        window.Lose(length);
    sent.time = GetTickCount();
    link.SendRaw(sent.unit);
}

void CUdpSendBuffer::StartTimer()
{
    resendTimer.Schedule(100ms, 0, [this] { OnTimer(); });
}

// Nothing has been heard for a while, not even what is missing. The first unit gets the stream going again; the last
// one makes the peer see what is missing between the two.
void CUdpSendBuffer::OnTimer()
{
    const std::uint32_t now = GetTickCount();
    const std::uint32_t patience = m_dwResendInterval << std::min(silences, mostDoublings);
    if (underway.empty() || now - lastProgress < patience || now - underway.front().time < patience)
        return;
    ++silences;
    SendAgain(0);
    if (underway.size() > 1)
        SendAgain(underway.size() - 1);
}
