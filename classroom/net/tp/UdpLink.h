#pragma once

#include "classroom/base/DataPackage.h"

/// What the buffers of a TP endpoint over UDP ask of the endpoint.
class IUdpLink
{
public:
    [[nodiscard]] virtual bool IsOpen() const = 0;
    virtual int SendRaw(CDataPackage unit) = 0;
    /// Hands a message up. The upper layer may close the endpoint meanwhile.
    virtual void Deliver(CDataPackage message) = 0;
    virtual void GiveUp(int reason) = 0;

protected:
    ~IUdpLink() = default;
};
