/*
 * Settles which server to connect to, in two stages. SetPingInfo starts a race of data centres,
 * OnIDCResult notes the winner and PingOn asks the load balancer, whose answer OnPingResult stores
 * before it tells the owner. A Ping during the race only sets the status, and the end of the race
 * picks it up from there. A list of data centres sent instead of a result starts the race over,
 * and a server that is already known skips both stages.
 */
#include "classroom/conference/core/ServerChoice.h"

using namespace std::chrono_literals;

namespace {

std::string withoutScheme(const std::string &address)
{
    const std::size_t scheme = address.find("://");
    return scheme == std::string::npos ? address : address.substr(scheme + 3);
}

} // namespace

// The data centre

void ServerChoice::Init(const std::vector<IDCEntry> &entries)
{
    // With a list the race will name the data centre; without one the configured id stands.
    chosenIdc = entries.empty() ? param.idcId : "";
    m_IPBelong = param.ispCode;
    last.ipOwner = 0;
    SetPingInfo(entries);
}

void ServerChoice::SetPingInfo(const std::vector<IDCEntry> &entries)
{
    check.reset();
    idcs = entries;
    // A list without a single page address cannot be raced. The check then stays empty, and Ping
    // goes straight to the balancer.
    if (std::ranges::any_of(idcs, [](const IDCEntry &entry) { return !entry.url.empty(); }))
        check.emplace(idcs, param.mainIdc, *this, 15000, 2);
    UC_LOG(Info, "CArmConf::SetPingInfo,bNeedPing=" << bool(check) << ", idc size=" << idcs.size() << " this=" << this);
}

void ServerChoice::OnIDCResult(const std::string &id, std::uint32_t ispCode, std::uint32_t elapsed)
{
    UC_LOG(Info, "CConf::OnIDCResult, strIDC=" << id << ", nIPOwner=" << ispCode << " this=" << this);
    chosenIdc = id;
    m_IPBelong = ispCode;
    const bool avoidsMain = param.serviceType >= 7 && param.serviceType <= 9;
    // Service types 7 to 9 keep away from the main data centre: if it wins, the first of the list
    // replaces it. For the other types a winner that took 2500 ms gives way to the main one.
    if (!avoidsMain && elapsed > 2000) {
        chosenIdc = param.mainIdc;
    } else if (avoidsMain && !id.empty() && id == param.mainIdc && !idcs.empty()) {
        chosenIdc = idcs.front().id;
        m_IPBelong = idcs.front().GetISPCode();
        UC_LOG(Info, "CConf::OnIDCResult, get mainidc, it is wrong, should use other idc, strMyIDC=" << chosenIdc);
    }
    // The check has to be gone before PingOn, because Ping holds back as long as there is one.
    check.reset();
    PingOn();
}

int ServerChoice::SelectIDC(std::uint32_t ispCode, const std::string &id)
{
    if (id.empty())
        return UC_OK;
    // Nothing to change: the provider is the current one, the balancer's data centre serves every
    // provider, or it is already in use.
    if (m_IPBelong == ispCode || last.ipOwner == ISP_ANY || id == last.idcId)
        return UC_ERROR_ALREADY_EXISTS;
    const auto fits = [&](const IDCEntry &entry) {
        // A provider code of 0 accepts the data centre by its id alone.
        return entry.id == id && (ispCode == 0 || entry.ispFlags == ispCode);
    };
    if (std::ranges::none_of(idcs, fits))
        return UC_ERROR_FAILURE;
    chosenIdc = id;
    m_IPBelong = ispCode;
    UC_LOG(Info,
           "CConf::SetISPNet, IDCID=" << id << ",m_IPBelong= " << ispCode << ",m_status= " << conference.m_status);
    return UC_OK;
}

void ServerChoice::StartOver()
{
    StopPing();
    // Before CONF_PINGING nobody waits for an answer, so stopping is enough.
    if (conference.m_status < CONF_PINGING)
        return;
    ForgetServer();
    m_dwSameSvrTryNum = 0;
    // PingOn acts in CONF_PINGING only. In a later status it does nothing, and the forgotten
    // server merely makes the next Ping ask again.
    if (conference.m_status == CONF_GETSVR)
        conference.m_status = CONF_PINGING;
    PingOn();
}

// The load balancer

int ServerChoice::Ping(bool host)
{
    UC_LOG(Info,
           "CConf::Ping, bHost=" << host << ",m_bCheckIDC=" << !check << ",ping address=" << MaskUrl(param.albAddress)
                                 << ",m_strCurrentSvr=" << m_strCurrentSvr << ",m_strSetting=" << m_strSetting);
    // A setting with a scheme is a complete server address and needs no balancer, but it does not
    // displace a server that is already known.
    if (m_strCurrentSvr.empty() && m_strSetting.find("://") != std::string::npos)
        m_strCurrentSvr = m_strSetting;
    if (!m_strCurrentSvr.empty()) {
        m_strSetting.clear();
        // The known server takes the same path as a balancer's answer, so the owner hears of it in
        // the same way and the try count in TakeDataCentre goes up.
        OnPingResult(
            {UC_OK, m_strCurrentSvr, topServer, last.ipOwner, last.idcId, configuration.GetText(), last.hostId});
        return UC_OK;
    }
    last.ipOwner = 0;
    bHost = host;
    conference.m_status = CONF_PINGING;
    // During the race the setting is left in place for the Ping that PingOn makes later. Otherwise
    // the exchange makes it good for one ping only.
    return check ? UC_OK : StartPing(MakeSelector(std::exchange(m_strSetting, {})));
}

// Whoever asked has been told that an answer will come.
void ServerChoice::PingOn()
{
    // A ping under way will report by itself.
    if (conference.m_status != CONF_PINGING || m_ping)
        return;
    // A ping that could not start has no callback to come, so its error is handed to the owner
    // here.
    if (const int result = Ping(bHost))
        owner.OnServerChosen(result);
}

// Asks for another server than the one in use, while the conference goes on.
void ServerChoice::PingEx()
{
    UC_CHECK(!check, );
    if (StartPing(last.idcId + "_" + last.hostId) == UC_OK)
        m_ping->SetCurrentServer(m_strCurrentSvr);
}

// "idc+host" asks for that host, "idc_host" for any other.
std::string ServerChoice::MakeSelector(std::string setting) const
{
    // With "a" as the last data centre and "b" as the last host, the setting "a_c" gives "a+c" and
    // "c" gives "a+c" too. No setting gives the chosen data centre, or "a_b" once the count
    // reaches 3.
    if (const std::size_t mark = setting.find('_'); mark != std::string::npos)
        return setting.replace(mark, 1, "+");
    if (!setting.empty())
        return last.idcId + "+" + setting;
    if (m_dwSameSvrTryNum > 2 && !last.idcId.empty() && !last.hostId.empty())
        return last.idcId + "_" + last.hostId;
    return chosenIdc;
}

int ServerChoice::StartPing(const std::string &selector)
{
    if (m_ping)
        return UC_ERROR_NOT_AVAILABLE;
    if (bHost)
        param.m_dwConfFlag |= CONF_FLAG_HOST;
    m_ping = new CArmPing(param.albAddress, param.albAddress2, *this);
    UC_LOG(Info,
           "CConf::Ping,,m_ping=" << m_ping.get() << ",m_dwSameSvrTryNum=" << m_dwSameSvrTryNum
                                  << ",strIDC=" << selector);
    const int result = m_ping->Ping({.unit = {.ping = {.siteId = param.siteId,
                                                       .confId = param.m_strConfID,
                                                       .confName = param.name,
                                                       .password = param.password,
                                                       .serviceType = param.serviceType,
                                                       .userId = param.userId,
                                                       .idcSelector = selector,
                                                       .ipOwner = m_IPBelong,
                                                       .failover = conference.m_bClientRejoin},
                                              .mainIdc = param.mainIdc,
                                              .siteLicences = param.siteLicences,
                                              .startTime = param.startTime,
                                              .endTime = param.endTime,
                                              .isHost = bHost},
                                     .userRole = param.userRole});
    // PingOn and the test above take a set m_ping to mean that an answer is due, so a failed start
    // must not leave one.
    if (result != UC_OK)
        m_ping.reset();
    return result;
}

void ServerChoice::StopPing()
{
    m_ping.reset();
    check.reset();
    pause.Cancel();
}

void ServerChoice::OnPingInfo(const std::vector<IDCEntry> &entries)
{
    const std::vector<IDCEntry> kept = entries; // they may be the ping's
    StopPing();
    // While connected, a new race only refreshes the choice for later: PingOn does nothing outside
    // CONF_PINGING.
    if (conference.m_net)
        return SetPingInfo(kept);
    conference.m_status = CONF_PINGING;
    // A balancer that says nothing else is not asked as fast as it answers.
    pause.Schedule(pingInfos++ == 0 ? 0s : 3s, 1, [this, kept] {
        SetPingInfo(kept);
        PingOn();
    });
}

void ServerChoice::OnPingResult(const PingResult &result)
{
    UC_LOG(Info,
           "CConf::OnPingResult, nResult=" << result.result << ", strConnectSvr=" << result.connectServer
                                           << ", strTopSvr=" << result.topServer << ", nIPOwner=" << result.ipOwner
                                           << ", strIDCID=" << result.idcId << ", hostid=" << result.hostId
                                           << ", m_status=" << conference.m_status << " this=" << this);
    // Cleared before the owner is called, since StartPing refuses while a ping exists and the
    // owner may want to ask again.
    m_ping.reset();
    pingInfos = 0;
    if (!conference.m_net) {
        configuration.Take(result.configuration, param);
        if (result.result == UC_OK) {
            TakeDataCentre(result);
            TakeServer(result);
            // The owner must already find the server and this status when it hears of the success.
            conference.m_status = CONF_GETSVR;
        }
        owner.OnServerChosen(result.result);
    } else if (conference.m_status == CONF_OPEN && result.result == UC_OK && result.connectServer != m_strCurrentSvr) {
        configuration.Take(result.configuration, param);
        last = {result.ipOwner, result.idcId, result.hostId};
        TakeServer(result);
        owner.OnServerMoved();
    }
}

void ServerChoice::TakeDataCentre(const PingResult &result)
{
    // The answer names no data centre, so the ids of the last one are kept.
    if (result.ipOwner == 0) {
        last.ipOwner = m_IPBelong;
        return;
    }
    // The comparison needs the old ids, so it precedes their replacement. The same host three
    // times in a row counts 1, 2, 3, and at 3 MakeSelector begins to ask for another host.
    m_dwSameSvrTryNum = result.idcId == last.idcId && result.hostId == last.hostId ? m_dwSameSvrTryNum + 1 : 1;
    last = {result.ipOwner, result.idcId, result.hostId};
    // An answer good for every provider tells nothing about this client's own, so the earlier
    // choice stays.
    if (result.ipOwner != ISP_ANY) {
        m_IPBelong = result.ipOwner;
        chosenIdc = result.idcId;
    }
}

// The server

void ServerChoice::TakeServer(const PingResult &result)
{
    // The scheme is kept here because OnPingResult compares this text with the balancer's full
    // address; the join request gets the short forms.
    m_strCurrentSvr = result.connectServer;
    connectServer = withoutScheme(result.connectServer);
    topServer = withoutScheme(result.topServer);
    address = {}; // where no connect succeeds, should the text be no address
    address.Set(result.connectServer);
}

void ServerChoice::UseBalancerAsServer()
{
    TakeServer({.connectServer = param.albAddress,
                .topServer = param.albAddress2.empty() ? param.albAddress : param.albAddress2});
    // TakeServer has just remembered the balancer as the current server. Forgetting it afterwards
    // leaves the address usable but makes the next Ping ask again.
    ForgetServer();
    conference.m_status = CONF_GETSVR;
}

void ServerChoice::FillIn(CUcSvrJoinConfRqst &request) const
{
    request.ispCode = m_IPBelong;
    request.topServer = topServer;
    request.connectServer = connectServer;
}

bool ServerChoice::Follow(const CUcUserReconnectNotify &instruction)
{
    const std::string &strIDC = instruction.text;
    switch (instruction.instruction) {
    case CUcUserReconnectNotify::Reconnect: return true;
    case CUcUserReconnectNotify::MoveToDataCentre:
        UC_CHECK(last.hostId != strIDC && !strIDC.empty(), false);
        // The setting takes effect only if the current server has been forgotten by the next Ping,
        // which otherwise clears it unused.
        m_strSetting = strIDC;
        return true;
    case CUcUserReconnectNotify::PingAgain:
        m_dwSameSvrTryNum = 0;
        // PingEx asks for any host but this one, so the text names the host to avoid.
        if (!strIDC.empty())
            last.hostId = strIDC;
        PingEx();
        // The connection stays up while the balancer is asked; a new server is announced through
        // OnServerMoved.
        return false;
    case CUcUserReconnectNotify::TakeSetting:
        m_dwSameSvrTryNum = 0;
        m_strSetting = strIDC;
        UC_CHECK(!m_strSetting.empty(), false);
        // The old data centre must not be put before the new setting: "c" now becomes "+c".
        last.idcId.clear();
        return true;
    }
    UC_LOG(Error, "CArmConf::HandleReconnect, unknown type=" << instruction.instruction << " this=" << this);
    return false;
}
