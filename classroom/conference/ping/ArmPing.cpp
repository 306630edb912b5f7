/*
 * Asks a load balancer for a conference server and reports one result to the sink. Ping picks HTTP
 * or TCP by the first address, builds the transport and connects it; the answer comes back to
 * HandleResponse. If the answer names rivals, they are raced and OnIDCResult picks the winner,
 * otherwise the balancer's choice is reported directly. Both ways end in Report, which stops
 * everything before it tells the sink.
 */
#include "classroom/conference/ping/ArmPing.h"

#include "classroom/base/TextUtils.h"
#include "classroom/conference/idc/CheckIDC.h"
#include "classroom/conference/ping/HttpPingTransport.h"
#include "classroom/conference/ping/TcpPingTransport.h"

CArmPing::CArmPing(std::string address, std::string backup, IArmPingSink &sink) : addresses{address}, sink(sink)
{
    if (!backup.empty() && backup != address)
        addresses.push_back(std::move(backup));
}

CArmPing::~CArmPing() { UC_LOG(Info, "CArmPing::~CArmPing this=" << this); }

int CArmPing::Ping(const PingRequest &request)
{
    // The mark is set before anything can fail, so an object whose ping failed cannot be used
    // again either.
    if (std::exchange(hasPinged, true))
        return UC_ERROR_NOT_AVAILABLE;
    confId = request.unit.ping.confId;
    // The first address alone decides; the backup is then read as the same kind.
    const bool isHttp = StartsWithNoCase(addresses[0], "http://") || StartsWithNoCase(addresses[0], "https://");
    const int result = isHttp ? MakeHttpTransport(request) : MakeTcpTransport(request);
    if (result == UC_OK)
        transport->Connect();
    return result;
}

int CArmPing::MakeHttpTransport(const PingRequest &request)
{
    std::vector<CHttpUrl> urls;
    for (const std::string &address : addresses) {
        if (CHttpUrl url; url.Initialize(address) && url.GetScheme() != "file") {
            url.SetPath(MakePingQuery(request));
            urls.push_back(url);
        }
    }
    // Addresses that cannot be parsed were skipped one by one, so a bad backup does no harm to a
    // good first address. Only when none is left does the ping fail.
    UC_CHECK(!urls.empty(), UC_ERROR_FAILURE);
    transport = new CHttpPingTransport(*this, std::move(urls));
    return UC_OK;
}

int CArmPing::MakeTcpTransport(const PingRequest &request)
{
    std::vector<CNetAddress> peers;
    for (const std::string &address : addresses)
        if (CNetAddress peer; peer.Set(address) == UC_OK && peer.GetPort() != 0)
            peers.push_back(peer);
    UC_CHECK(!peers.empty(), UC_ERROR_FAILURE);
    CDataPackage message;
    // Encoded before the transport is made, so a request that does not fit leaves no transport
    // behind.
    const int result = Encode(request.unit, message);
    if (result == UC_OK)
        transport = new CTcpPingTransport(*this, std::move(peers), std::move(message));
    return result;
}

// May be called repeatedly. Emptying m_svrs also makes OnIDCResult ignore a result that still
// comes in.
void CArmPing::Stop()
{
    UC_LOG(Info, "CArmPing::Stop this=" << this);
    transport = nullptr;
    race.reset();
    m_svrs.clear();
}

void CArmPing::HandleResponse(const PingAnswer &answer)
{
    answered = answer.chosen;
    // A success that names no server is of no use to the caller and is turned into a failure.
    if (answered.result == UC_OK && answered.connectServer.empty())
        answered.result = UC_ERROR_FAILURE;
    if (answered.result != UC_OK || answer.otherServers.empty())
        return Report(answered);

    // The configuration, which holds passwords, may stand among the other servers.
    UC_LOG(Info,
           "CArmPing::HandleResponse,strConnectSvr=" << answered.connectServer << ",strOtherSvrXML len="
                                                     << answer.otherServers.size() << " this=" << this);
    Stop();
    // The balancer's choice must stay first, since OnIDCResult falls back on the front. With
    // choice A, server in use B and others C and D, the race has the entries A, B, C, D.
    m_svrs = {{answered.connectServer, answered.idcId, answered.hostId, answered.ipOwner}};
    if (!currentServer.empty())
        m_svrs.push_back({currentServer});
    const OtherServers others = ReadOtherServers(answer.otherServers);
    m_svrs.insert(m_svrs.end(), others.candidates.begin(), others.candidates.end());
    // With a single candidate, or with no file to fetch from the servers, there is nothing to
    // race.
    if (m_svrs.size() == 1 || others.fileName.empty())
        return Report(answered);

    std::vector<IDCEntry> entries;
    for (const PingCandidate &candidate : m_svrs)
        entries.push_back(candidate.MakeEntry(confId, others.fileName));
    race = std::make_unique<CCheckIDC>(entries, "", *this, 15000, 1);
}

void CArmPing::OnIDCResult(const std::string &id, std::uint32_t, std::uint32_t elapsed)
{
    UC_LOG(Info, "CArmPing::OnIDCResult,strIDC=" << id << ", dwSpendTime=" << elapsed << " this=" << this);
    UC_CHECK(!m_svrs.empty(), );
    const auto found = std::ranges::find(m_svrs, id, &PingCandidate::GetId);
    // An empty or unknown id means that the race gave no usable winner, and the balancer's choice
    // stands. Where candidates share an id, the first one counts.
    const PingCandidate &winner = id.empty() || found == m_svrs.end() ? m_svrs.front() : *found;
    // Only the server and its details come from the winner; topServer and the configuration are
    // those of the balancer's answer. The result is built in full before Report clears m_svrs, to
    // which `winner` refers.
    Report({UC_OK, winner.server, answered.topServer, winner.ipOwner, winner.idcId, answered.configuration,
            winner.hostId});
}

void CArmPing::HandlePingInfo(std::string_view xml)
{
    // Text that cannot be read is dropped, and the ping itself goes on.
    if (const auto entries = ReadPingInfo(xml))
        sink.OnPingInfo(*entries);
}

void CArmPing::Report(PingResult result)
{
    // Stopping first means that nothing is running any more when the sink is told. The result is
    // taken by value, so clearing the candidates does not touch it.
    Stop();
    sink.OnPingResult(result);
}
