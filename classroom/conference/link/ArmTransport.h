#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/link/IArmTransport.h"
#include "classroom/conference/link/SendQueue.h"
#include "classroom/net/Connector.h"
#include "media/LostPath.h"

/// A connection to a conference server. While it is blocked, commands and voice wait here, and other media is refused.
class CArmTransport final : public IArmTransport, public IAcceptorConnectorSink, private ITransportSink
{
public:
    CArmTransport(IArmTransportSink &net, bool bCmd, std::string confId, bool longLifetime);

    int Connect(const CNetAddress &address, const std::string &otherAddress) override;
    int SendData(const CDataPackage &package, std::uint32_t flags) override;
    void Disconnect(int reason) override;
    [[nodiscard]] bool IsWritable() const override { return writable; }
    [[nodiscard]] bool HasSaved(bool bCmd) const override { return !(bCmd ? commands : voice).empty(); }
    void ClearQueues() override { commands = voice = {}; }
    int GetOption(std::uint32_t &value, bool selector) override;
    int SetBW(std::uint32_t bandwidth) override;
    [[nodiscard]] std::uint32_t GetRTT() const override;
    [[nodiscard]] bool IsAlive() const override;
    std::uint64_t TakeSentBytes() override { return std::exchange(sentBytes, 0); }

    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override;

private:
    void OnReleased() override;
    void OnReceive(CDataPackage &package, ITransport &) override { net.OnReceive(package, m_bCmd); }
    void OnSend(ITransport &) override;
    void OnDisconnect(int reason, ITransport &) override;

    void SetUp();
    void Watch();
    [[nodiscard]] unsigned ModeOf(std::uint32_t flags) const;
    int Transmit(CDataPackage package, std::uint32_t flags);
    int Drain(SendQueue &queue);
    int SaveVoiPPackage(const CDataPackage &package, std::uint32_t flags);

    IArmTransportSink &net;
    const bool m_bCmd;
    const std::string confId;
    const int voiceLifetime; // milliseconds
    CSmartPointer<IConnector> connector;
    CSmartPointer<ITransport> connection;
    std::optional<CNetAddress> local;
    int handle = -1; // of the connection's socket, which closes it
    StuckLink link;
    CTimerWrapper watchTimer;
    bool udp = false;
    bool writable = false;
    std::uint32_t blockedAt = 0;
    SendQueue commands, voice;
    std::uint64_t sentBytes = 0;
    std::uint32_t m_nDiscardVoIPNum = 0;
    std::size_t m_nDropIndex = 0;
};
