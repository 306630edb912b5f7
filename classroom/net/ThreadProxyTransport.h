#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Transport.h"

#include <memory>

/// Lets one thread use a transport that lives on a network thread: calls go there as messages, and what the transport
/// reports comes back the same way. It belongs to its user's thread, and pauses the transport while that falls behind.
class CThreadProxyTransport final : public CReferenceControlTimerDeleteT<ITransport>
{
public:
    /// To be called on the transport's thread. Null when the transport does not open; `result` tells why.
    [[nodiscard]] static CSmartPointer<CThreadProxyTransport> Make(CSmartPointer<ITransport> transport,
                                                                   std::shared_ptr<CThreadWrapper> user, int &result);

    int Open(ITransportSink &sink) override;
    [[nodiscard]] ITransportSink *GetSink() const override { return sink; }
    int SendData(CDataPackage &package) override { return SendDataByUDP(package, SEND_PLAIN, 0, 0); }
    int SendDataByUDP(CDataPackage &package, unsigned mode, int lifetime, std::uint8_t channel) override;
    [[nodiscard]] SendLimits GetSendLimits() const override { return limits; }
    /// These two wait for the network thread, which itself waits for nothing, unless the answer is known here.
    int SetOption(int option, const TransportValue &value) override;
    int GetOption(int option, TransportValue &value) override;
    int Disconnect(int reason) override;

private:
    class Far;

    explicit CThreadProxyTransport(std::shared_ptr<Far> other);
    ~CThreadProxyTransport() override { Disconnect(0); }
    std::shared_ptr<CThreadWrapper> GetLastThread() const override { return user; }
    void OnReleased() override;

    const std::shared_ptr<CThreadWrapper> user;
    ITransportSink *sink = nullptr;
    SendLimits limits;
    std::shared_ptr<Far> far; // none once it is disconnected
};
