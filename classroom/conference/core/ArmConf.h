#pragma once

#include "classroom/conference/core/RoomTable.h"
#include "classroom/conference/core/ServerChoice.h"
#include "classroom/conference/core/TimeSync.h"

/// The life of a conference: Init, Ping, Join, Leave, and every way in which it is lost or moved. After a loss, Ping
/// and Join begin again. After the own leave, or when the server has ended it, the sink is dropped and the object is
/// spent. The last release ends everything without a word.
class CArmConf final : public CReferenceControlTimerDeleteT<>,
                       public IArmNetSink,
                       private IChannelCallback,
                       private ServerChoice::Owner
{
public:
    int Init(IGCCSink *sink, const ConfParam &param, const std::vector<IDCEntry> &idcs);
    int Ping(bool bHost);
    void StopPing() { server.StopPing(); }
    int Join(const std::vector<ResourceItem> &confResources, const std::vector<ResourceItem> &roomResources,
             const CUserInfo *own);
    /// With a reason other than 0 the server is not asked. `bClose` ends the conference for all.
    int Leave(std::uint32_t dwReason, bool bClose);
    /// Goes over to another data centre of the list.
    int SetISPNet(std::uint32_t ispCode, const std::string &idcId);

    int CreateRoom(const std::vector<ResourceItem> &resources) { return rooms.CreateRoom(resources); }
    int DestroyRoom(std::uint32_t roomId) { return rooms.DestroyRoom(roomId); }
    /// Null when there is none of that id.
    [[nodiscard]] CSmartPointer<CArmRoom> GetRoom(std::uint32_t roomId) const { return rooms.GetRoom(roomId); }

    int SetOpt(int option, std::uint32_t value);
    int GetOpt(int option, std::uint32_t &value);
    [[nodiscard]] ConfStatus GetStatus() const { return m_status; }
    [[nodiscard]] const ServerChoice &GetServer() const { return server; }

    void OnTransportReady(int result, bool bCmd) override;
    void OnTransportOver(int reason, bool bCmd) override;
    void OnReceive(CDataPackage &package, bool bCmd) override;
    void OnSend(bool) override { conference->OnSend(); }

private:
    void OnReleased() override;
    void OnServerChosen(int result) override;
    void OnServerMoved() override;
    void OnChannelData(const CUcPduBase &pdu) override;

    void SendJoinRequest();
    void Accept(const CUcSvrJoinConfRspn &answer);
    void DetectFailover(const std::vector<ResourceItem> &roomResources);
    void CreateDataTransport(const std::string &otherAddress);
    void OnDataTransportFailed();

    /// The ways out. Each settles the status before anybody is told, who may then begin anew or release the conference.
    void DropNet(ConfStatus status);
    void FailJoin(ConfStatus status, CUcSvrJoinConfRspn answer);
    void Lose(ConfStatus status, std::uint32_t result, std::uint32_t second,
              std::optional<std::uint32_t> forRooms = {});
    void End(ConfStatus status, std::uint32_t result, std::uint32_t reason);

    void Handle(const CUcSvrJoinConfRspn &answer);
    void Handle(const CUcSvrBindDataChannRspn &answer);
    void Handle(const CUcSvrLeaveConfRspn &answer);
    void Handle(const CUcSvrConfCloseNotify &notice);
    void Handle(const CUcUserReconnectNotify &instruction);
    void Handle(const CUcSvrRealtimeStampSyncSet &answer) { time.Handle(answer); }
    void Handle(const CUcSvrMcuJoinChannRspn &answer);
    void Handle(const CUcSvrMcuLeaveChannRspn &answer);
    void Handle(const CUcSvrMcuBWReport &report);

    const std::shared_ptr<ConferenceState> conference = std::make_shared<ConferenceState>();
    ConfStatus &m_status = conference->m_status;
    CSmartPointer<CArmNet> &m_net = conference->m_net;
    ConfParam &m_param = conference->m_param;
    IGCCSink *m_pSink = nullptr;
    bool spent = false;
    ServerChoice server{*conference, *this};
    RoomTable rooms{conference, m_pSink};
    TimeSync time{*conference};

    std::vector<ResourceItem> confResources, roomResources; // to join with
    std::uint32_t confChannelId = 0;
    std::optional<std::uint32_t> lasttoken;
    int dataAttempts = 0;
    bool udpWorks = true;
    bool m_bNoPaceList = false;
    CTimerWrapper timer; // for the join answer, the next data transport or the leave answer, as the status has it
};
