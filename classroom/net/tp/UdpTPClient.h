#pragma once

#include "classroom/net/tp/TPUdpBase.h"

/// The client's end of a TP connection over UDP. It repeats its request until the server answers.
class CUdpTPClient final : public CTPUdpBase
{
public:
    CUdpTPClient(CSmartPointer<ITransport> transport, std::string multicastId)
        : CTPUdpBase(std::move(transport), std::move(multicastId))
    {
    }

private:
    void StartHandShake() override;
    void StopTimers() override;
    bool OnPdu(CTPPdu &pdu) override;
    void SendConnReq();

    int requests = 0;
    CTimerWrapper handShakeTimer;
};
