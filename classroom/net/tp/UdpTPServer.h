#pragma once

#include "classroom/net/tp/TPUdpBase.h"

/// The server's end of a TP connection over UDP. A client that has not got the answer to its request gives up when it
/// hears anything else, so the connection stands only once the client has moved on.
class CUdpTPServer final : public CTPUdpBase
{
public:
    explicit CUdpTPServer(CSmartPointer<ITransport> transport) : CTPUdpBase(std::move(transport), {}) {}

private:
    bool OnPdu(CTPPdu &pdu) override;

    bool answered = false;
};
