#include "classroom/conference/link/FakeSvr.h"

using namespace std::chrono_literals;

CFakeSvr::CFakeSvr(IArmTransportSink &net, bool bCmd) : net(net), bCmd(bCmd)
{
    UC_LOG(Info, "CFakeSvr::CFakeSvr this=" << this);
    timer.Schedule(500ms, 0, [this] { OnTimer(); });
}

void CFakeSvr::OnReleased()
{
    UC_LOG(Info, "CFakeSvr::~CFakeSvr this=" << this);
    timer.Cancel();
}

int CFakeSvr::SendData(const CDataPackage &package, std::uint32_t flags)
{
    if (flags & FLAG_TO_SELF_TOO)
        echoes.push_back(package);
    else if (IsCommand(flags))
        commands.push_back(package);
    return UC_OK;
}

void CFakeSvr::OnTimer()
{
    if (!std::exchange(ready, true))
        net.OnTransportReady(UC_OK, bCmd, false);
    while (!commands.empty()) {
        CDataPackage command = std::move(commands.front());
        commands.pop_front();
        if (!OnRecvData(std::move(command)))
            return;
    }
    for (CDataPackage &echo : std::exchange(echoes, {}))
        Deliver(std::move(echo));
}

bool CFakeSvr::OnRecvData(CDataPackage package)
{
    CUcPduBase request;
    if (const int result = CUcPduBase::DecodePdu(package, request)) {
        UC_LOG(Warn, "CFakeSvr::OnRecvData, can't decode the data,rv =" << result << " this=" << this);
        return true;
    }
    for (const CUcPduBase &answer : answers.Answer(request))
        if (CDataPackage encoded; Encode(answer.View(), encoded) == UC_OK)
            Deliver(std::move(encoded));
    return !request.As<CUcSvrLeaveConfRqst>();
}

void CFakeSvr::Deliver(CDataPackage package)
{
    if (IsReferenced())
        net.OnReceive(package, true);
}
