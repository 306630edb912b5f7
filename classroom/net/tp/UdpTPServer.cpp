#include "classroom/net/tp/UdpTPServer.h"

bool CUdpTPServer::OnPdu(CTPPdu &pdu)
{
    if (const auto *request = std::get_if<CTPPduConnReq>(&pdu)) {
        m_multicastId = request->payload.FlattenPackage();
        answered = true;
        Send(CTPPduConnResp());
        return true;
    }
    if (answered && pdu.index() != TP_PDU_DISCONN_REQ)
        FinishHandShake();
    return CTPUdpBase::OnPdu(pdu);
}
