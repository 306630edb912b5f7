#include "classroom/net/tp/TcpTPServer.h"

bool CTcpTPServer::OnPdu(CTPPdu &pdu)
{
    const auto *request = std::get_if<CTPPduConnReq>(&pdu);
    if (!request)
        return CTPTcpBase::OnPdu(pdu);
    if (m_status != Status::Connecting)
        return false;
    m_multicastId = request->payload.FlattenPackage();
    Send(CTPPduConnResp());
    FinishHandShake();
    return true;
}
