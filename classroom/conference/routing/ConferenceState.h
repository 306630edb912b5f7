#pragma once

#include "classroom/conference/link/ArmNet.h"
#include "classroom/conference/routing/Bandwidth.h"
#include "classroom/conference/routing/ChannelTable.h"
#include "classroom/conference/routing/ConfParam.h"
#include "classroom/conference/routing/Results.h"
#include "classroom/conference/units/Records.h"

/// Letter case does not count.
[[nodiscard]] bool IsChannelNamed(const ResourceItem &resource, const std::vector<std::string_view> &names);

/// What a conference shares with its rooms, sessions and cache: who we are, the way out, and the channels on which
/// units come in. They all keep it alive; once the conference has gone it refuses to send.
class ConferenceState
{
public:
    int SendData(const CDataPackage &package, std::uint32_t flags);
    int Send(UnitView unit, std::uint32_t flags = KIND_COMMAND);
    /// Past the checks, figures and reports of SendData.
    int SendDirect(UnitView unit, std::uint32_t flags = KIND_COMMAND);
    void OnSend();

    /// Without `request` the server is not asked, as for a user's own channel.
    int JoinChannel(std::uint32_t userId, std::uint32_t channel, const std::string &name, IChannelCallback &callback,
                    bool request = true);
    /// Joins the channels among the resources that have one of these names.
    void JoinChannels(std::uint32_t userId, const std::vector<ResourceItem> &resources,
                      const std::vector<std::string_view> &names, IChannelCallback &callback);
    void LeaveChannel(std::uint32_t userId, std::uint32_t channel);
    void LeaveUserChannels(std::uint32_t userId);

    void CountReceived(std::size_t bytes);
    /// In bits a second.
    [[nodiscard]] std::uint32_t GetBandwidth(bool bSend);
    void SetSpeakerChannelNum(std::uint32_t number);
    [[nodiscard]] std::uint32_t WithFailover(std::uint32_t result) const
    {
        return m_bFailover ? result | CONF_RESULT_FAILOVER : result;
    }

    ConfParam m_param;
    ConfStatus m_status = CONF_NONE;
    CSmartPointer<CArmNet> m_net;
    std::uint32_t m_nodeID = 0;
    std::optional<CUserInfo> m_userinfo;
    bool m_bClientRejoin = false; // a server has accepted us before
    bool m_bFailover = false;
    ChannelTable channels;
    std::optional<std::uint32_t> lastSendFailure; // a tick; none while the way is free
    /// Once when a send fails, and once when the way is free again.
    std::function<void(bool blocked)> blockingChanged;

private:
    void SendLeave(std::uint32_t userId, std::uint32_t channel);
    void SetBlocked(bool blocked);
    void CalBW(bool bSend, bool bForce);

    bool sendBlocked = false;
    Bandwidth sent, received;
    std::uint32_t lastLog = GetTickCount();
};
