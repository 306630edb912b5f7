#pragma once

#include "classroom/conference/core/PingConfiguration.h"
#include "classroom/conference/idc/CheckIDC.h"
#include "classroom/conference/ping/ArmPing.h"
#include "classroom/conference/routing/ConferenceState.h"
#include "classroom/conference/units/ConferenceUnits.h"

/// Finds the server of a conference: the data centres race, then the load balancer is asked. It moves the conference's
/// status between CONF_INITED and CONF_GETSVR.
class ServerChoice final : public IIDCCheckResult, public IArmPingSink
{
public:
    class Owner
    {
    public:
        virtual void OnServerChosen(int result) = 0;
        /// The conference is open, and is now to be had at another server, which the next Ping gives at once.
        virtual void OnServerMoved() = 0;

    protected:
        ~Owner() = default;
    };

    ServerChoice(ConferenceState &conference, Owner &owner)
        : conference(conference), param(conference.m_param), owner(owner)
    {
    }

    void Init(const std::vector<IDCEntry> &entries);
    /// A server that is known is reported inside the call.
    int Ping(bool bHost);
    void StopPing();
    /// The next Ping asks again.
    void ForgetServer() { m_strCurrentSvr.clear(); }
    void UseBalancerAsServer();
    /// UC_ERROR_ALREADY_EXISTS when there is nothing to change.
    int SelectIDC(std::uint32_t ispCode, const std::string &id);
    void StartOver();
    /// Whether the instruction wants the connection made anew.
    [[nodiscard]] bool Follow(const CUcUserReconnectNotify &instruction);

    [[nodiscard]] const CNetAddress &GetAddress() const { return address; }
    void FillIn(CUcSvrJoinConfRqst &request) const;
    [[nodiscard]] std::uint32_t GetCurrentIDCId() const { return last.ipOwner != 0 ? last.ipOwner : m_IPBelong; }
    [[nodiscard]] const std::string &GetCurrentIDC() const { return last.idcId; }
    [[nodiscard]] const PingConfiguration &GetConfiguration() const { return configuration; }

    void OnIDCResult(const std::string &id, std::uint32_t ispCode, std::uint32_t elapsed) override;
    void OnPingResult(const PingResult &result) override;
    void OnPingInfo(const std::vector<IDCEntry> &entries) override;

private:
    void SetPingInfo(const std::vector<IDCEntry> &entries);
    void PingOn();
    void PingEx();
    [[nodiscard]] std::string MakeSelector(std::string setting) const;
    int StartPing(const std::string &selector);
    void TakeDataCentre(const PingResult &result);
    void TakeServer(const PingResult &result);

    ConferenceState &conference;
    ConfParam &param;
    Owner &owner;

    std::vector<IDCEntry> idcs;
    std::optional<CCheckIDC> check; // while it runs
    std::string chosenIdc;
    std::uint32_t m_IPBelong = 0;

    CSmartPointer<CArmPing> m_ping;
    bool bHost = false;
    int pingInfos = 0; // in a row, without a result
    CTimerWrapper pause;
    std::string m_strSetting; // the server or host that the next Ping is to use
    std::uint32_t m_dwSameSvrTryNum = 0;

    struct {
        std::uint32_t ipOwner = 0;
        std::string idcId, hostId;
    } last; // as the load balancer told
    PingConfiguration configuration;
    std::string m_strCurrentSvr; // with its scheme
    std::string connectServer, topServer;
    CNetAddress address;
};
