#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/link/FakeAnswers.h"
#include "classroom/conference/link/IArmTransport.h"

#include <deque>

/// Takes a transport's place and answers by itself, twice a second, so that a conference can be joined without a
/// server.
class CFakeSvr final : public IArmTransport
{
public:
    CFakeSvr(IArmTransportSink &net, bool bCmd);

    int Connect(const CNetAddress &, const std::string &) override { return UC_OK; }
    int SendData(const CDataPackage &package, std::uint32_t flags) override;

private:
    void OnReleased() override;
    void OnTimer();
    /// False when nothing more is to be answered in this tick.
    bool OnRecvData(CDataPackage package);
    void Deliver(CDataPackage package);

    IArmTransportSink &net;
    const bool bCmd;
    bool ready = false;
    std::deque<CDataPackage> commands, echoes;
    FakeAnswers answers;
    CTimerWrapper timer;
};
