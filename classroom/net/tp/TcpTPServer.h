#pragma once

#include "classroom/net/tp/TPTcpBase.h"

/// The server's end of a TP connection over TCP.
class CTcpTPServer final : public CTPTcpBase
{
public:
    explicit CTcpTPServer(CSmartPointer<ITransport> transport) : CTPTcpBase(std::move(transport), {}) {}

private:
    bool OnPdu(CTPPdu &pdu) override;
};
