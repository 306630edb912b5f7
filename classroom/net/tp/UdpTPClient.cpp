#include "classroom/net/tp/UdpTPClient.h"

using namespace std::chrono_literals;

namespace {

constexpr int mostRequests = 51;

} // namespace

void CUdpTPClient::StartHandShake()
{
    handShakeTimer.Schedule(100ms, 0, [this] { SendConnReq(); });
    SendConnReq();
}

void CUdpTPClient::SendConnReq()
{
    if (requests++ == mostRequests)
        return Close(UC_ERROR_CONNECT_FAILED);
    Send(CTPPduConnReq{.payload = CDataPackage(m_multicastId)});
}

void CUdpTPClient::StopTimers()
{
    CTPUdpBase::StopTimers();
    handShakeTimer.Cancel();
}

bool CUdpTPClient::OnPdu(CTPPdu &pdu)
{
    if (pdu.index() != TP_PDU_CONN_RESP)
        return CTPUdpBase::OnPdu(pdu);
    if (m_status != Status::Connecting)
        return true;
    handShakeTimer.Cancel();
    Send(CTPPduRTT<TP_PDU_RTT_REQ>{GetTickCount()});
    FinishHandShake();
    return true;
}
