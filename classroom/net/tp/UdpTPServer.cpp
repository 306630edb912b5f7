#include "classroom/net/tp/UdpTPServer.h"

bool CUdpTPServer::OnPdu(CTPPdu &pdu)
{
    if (const auto *request = std::get_if<CTPPduConnReq>(&pdu)) {
        m_multicastId = request->payload.FlattenPackage();
        m_answered = true;
        Send(CTPPduConnResp());
        return true;
    }
    if (m_answered && pdu.index() != TP_PDU_DISCONN_REQ)
        FinishHandShake();
    return CTPUdpBase::OnPdu(pdu);
}
