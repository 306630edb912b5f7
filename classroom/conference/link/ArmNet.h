#pragma once

#include "classroom/conference/link/IArmTransport.h"
#include "classroom/conference/link/SendQueue.h"

class IArmNetSink
{
public:
    /// A transport has connected, with result 0, or could not.
    virtual void OnTransportReady(int result, bool bCmd) = 0;
    virtual void OnTransportOver(int reason, bool bCmd) = 0;
    virtual void OnReceive(CDataPackage &package, bool bCmd) = 0;
    virtual void OnSend(bool bCmd) = 0;

protected:
    ~IArmNetSink() = default;
};

/// The command and the data transport of a conference, and which of them carries what. The last release closes both,
/// and the sink hears no more.
class CArmNet final : public CReferenceControlTimerDeleteT<>, public IArmTransportSink
{
public:
    /// With `longLifetime`, voice may be late for five seconds.
    CArmNet(std::string confId, IArmNetSink &sink, bool longLifetime);

    /// At "127.0.0.1" the local answering server takes a transport's place.
    int CreateCmdTransport(const CNetAddress &address, const std::string &otherAddress = {});
    int CreateDataTransport(const CNetAddress &address, const std::string &otherAddress = {});
    /// In place of creating one.
    void UseTransport(bool bCmd, CSmartPointer<IArmTransport> transport) { Slot(bCmd) = std::move(transport); }

    int SendData(const CDataPackage &package, std::uint32_t flags);
    void ClearQueues();
    void SetSpeakerChannelNum(std::uint32_t number);
    /// Over TCP, voice then travels with the commands.
    void SetNoPaceList(bool on);

    [[nodiscard]] bool IsLocal() const { return local; }
    [[nodiscard]] bool IsUDP(bool bCmd) const { return bCmd ? m_cmd_transport && cmdUdp : m_data_transport && dataUdp; }
    [[nodiscard]] std::uint32_t GetRTT() const { return m_cmd_transport ? m_cmd_transport->GetRTT() : 0; }
    [[nodiscard]] bool IsCmdAlive() const { return m_cmd_transport && m_cmd_transport->IsAlive(); }
    std::uint64_t TakeSentBytes();

    void OnTransportReady(int result, bool bCmd, bool bUDP) override;
    void OnTransportOver(int reason, bool bCmd) override;
    void OnReceive(CDataPackage &package, bool bCmd) override;
    void OnSend(bool bCmd) override;

private:
    void OnReleased() override;
    CSmartPointer<IArmTransport> &Slot(bool bCmd) { return bCmd ? m_cmd_transport : m_data_transport; }
    void ForBoth(std::invocable<IArmTransport &> auto act);
    int CreateTransport(bool bCmd, const CNetAddress &address, const std::string &otherAddress);
    int SendApart(const CDataPackage &package, std::uint32_t flags);
    int SendOnCmd(const CDataPackage &package, std::uint32_t flags);
    int SendOnData(const CDataPackage &package, std::uint32_t flags);

    const std::string confId;
    IArmNetSink *m_pSink;
    const bool longLifetime;
    CSmartPointer<IArmTransport> m_cmd_transport, m_data_transport;
    bool local = false;
    bool m_bNoPaceList = false;
    bool cmdUdp = false, dataUdp = false;
    bool m_bAVInSingleTansport = true; // until the data transport turns out to be TCP
    SendQueue pending;                 // for a data transport that is not there yet
};
