#include "classroom/net/tp/TPTcpBase.h"

#include "classroom/base/LogWrapper.h"

#include <cstdlib>

namespace {

// An answer that took much longer than usual tells what had arrived some time ago, not now.
constexpr int usualRTT = 50;

// A peer that asks and does not read would fill the memory with answers.
constexpr int mostWaitingUnits = 64;

} // namespace

int CTPTcpBase::SendData(CDataPackage &package)
{
    if (m_status != Status::Open)
        return UC_ERROR_WRONG_STATE;
    if (const int refusal = GetSendLimits().Check(package.GetPackageLength(), SEND_PLAIN))
        return refusal;
    if (const int result = Flush(); result != UC_OK || package.empty())
        return result;
    // A copy, because it may have to wait for longer than the caller's bytes are there.
    SendUnit(EncodeData(package));
    package = CDataPackage();
    return UC_OK;
}

int CTPTcpBase::SendUnit(CDataPackage unit)
{
    if (m_sendData.empty())
        m_waitingUnits = 0;
    if (m_waitingUnits < mostWaitingUnits) {
        ++m_waitingUnits;
        m_sendData.Append(std::move(unit));
    }
    return Flush();
}

int CTPTcpBase::Flush()
{
    const std::size_t waiting = m_sendData.GetPackageLength();
    if (waiting == 0)
        return UC_OK;
    const int result = m_transport->SendData(m_sendData);
    m_totalSent += std::uint32_t(waiting - m_sendData.GetPackageLength());
    m_lastSendTime = GetTickCount();
    m_sendData.DropReadBlocks();
    return result;
}

void CTPTcpBase::SendDisconn(int reason)
{
    if (m_status == Status::Open)
        Send(CTPPduDisconnReq{std::uint32_t(reason)});
}

void CTPTcpBase::OnSend(ITransport &)
{
    if (Flush() == UC_OK && m_status == Status::Open && m_sink)
        m_sink->OnSend(*this);
}

void CTPTcpBase::OnRecvRTT2(std::uint32_t rtt, std::uint32_t receivedByPeer)
{
    if (std::abs(std::int64_t(rtt) - m_dwCurrentRTT) <= usualRTT)
        m_loss.Evaluate(m_totalSent, receivedByPeer);
    else
        m_loss.BeginInterval(m_totalSent, receivedByPeer);
}
