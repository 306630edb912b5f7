#include "classroom/net/tp/UdpSendBuffer.h"

#include "classroom/base/EngineClock.h"
#include "classroom/base/LogWrapper.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t m_dwResendInterval = 1500;
constexpr std::size_t resentAtOnce = 0x8000; // bytes for one acknowledgement or tick
constexpr int resentPerTick = 5;

} // namespace

CUdpSendBuffer::CUdpSendBuffer(IUdpLink &link) : link(link), lastProgress(GetTickCount())
{
}

void CUdpSendBuffer::SendRUDPData(CDataPackage message, std::size_t maxPackSize)
{
    const auto total = std::uint32_t(message.GetPackageLength());
    CDataPackage rest = message.Disjoint(maxPackSize);
    if (rest.empty()) {
        AddData(EncodePdu(CTPPduRUDPData{.number = nextNumber, .payload = std::move(message)}));
        return;
    }
    AddData(EncodePdu(CTPPduRUDPDataSplitFirst{.number = nextNumber, .total = total, .payload = std::move(message)}));
    while (!rest.empty()) {
        CDataPackage part = std::exchange(rest, rest.Disjoint(maxPackSize));
        AddData(EncodePdu(CTPPduRUDPData{.number = nextNumber, .payload = std::move(part)}));
    }
}

void CUdpSendBuffer::AddData(CDataPackage unit)
{
    m_dwCurrentBuffer += unit.GetPackageLength();
    waiting.emplace_back(std::move(unit), nextNumber++, GetTickCount());
    if (++refused == 1)
        SendWaiting();
}

void CUdpSendBuffer::SendWaiting()
{
    while (refused > 0 && link.SendRaw(waiting[waiting.size() - refused].unit) != UC_ERROR_INSUFFICIENT)
        --refused;
}

void CUdpSendBuffer::Acknowledge(std::uint32_t next)
{
    while (!waiting.empty() && waiting.front().number < next) {
        m_dwCurrentBuffer -= waiting.front().unit.GetPackageLength();
        waiting.pop_front();
        lastProgress = GetTickCount();
    }
    refused = std::min(refused, waiting.size());
}

std::size_t CUdpSendBuffer::SendAgain(Sent &sent)
{
    const std::size_t length = sent.unit.GetPackageLength();
    UC_LOG(Info, "CUdpSendBuffer::SendAgain, sn=" << sent.number << ", last send time=" << sent.time
                                                  << ", datalen=" << length << " this=" << this);
    sent.time = GetTickCount();
    link.SendRaw(sent.unit);
    return length;
}

void CUdpSendBuffer::Ack(const CTPPduACK &pdu)
{
    Acknowledge(pdu.number);
    if (pdu.ackOnly)
        return;
    std::size_t resent = 0;
    for (auto sent = waiting.begin(); sent != waiting.end() && resent < resentAtOnce; ++sent)
        resent += SendAgain(*sent);
}

void CUdpSendBuffer::Ack(const CTPPduNACK &pdu)
{
    const std::vector<std::uint32_t> missing = pdu.missing();
    if (missing.empty())
        return;
    Acknowledge(missing.front());
    std::size_t resent = 0;
    for (std::uint32_t number : missing) {
        const std::size_t place = waiting.empty() ? 0 : number - waiting.front().number;
        if (place >= waiting.size())
            UC_LOG(Info, "CUdpSendBuffer::Ack,get wrong sn=" << number << ", current sn=" << nextNumber);
        else if (resent < resentAtOnce)
            resent += SendAgain(waiting[place]);
    }
}

void CUdpSendBuffer::StartTimer()
{
    resendTimer.Schedule(1s, 0, [this] { OnTimer(); });
}

void CUdpSendBuffer::OnTimer()
{
    const std::uint32_t now = GetTickCount();
    if (now - lastProgress < m_dwResendInterval)
        return;
    std::size_t resent = 0;
    int count = 0;
    for (Sent &sent : waiting) {
        if (now - sent.time < m_dwResendInterval || count++ == resentPerTick || resent >= resentAtOnce)
            return;
        resent += SendAgain(sent);
    }
}
