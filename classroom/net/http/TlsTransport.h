#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Transport.h"

#include <openssl/ssl.h>

#include <functional>

/// The client's side of TLS over another transport, on that transport's thread. The peer must show a certificate for
/// its host that this system trusts.
class CTlsTransport final : public CReferenceControlTimerDeleteT<ITransport>, private ITransportSink
{
public:
    CTlsTransport(CSmartPointer<ITransport> transport, const std::string &host);

    /// Comes before Open. `done` is called once, later, unless Disconnect comes first.
    using Done = std::function<void(int result)>;
    void Handshake(Done done);

    int Open(ITransportSink &sink) override;
    [[nodiscard]] ITransportSink *GetSink() const override { return sink; }
    int SendData(CDataPackage &package) override;
    int SetOption(int option, const TransportValue &value) override { return transport->SetOption(option, value); }
    int GetOption(int option, TransportValue &value) override { return transport->GetOption(option, value); }
    int Disconnect(int reason) override;

private:
    void OnReleased() override { Disconnect(UC_OK); }
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override;
    void OnDisconnect(int reason, ITransport &) override;

    void ContinueHandshake();
    void ReadPlain();
    /// Sends what TLS has written, as far as the transport takes it.
    int Flush();
    void Fail(const char *where);

    const CSmartPointer<ITransport> transport;
    const std::unique_ptr<SSL, decltype(&SSL_free)> tls;
    Done done; // while the handshake lasts
    ITransportSink *sink = nullptr;
    CDataPackage wire; // encrypted, and still to be sent
    bool cannotSend = false;
};
