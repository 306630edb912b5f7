#pragma once

#include "classroom/base/Reactor.h"
#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/IPCSap.h"
#include "classroom/net/Transport.h"

/// A transport over one socket. It lives on the network thread whose reactor watches the socket.
class CTransportBase : public CReferenceControlTimerDeleteT<ITransport>, protected IEventHandler
{
public:
    int Open(ITransportSink &sink) override;
    [[nodiscard]] ITransportSink *GetSink() const override { return sink; }
    int SetOption(int option, const TransportValue &value) override;
    int GetOption(int option, TransportValue &value) override;
    int Disconnect(int reason) override;

protected:
    /// Takes over a connected socket on the calling thread.
    CTransportBase(CIPCSap socket, CNetAddress peer);
    ~CTransportBase() override { CTransportBase::Close(); }

    /// Hands the package's first bytes to the socket, as many as go at once. An error is reported to the sink too, but
    /// not from inside this call.
    int Send(const CDataPackage &package, std::size_t &sent);
    /// Reads once and tells the sink: the number of bytes, or -1 with errno.
    ssize_t Receive();
    /// Whether the transport goes on after this error of its socket.
    virtual bool IsPassing(int /*error*/) const { return false; }

    int GetHandle() const override { return socket.GetHandle(); }
    bool OnOutput() override;
    void OnClose() override;
    virtual void Close();

    CIPCSap socket;
    /// A send was refused, so that the next one has to wait for room.
    bool cannotSend = false;
    bool paused = false;

private:
    virtual int GetType() const = 0;
    void OnReleased() override { Disconnect(0); }

    int Watch();
    void Unwatch();
    bool IsAlive() const;
    int Bind(BindThread &request);
    void ReleaseLoad();

    std::shared_ptr<CThreadWrapper> thread;
    CNetAddress peer;
    ITransportSink *sink = nullptr;
    bool wantsRoom = false;
    std::optional<std::string> load; // the group that this transport is counted for
    CTimerWrapper failure;
};
