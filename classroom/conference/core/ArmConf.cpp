#include "classroom/conference/core/ArmConf.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/http/ProxyMgr.h"

#include <ctime>

using namespace std::chrono_literals;

namespace {

constexpr int mostDataAttempts = 3;
constexpr std::uint32_t bindRefused = 258; // a reason to leave

} // namespace

int CArmConf::Init(IGCCSink *pSink, const ConfParam &param, const std::vector<IDCEntry> &idcs)
{
    UC_CHECK(pSink, UC_ERROR_INVALID_ARGUMENT);
    UC_CHECK(m_status <= CONF_INITED, UC_ERROR_NOT_AVAILABLE);
    UC_LOG(Info,
           "CConf::Init, m_strConfID=" << param.m_strConfID << ", userid=" << param.userId << ", alb address="
                                       << MaskUrl(param.albAddress) << ", service=" << param.serviceType
                                       << ", flag=" << param.m_dwConfFlag << ", mainidc=" << param.mainIdc
                                       << ", userrole=" << param.userRole << " this=" << this);
    m_pSink = pSink;
    spent = false;
    m_param = param;
    if (m_param.mainIdc.empty())
        m_param.mainIdc = param.idcId;
    m_status = CONF_INITED;
    conference->blockingChanged = [this](bool blocked) {
        if (m_pSink)
            m_pSink->OnNetworkReport(blocked, true);
    };
    server.Init(idcs);
    return UC_OK;
}

void CArmConf::OnReleased()
{
    UC_LOG(Info, "CConf::~CConf this=" << this);
    m_pSink = nullptr;
    conference->blockingChanged = nullptr;
    DropNet(CONF_NONE);
    rooms.Shutdown();
}

// Finding a server

int CArmConf::Ping(bool bHost)
{
    UC_CHECK(m_status <= CONF_GETSVR && m_status != CONF_NONE && !spent, UC_ERROR_NOT_AVAILABLE);
    return server.Ping(bHost);
}

void CArmConf::OnServerChosen(int result)
{
    if (m_pSink)
        m_pSink->OnPingConfirm(result);
}

void CArmConf::OnServerMoved() { Lose(CONF_PINGING, CONF_RESULT_LOST, 0); }

int CArmConf::SetISPNet(std::uint32_t ispCode, const std::string &idcId)
{
    if (const int result = server.SelectIDC(ispCode, idcId))
        return result == UC_ERROR_ALREADY_EXISTS ? UC_OK : result;
    const bool connected = m_status > CONF_GETSVR;
    server.StartOver();
    if (connected)
        OnTransportOver(UC_ERROR_FAILURE, true);
    return UC_OK;
}

void CArmConf::Handle(const CUcUserReconnectNotify &instruction)
{
    UC_LOG(Info,
           "CArmConf::HandleReconnect,userid=" << instruction.userId << ",type=" << instruction.instruction
                                               << ",idc=" << instruction.text << " this=" << this);
    UC_CHECK(!conference->m_userinfo || conference->m_userinfo->m_dwUserID == instruction.userId, );
    if (server.Follow(instruction))
        OnTransportOver(UC_ERROR_FAILURE, true);
}

// Joining

int CArmConf::Join(const std::vector<ResourceItem> &ofConference, const std::vector<ResourceItem> &ofRoom,
                   const CUserInfo *own)
{
    UC_CHECK(m_status == CONF_GETSVR && !spent, UC_ERROR_NOT_AVAILABLE);
    UC_LOG(Info, "CConf::Join, dwResourceNum=" << ofConference.size() << ", dwDefaultRomResourceNum=" << ofRoom.size());
    server.StopPing();
    m_net = new CArmNet(m_param.m_strConfID, *this, m_param.serviceType == 0 || m_param.serviceType == 9);
    m_net->SetNoPaceList(m_bNoPaceList);
    if (const int result = m_net->CreateCmdTransport(server.GetAddress())) {
        UC_LOG(Error, "CConf::Join, can't create cmd transport this=" << this);
        DropNet(CONF_GETSVR);
        return result;
    }
    m_status = CONF_CONNECTING;
    confResources = ofConference;
    roomResources = ofRoom;
    // The server keeps the token of whoever came first; another token than last time tells of a new beginning.
    roomResources.push_back({RESOURCE_TOKEN, noId, "ConfToken_ID_FOR_failOVER", std::uint32_t(std::time(nullptr))});
    if (own)
        conference->m_userinfo = *own;
    conference->channels.Clear();
    conference->channels.StopHolding();
    return UC_OK;
}

void CArmConf::OnTransportReady(int result, bool bCmd)
{
    UC_LOG(Info, "CConf::OnTransportReady, nResult=" << result << ", bCmd=" << bCmd << ", m_status=" << m_status);
    if (result != UC_OK)
        return bCmd ? FailJoin(CONF_GETSVR, {.result = CONF_RESULT_CANNOT_CONNECT}) : OnDataTransportFailed();
    if (bCmd)
        return SendJoinRequest();
    dataAttempts = 0;
    conference->lastSendFailure.reset();
    conference->SendDirect(CUcSvrBindDataChannRqst{conference->m_nodeID, m_param.m_strConfID}, KIND_BIND);
}

void CArmConf::SendJoinRequest()
{
    m_status = CONF_CMD_READY;
    if (conference->m_bClientRejoin)
        m_param.m_dwConfFlag |= CONF_FLAG_REJOIN;
    CUcSvrJoinConfRqst request{.confId = m_param.m_strConfID,
                               .confName = m_param.name,
                               .password = m_param.password,
                               .siteId = m_param.siteId,
                               .confLicences = m_param.confLicences,
                               .panelists = m_param.panelists,
                               .userId = m_param.userId,
                               .serviceType = m_param.serviceType,
                               .startTime = m_param.startTime,
                               .endTime = m_param.endTime,
                               .confFlag = m_param.m_dwConfFlag,
                               .half = std::uint16_t(m_param.halfWord),
                               .confResources = confResources,
                               .roomResources = roomResources};
    server.FillIn(request);
    if (conference->m_userinfo)
        request.SetUser(*conference->m_userinfo);
    m_status = CONF_JOINING;
    timer.Schedule(30s, 1, [this] { OnTransportOver(UC_ERROR_FAILURE, true); });
    if (const int result = conference->Send(request); result != UC_OK && m_status == CONF_JOINING)
        FailJoin(CONF_GETSVR, {.result = std::uint32_t(result)});
}

void CArmConf::Handle(const CUcSvrJoinConfRspn &answer)
{
    UC_LOG(Info, "CConf::HandleJoinResponse, result=" << answer.result << " this=" << this);
    if (m_status == CONF_LEAVING)
        return;
    timer.Cancel();
    conference->m_bFailover = false;
    if (!IsSuccess(answer.result))
        return FailJoin(CONF_GETSVR, answer);
    Accept(answer);
    if (m_pSink && m_status == CONF_BINDING)
        m_pSink->OnJoinConfirm(answer);
}

void CArmConf::Accept(const CUcSvrJoinConfRspn &answer)
{
    m_status = CONF_JOINED;
    conference->m_bClientRejoin = true;
    conference->m_nodeID = answer.nodeId;
    confChannelId = answer.confChannelId;
    UC_LOG(Info,
           "CConf::HandleJoinResponse, m_nodeID=" << answer.nodeId << ", resource num=" << answer.confResources.size());
    DetectFailover(answer.roomResources);
    conference->channels.StartHolding();

    const bool tryUdp = m_param.tryUdp && udpWorks && dataAttempts < mostDataAttempts && !answer.addresses.empty()
        && !CSingletonT<CProxyManager>::Instance().IsProxyUsed();
    CreateDataTransport(tryUdp ? answer.addresses.front() : "");
    m_status = CONF_BINDING;

    time.Start(answer.confResources, m_net->GetRTT());
    conference->JoinChannel(answer.nodeId, answer.nodeId, {}, *this, false);
    conference->JoinChannels(answer.nodeId, answer.confResources, {"GEN_CONF_DEF_CHANN"}, *this);
    if (m_status == CONF_BINDING)
        rooms.EnterRoot(answer);
}

void CArmConf::DetectFailover(const std::vector<ResourceItem> &resources)
{
    for (const ResourceItem &resource : resources) {
        if (resource.type != RESOURCE_TOKEN)
            continue;
        conference->m_bFailover = lasttoken && lasttoken != resource.id;
        lasttoken = resource.id;
        UC_LOG(Info, "CConf::HandleJoinResponse, m_bFailover=" << conference->m_bFailover << " this=" << this);
    }
}

void CArmConf::CreateDataTransport(const std::string &otherAddress)
{
    ++dataAttempts;
    m_net->CreateDataTransport(server.GetAddress(), otherAddress);
}

void CArmConf::OnDataTransportFailed()
{
    if (m_status == CONF_LEAVING)
        return;
    if (dataAttempts < mostDataAttempts) {
        timer.Schedule(1s, 1, [this] { CreateDataTransport({}); });
        return;
    }
    UC_LOG(Warn,
           "CConf::OnTransportReady,can't create data transport, try number=" << dataAttempts << " this=" << this);
    server.ForgetServer();
    Lose(CONF_INITED, CONF_RESULT_CANNOT_CONNECT, 0);
}

void CArmConf::Handle(const CUcSvrBindDataChannRspn &answer)
{
    // UDP may leave by another address than TCP, and the server takes it for somebody else's.
    if (answer.result != UC_OK && m_status == CONF_BINDING && m_net->IsUDP(false)) {
        m_net->UseTransport(false, nullptr);
        return CreateDataTransport({});
    }
    if (answer.result != UC_OK) {
        UC_LOG(Warn, "CConf::HandleBindDataResponse,can't bind the data this=" << this);
        Leave(bindRefused, false);
        return;
    }
    UC_LOG(Info, "CConf::HandleBindDataResponse, BIND the data transport,m_sttatus=" << m_status << " this=" << this);
    if (m_status != CONF_BINDING)
        return;
    m_status = CONF_OPEN;
    // A send that failed for want of a transport has blocked none, so none would tell that the way is free.
    conference->OnSend();
}

// Leaving and losing

int CArmConf::Leave(std::uint32_t dwReason, bool bClose)
{
    UC_LOG(Info, "CConf::Leave, m_status=" << m_status << ", bClose=" << bClose << ", dwReason=" << dwReason);
    if (dwReason != 0) {
        server.StopPing();
        const bool connected = m_status > CONF_GETSVR;
        OnTransportOver(UC_ERROR_FAILURE, true);
        if (!connected || m_status == CONF_INITED) // unless the sink has begun anew
            m_status = CONF_NONE;
    } else if (m_status <= CONF_GETSVR) {
        server.StopPing();
        return UC_ERROR_NOT_AVAILABLE;
    } else if (m_status <= CONF_JOINING) {
        DropNet(CONF_GETSVR);
    } else if (m_status != CONF_LEAVING) {
        m_status = CONF_LEAVING;
        timer.Schedule(3s, 1, [this] { End(CONF_INITED, UC_OK, 0); });
        m_net->ClearQueues();
        conference->SendDirect(CUcSvrLeaveConfRqst{conference->m_nodeID, confChannelId, 0, bClose});
    }
    return UC_OK;
}

void CArmConf::OnTransportOver(int reason, bool bCmd)
{
    UC_LOG(Warn, "CConf::OnTransportOver, bCmd=" << bCmd << ", nReason=" << reason << ", m_status=" << m_status);
    // UDP has lost something for good, or fell silent while TCP lived. When both did, the whole line was away.
    const bool isSilent = !bCmd && (reason == UC_ERROR_CONNECT_FAILED || reason == UC_ERROR_TIMED_OUT);
    if (reason == UC_ERROR_DATA_LOST || (isSilent && m_net && m_net->IsCmdAlive()))
        udpWorks = false;
    if (m_status == CONF_LEAVING) {
        End(CONF_INITED, UC_OK, 0);
    } else if (m_status >= CONF_BINDING) {
        server.ForgetServer();
        Lose(CONF_INITED, CONF_RESULT_LOST, conference->m_nodeID);
    } else if (m_status >= CONF_CONNECTING) {
        FailJoin(CONF_INITED, {.result = CONF_RESULT_LOST});
    }
}

void CArmConf::Handle(const CUcSvrLeaveConfRspn &answer)
{
    if (answer.nodeId != conference->m_nodeID)
        return;
    UC_LOG(Info, "CConf::HandleLeaveConfirm, result=" << answer.result << " this=" << this);
    if (m_status == CONF_LEAVING || answer.result == UC_OK)
        return End(CONF_INITED, answer.result, answer.reason);
    server.ForgetServer();
    Lose(CONF_INITED, answer.result, answer.reason, CONF_RESULT_LOST);
}

void CArmConf::Handle(const CUcSvrConfCloseNotify &notice)
{
    UC_LOG(Info, "CConf::HandleConfClosed, result=" << notice.result << " this=" << this);
    End(CONF_NONE, notice.result, notice.reason);
}

void CArmConf::DropNet(ConfStatus status)
{
    m_status = status;
    m_net.reset();
    timer.Cancel();
    server.StopPing();
}

void CArmConf::FailJoin(ConfStatus status, CUcSvrJoinConfRspn answer)
{
    server.ForgetServer();
    DropNet(status);
    rooms.CloseAll(answer.result); // there are some only when a server answers twice
    if (m_pSink)
        m_pSink->OnJoinConfirm(answer);
}

void CArmConf::Lose(ConfStatus status, std::uint32_t result, std::uint32_t second,
                    std::optional<std::uint32_t> forRooms)
{
    DropNet(status);
    rooms.CloseAll(forRooms.value_or(result));
    if (m_pSink)
        m_pSink->OnLeaveIndication(result, second);
}

void CArmConf::End(ConfStatus status, std::uint32_t result, std::uint32_t reason)
{
    const bool asked = m_status == CONF_LEAVING;
    spent = true;
    server.ForgetServer();
    DropNet(status);
    rooms.CloseAll(status == CONF_NONE ? result : std::uint32_t(CONF_RESULT_LOST));
    IGCCSink *const last = std::exchange(m_pSink, nullptr);
    if (last && asked)
        last->OnLeaveConfirm(result);
    else if (last)
        last->OnLeaveIndication(result, reason);
}

// While joined

void CArmConf::OnReceive(CDataPackage &package, bool)
{
    conference->CountReceived(package.GetPackageLength());
    if (!m_net)
        return;
    CUcPduBase pdu;
    if (const int result = CUcPduBase::DecodePdu(package, pdu)) {
        UC_LOG(Warn, "CConf::OnReceive, can't decode the data,rv =" << result << " this=" << this);
        return;
    }
    const bool handled = rooms.Dispatch(pdu)
        || pdu.Dispatch<CUcSvrJoinConfRspn, CUcSvrBindDataChannRspn, CUcSvrLeaveConfRspn, CUcSvrLeaveConfRspnEx,
                        CUcSvrConfCloseNotify, CUcUserReconnectNotify, CUcSvrRealtimeStampSyncSet,
                        CUcSvrMcuJoinChannRspn, CUcSvrMcuLeaveChannRspn, CUcSvrMcuBWReport>(
            [this](const auto &unit) { Handle(unit); });
    if (!handled)
        conference->channels.HandleRoomData(pdu);
}

void CArmConf::OnChannelData(const CUcPduBase &pdu)
{
    UC_LOG(Warn, "CConf::OnChannelData,WARONG PDU=" << pdu.GetType() << " this=" << this);
}

void CArmConf::Handle(const CUcSvrMcuJoinChannRspn &answer)
{
    UC_LOG(Info,
           "CConf::HandleChannelJoinConfirm, channelid=" << answer.channel << ", userid=" << answer.channelId
                                                         << ", result=" << answer.result << " this=" << this);
    conference->channels.ConfirmJoin(answer.channel, answer.result);
}

void CArmConf::Handle(const CUcSvrMcuLeaveChannRspn &answer)
{
    UC_LOG(Info, "CConf::HandleChannelLeaveConfirm, channelid=" << answer.channelId << ", result=" << answer.result);
    conference->channels.RemoveChannel(answer.channelId, true);
}

void CArmConf::Handle(const CUcSvrMcuBWReport &report)
{
    if (m_bNoPaceList || report.target != 0xffff)
        return;
    UC_LOG(Info, "CArmConf::HandleBWReport,dwBW=" << report.bandwidth << " this=" << this);
    if (m_pSink)
        m_pSink->OnNetworkReport(report.bandwidth >= 0x40000, false);
}

int CArmConf::SetOpt(int option, std::uint32_t value)
{
    switch (option) {
    case CONF_OPT_DIRECT_CONNECT:
        UC_CHECK(value == 0 || !m_net, UC_ERROR_NOT_AVAILABLE);
        if (value != 0)
            server.UseBalancerAsServer();
        return UC_OK;
    case CONF_OPT_NO_PACE_LIST:
        m_bNoPaceList = value != 0;
        UC_LOG(Info, "CConf::SetOpt, m_bNoPaceList=" << m_bNoPaceList << " this=" << this);
        if (m_net)
            m_net->SetNoPaceList(m_bNoPaceList);
        return UC_OK;
    case CONF_OPT_TRANSPORT_HOOK: return UC_OK;
    default: return UC_ERROR_NOT_IMPLEMENTED;
    }
}

int CArmConf::GetOpt(int option, std::uint32_t &value)
{
    if (option != CONF_OPT_SEND_BW && option != CONF_OPT_RECV_BW)
        return UC_ERROR_NOT_IMPLEMENTED;
    value = conference->GetBandwidth(option == CONF_OPT_SEND_BW);
    return UC_OK;
}
