#pragma once

#include "classroom/net/tp/TPTcpBase.h"

/// The client's end of a TP connection over TCP.
class CTcpTPClient final : public CTPTcpBase
{
public:
    CTcpTPClient(CSmartPointer<ITransport> transport, std::string multicastId)
        : CTPTcpBase(std::move(transport), std::move(multicastId))
    {
    }

private:
    void StartHandShake() override;
    bool OnPdu(CTPPdu &pdu) override;

    std::uint32_t requestTime = 0;
};
