#pragma once

#include "classroom/conference/ping/PingTransport.h"

#include <memory>

class CCheckIDC;

/// Asks the load balancer which conference server to join, over HTTP when its address is a URL and else over TCP. When
/// several are offered, they race and the fastest is reported. One object pings once, for as long as it takes.
class CArmPing final : public CReferenceControlTimerDeleteT<>, public IIDCCheckResult, private CPingTransport::Owner
{
public:
    /// The second address may be empty.
    CArmPing(std::string address, std::string backup, IArmPingSink &sink);
    ~CArmPing() override;

    /// UC_ERROR_NOT_AVAILABLE the second time. After any other error, too, no answer comes: the address is none, or the
    /// request does not fit the wire.
    int Ping(const PingRequest &request);
    /// The server in use, when the conference pings while it is joined.
    void SetCurrentServer(std::string server) { currentServer = std::move(server); }
    /// The sink hears no more, as after the last release.
    void Stop();

    void OnIDCResult(const std::string &id, std::uint32_t ispCode, std::uint32_t elapsed) override;

private:
    int MakeHttpTransport(const PingRequest &request);
    int MakeTcpTransport(const PingRequest &request);
    void HandleResponse(const PingAnswer &answer) override;
    void HandlePingInfo(std::string_view xml) override;
    void Report(PingResult result);
    void OnReleased() override { Stop(); }

    std::vector<std::string> addresses;
    IArmPingSink &sink;
    bool hasPinged = false;
    std::string confId, currentServer;
    CSmartPointer<CPingTransport> transport;
    std::unique_ptr<CCheckIDC> race;
    PingResult answered;
    std::vector<PingCandidate> m_svrs;
};
