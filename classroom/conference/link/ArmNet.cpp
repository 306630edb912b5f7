#include "classroom/conference/link/ArmNet.h"

#include "classroom/conference/link/ArmTransport.h"
#include "classroom/conference/link/FakeSvr.h"

CArmNet::CArmNet(std::string confId, IArmNetSink &sink, bool longLifetime)
    : confId(std::move(confId)), m_pSink(&sink), longLifetime(longLifetime)
{
}

void CArmNet::OnReleased()
{
    UC_LOG(Info, "CNet::~CNet this=" << this);
    m_pSink = nullptr;
    m_cmd_transport.reset();
    m_data_transport.reset();
}

void CArmNet::ForBoth(std::invocable<IArmTransport &> auto act)
{
    for (IArmTransport *transport : {m_cmd_transport.get(), m_data_transport.get()})
        if (transport)
            act(*transport);
}

int CArmNet::CreateCmdTransport(const CNetAddress &address, const std::string &otherAddress)
{
    UC_LOG(Info, "CNet::CreateCmdTransport, addr=" << address.ToString() << " this=" << this);
    UC_CHECK(!m_cmd_transport, UC_ERROR_NOT_AVAILABLE);
    return CreateTransport(true, address, otherAddress);
}

int CArmNet::CreateDataTransport(const CNetAddress &address, const std::string &otherAddress)
{
    UC_LOG(Info, "CNet::CreateDataTransport,strOtherAddress=" << otherAddress << " this=" << this);
    UC_CHECK(!m_data_transport, UC_ERROR_NOT_AVAILABLE);
    return CreateTransport(false, address, otherAddress);
}

int CArmNet::CreateTransport(bool bCmd, const CNetAddress &address, const std::string &otherAddress)
{
    if (address.GetHost() == "127.0.0.1") {
        local |= bCmd;
        Slot(bCmd) = new CFakeSvr(*this, bCmd);
    } else {
        Slot(bCmd) = new CArmTransport(*this, bCmd, confId, longLifetime);
    }
    return Slot(bCmd)->Connect(address, otherAddress);
}

int CArmNet::SendData(const CDataPackage &package, std::uint32_t flags)
{
    if (flags == KIND_BIND)
        return m_data_transport ? m_data_transport->SendData(package, KIND_COMMAND) : int(UC_ERROR_NOT_AVAILABLE);
    if (!m_bAVInSingleTansport)
        return SendApart(package, flags);
    const bool isMedia =
        IsOtherMedia(flags) || KindOf(flags) == KIND_BIND || (IsVoice(flags) && !(flags & FLAG_RELIABLE));
    return isMedia ? SendOnData(package, flags) : SendOnCmd(package, flags);
}

// Over TCP, voice has the data transport to itself, and the other media hold back while it is blocked.
int CArmNet::SendApart(const CDataPackage &package, std::uint32_t flags)
{
    if (IsVoice(flags))
        return m_bNoPaceList ? SendOnCmd(package, KIND_COMMAND) : SendOnData(package, flags);
    if (IsCommand(flags) || IsForced(flags))
        return SendOnCmd(package, (flags & 0xff00) | KIND_COMMAND);
    if (m_data_transport && m_data_transport->IsWritable())
        return SendOnCmd(package, flags);
    UC_LOG(Warn, "CArmNet::SendData, can't send data for data transport in wrong status this=" << this);
    return UC_ERROR_NOT_AVAILABLE;
}

int CArmNet::SendOnCmd(const CDataPackage &package, std::uint32_t flags)
{
    return m_cmd_transport ? m_cmd_transport->SendData(package, flags) : int(UC_ERROR_NOT_AVAILABLE);
}

int CArmNet::SendOnData(const CDataPackage &package, std::uint32_t flags)
{
    if (m_data_transport)
        return m_data_transport->SendData(package, flags);
    return IsForced(flags) ? pending.Push(package, flags) : int(UC_ERROR_FAILURE);
}

void CArmNet::ClearQueues()
{
    ForBoth([](IArmTransport &transport) { transport.ClearQueues(); });
}

void CArmNet::SetSpeakerChannelNum(std::uint32_t number)
{
    ForBoth([&](IArmTransport &transport) { transport.reliableVoice = number < 2; });
}

void CArmNet::SetNoPaceList(bool on)
{
    m_bNoPaceList = on;
    if (!on)
        ClearQueues();
    else if (m_cmd_transport && !m_bAVInSingleTansport)
        m_cmd_transport->SetBW(UINT32_MAX);
}

std::uint64_t CArmNet::TakeSentBytes()
{
    std::uint64_t bytes = 0;
    ForBoth([&](IArmTransport &transport) { bytes += transport.TakeSentBytes(); });
    return bytes;
}

void CArmNet::OnTransportReady(int result, bool bCmd, bool bUDP)
{
    if (!m_pSink)
        return;
    if (bCmd)
        cmdUdp = bUDP;
    else
        dataUdp = bUDP;
    if (result != UC_OK)
        Slot(bCmd).reset();
    else if (!bCmd && !bUDP)
        m_bAVInSingleTansport = false;
    UC_LOG(Info,
           "CNet::OnTransportReady, nResult=" << result << ",bCmd=" << bCmd << ",bUDP=" << bUDP
                                              << ",m_bAVInSingleTansport=" << m_bAVInSingleTansport
                                              << " this=" << this);
    // The sink comes first: its request to bind must lead the way.
    m_pSink->OnTransportReady(result, bCmd);
    for (; !bCmd && m_data_transport && !pending.empty(); pending.Erase(0))
        if (const int refusal = m_data_transport->SendData(pending.front().package, pending.front().flags))
            UC_LOG(Warn, "CNet::OnTransportReady, a kept package is refused, rv=" << refusal << " this=" << this);
}

void CArmNet::OnTransportOver(int reason, bool bCmd)
{
    UC_LOG(Info, "CNet::OnTransportOver, bCmd=" << bCmd << ", nReason=" << reason << " this=" << this);
    const auto command = m_cmd_transport;
    if (bCmd)
        m_cmd_transport.reset();
    m_data_transport.reset();
    if (m_pSink)
        m_pSink->OnTransportOver(reason, bCmd);
    if (command) // what it still holds may be said again after the rejoin, and must not arrive as well
        command->Disconnect(UC_ERROR_NETWORK);
}

void CArmNet::OnReceive(CDataPackage &package, bool bCmd)
{
    if (m_pSink)
        m_pSink->OnReceive(package, bCmd);
}

void CArmNet::OnSend(bool bCmd)
{
    if (m_pSink)
        m_pSink->OnSend(bCmd);
    // The media that held back for the data transport travel with the commands.
    if (m_pSink && !bCmd && !m_bNoPaceList)
        m_pSink->OnSend(true);
}
