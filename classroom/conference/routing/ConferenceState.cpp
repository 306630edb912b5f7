/*
 * Sends units over the conference's transport, keeps the channel table in step with join and leave
 * requests, and works out the bandwidth of both directions. Send encodes a unit and goes through
 * SendData, which tracks whether sending is blocked; SendDirect goes straight to the transport and
 * leaves that state alone. A block set by a failed send lasts until OnSend is called.
 */
#include "classroom/conference/routing/ConferenceState.h"

#include "classroom/base/TextUtils.h"
#include "classroom/conference/units/ConferenceUnits.h"

bool IsChannelNamed(const ResourceItem &resource, const std::vector<std::string_view> &names)
{
    return resource.type == RESOURCE_CHANNEL
        && std::ranges::any_of(names, [&](std::string_view name) { return EqualNoCase(name, resource.description); });
}

int ConferenceState::SendData(const CDataPackage &package, std::uint32_t flags)
{
    // The status refuses only a conference that is leaving; all earlier states may send if there
    // is a transport.
    if (!m_net || m_status > CONF_OPEN)
        return UC_ERROR_NOT_AVAILABLE;
    const int result = m_net->SendData(package, flags);
    if (result == UC_OK) {
        CalBW(true, false);
    } else if (result != UC_ERROR_TOO_LONG && result != UC_ERROR_INVALID_ARGUMENT) { // those say nothing of the link
        lastSendFailure = GetTickCount();
        SetBlocked(true);
    }
    return result;
}

int ConferenceState::Send(UnitView unit, std::uint32_t flags)
{
    CDataPackage package;
    const int result = Encode(unit, package);
    return result == UC_OK ? SendData(package, flags) : result;
}

// Does not test the status, so leave requests can still go out while the conference is leaving.
int ConferenceState::SendDirect(UnitView unit, std::uint32_t flags)
{
    if (!m_net)
        return UC_ERROR_NOT_AVAILABLE;
    CDataPackage package;
    const int result = Encode(unit, package);
    return result == UC_OK ? m_net->SendData(package, flags) : result;
}

void ConferenceState::OnSend()
{
    lastSendFailure.reset();
    SetBlocked(false);
}

void ConferenceState::SetBlocked(bool blocked)
{
    // The listener hears only changes: a second failure in a row calls nobody.
    if (std::exchange(sendBlocked, blocked) == blocked)
        return;
    if (const auto listener = blockingChanged) // a copy: it may withdraw
        listener(blocked);
}

int ConferenceState::JoinChannel(std::uint32_t userId, std::uint32_t channel, const std::string &name,
                                 IChannelCallback &callback, bool request)
{
    // Outside these states nothing is registered or sent, yet the answer is UC_OK, so a caller
    // cannot take it as proof of a join.
    if (m_status < CONF_JOINED || m_status > CONF_OPEN)
        return UC_OK;
    // Register stands first because the channel must be in the table even when no request follows.
    // One that is already there is not asked for twice.
    if (channels.Register(userId, channel, callback, request) != UC_OK || !request || !m_net)
        return UC_OK;
    UC_LOG(Info, "CConf::JoinChannel, dwChannel=" << channel << ",des=" << name << " this=" << this);
    return SendDirect(CUcSvrMcuJoinChannRqst{userId, channel});
}

void ConferenceState::JoinChannels(std::uint32_t userId, const std::vector<ResourceItem> &resources,
                                   const std::vector<std::string_view> &names, IChannelCallback &callback)
{
    for (const ResourceItem &resource : resources)
        if (IsChannelNamed(resource, {""}))
            UC_LOG(Info, "CConf::JoinChannels,wrong channel description, id=" << resource.id << " this=" << this);
        else if (IsChannelNamed(resource, names))
            JoinChannel(userId, resource.id, resource.description, callback);
}

void ConferenceState::LeaveChannel(std::uint32_t userId, std::uint32_t channel)
{
    // The channel stays in the table, marked as leaving, until RemoveChannel is called with the
    // confirmation.
    if (channels.RemoveChannel(channel, false) == UC_OK)
        SendLeave(userId, channel);
}

void ConferenceState::LeaveUserChannels(std::uint32_t userId)
{
    // Unlike LeaveChannel, this drops the channels from the table at once, before the server has
    // answered.
    for (const std::uint32_t channel : channels.RemoveUser(userId))
        SendLeave(userId, channel);
}

void ConferenceState::SendLeave(std::uint32_t userId, std::uint32_t channel)
{
    UC_LOG(Info, "CConf::LeaveChannel, dwChannel=" << channel << ", dwUserID=" << userId << " this=" << this);
    SendDirect(CUcSvrMcuLeaveChannRqst{userId, channel});
}

void ConferenceState::CountReceived(std::size_t bytes)
{
    received.Count(bytes);
    CalBW(false, false);
}

std::uint32_t ConferenceState::GetBandwidth(bool bSend)
{
    if (!m_net || m_net->IsLocal())
        return 0;
    const Bandwidth &bandwidth = bSend ? sent : received;
    // Forced only while the figure is 0, so that the first caller need not wait five seconds. The
    // reference above shows the new figure on return.
    CalBW(bSend, bandwidth.Get() == 0);
    return bandwidth.Get();
}

void ConferenceState::CalBW(bool bSend, bool bForce)
{
    if (bSend && m_net)
        sent.Count(m_net->TakeSentBytes());
    // Calculate stands first, so the figure is renewed even when the log line is held back. For
    // example, 62500 bytes in 5000 ms give 62500 * 8000 / 5000 = 100000 bits a second.
    if (!(bSend ? sent : received).Calculate(bForce) || GetTickCount() - lastLog < 5000)
        return;
    lastLog = GetTickCount();
    UC_LOG(Info, "CConf::CalBW, m_dwRecvBW=" << received.Get() << ", m_dwSendBW=" << sent.Get() << " this=" << this);
}

void ConferenceState::SetSpeakerChannelNum(std::uint32_t number)
{
    if (m_net)
        m_net->SetSpeakerChannelNum(number);
}
