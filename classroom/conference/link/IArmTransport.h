#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/conference/link/SendFlags.h"
#include "classroom/net/NetAddress.h"

/// `bCmd` tells the command transport from the data transport.
class IArmTransportSink
{
public:
    virtual void OnTransportReady(int result, bool bCmd, bool bUDP) = 0;
    virtual void OnTransportOver(int reason, bool bCmd) = 0;
    virtual void OnReceive(CDataPackage &package, bool bCmd) = 0;
    virtual void OnSend(bool bCmd) = 0;

protected:
    ~IArmTransportSink() = default;
};

/// One of the two connections of a conference. Its sink hears nothing after the last release.
class IArmTransport : public CReferenceControlTimerDeleteT<>
{
public:
    /// The other address, if any, is tried with reliable UDP.
    virtual int Connect(const CNetAddress &address, const std::string &otherAddress) = 0;
    virtual int SendData(const CDataPackage &package, std::uint32_t flags) = 0;
    /// As ITransport::Disconnect.
    virtual void Disconnect(int /*reason*/) {}

    /// What follows is of no concern to a transport without a network.
    [[nodiscard]] virtual bool IsWritable() const { return true; }
    [[nodiscard]] virtual bool HasSaved(bool /*bCmd*/) const { return false; }
    virtual void ClearQueues() {}
    virtual int GetOption(std::uint32_t & /*value*/, bool /*selector*/) { return UC_OK; }
    virtual int SetBW(std::uint32_t /*bandwidth*/) { return UC_OK; }
    [[nodiscard]] virtual std::uint32_t GetRTT() const { return 0; }
    [[nodiscard]] virtual bool IsAlive() const { return true; }
    /// The bytes sent since the last call.
    virtual std::uint64_t TakeSentBytes() { return 0; }

    /// Otherwise voice over UDP is given up once it is stale.
    bool reliableVoice = true;
};
