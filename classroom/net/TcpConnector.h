#pragma once

#include "classroom/base/Reactor.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/IPCSap.h"
#include "classroom/net/SocketConnector.h"

#include <list>

/// One of a host's addresses may be dead, and the system would wait for it for minutes. So each next one has its turn a
/// moment after the last, and the first connection is taken.
class CTcpConnector final : public CSocketConnector
{
public:
    CTcpConnector() : CSocketConnector(UC_ERROR_CONNECT_FAILED) {}

    void CancelConnect() override;

private:
    struct Attempt final : IEventHandler {
        Attempt(CTcpConnector &owner, int family) : owner(owner), socket(CIPCSap::Open(family, SOCK_STREAM)) {}
        ~Attempt() { owner.thread->GetReactor()->RemoveHandler(*this); }

        [[nodiscard]] int GetHandle() const override { return socket.GetHandle(); }
        bool OnOutput() override
        {
            owner.OnOver(*this);
            return true;
        }

        CTcpConnector &owner;
        CIPCSap socket;
    };

    ~CTcpConnector() override = default;

    void Connect(const SocketAddress &address) override;
    [[nodiscard]] bool IsTrying() const override { return !attempts.empty(); }
    void OnOver(Attempt &attempt);
    void Drop(const Attempt &attempt);

    std::shared_ptr<CThreadWrapper> thread = CThreadManager::GetCurrentThread();
    std::list<Attempt> attempts;
    CTimerWrapper nextTurn;
};
