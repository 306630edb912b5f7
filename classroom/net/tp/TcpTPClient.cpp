#include "classroom/net/tp/TcpTPClient.h"

#include "classroom/base/LogWrapper.h"

void CTcpTPClient::StartHandShake()
{
    if (!m_multicastId.empty() && std::uint8_t(m_multicastId.front()) < 0x20) {
        UC_LOG(Error, "CTcpTPClient::StartHandShake, the channel identifier is refused, this=" << this);
        return Close(UC_ERROR_INVALID_ARGUMENT, UC_ERROR_INVALID_ARGUMENT);
    }
    requestTime = GetTickCount();
    Send(CTPPduConnReq{.payload = CDataPackage(m_multicastId)});
}

bool CTcpTPClient::OnPdu(CTPPdu &pdu)
{
    if (pdu.index() != TP_PDU_CONN_RESP)
        return CTPTcpBase::OnPdu(pdu);
    if (m_status == Status::Connecting)
        m_dwCurrentRTT = GetTickCount() - requestTime;
    FinishHandShake();
    return true;
}
