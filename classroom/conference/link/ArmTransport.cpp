#include "classroom/conference/link/ArmTransport.h"

#include "classroom/net/DetectionConnector.h"
#include "classroom/net/IPCSap.h"
#include "classroom/net/tp/TPMgr.h"
#include "classroom/net/tp/TPUdpBase.h"

using namespace std::chrono_literals;

namespace {

// Sockets know none of these; a transport that shapes its traffic would.
enum ShapingOption { OPT_BANDWIDTH = 1018, OPT_FIRST_FIGURE = 1019, OPT_SECOND_FIGURE = 1020 };

int typeFor(const CNetAddress &address)
{
    return IsWebPort(address.GetPort()) ? CONNECTION_TP_TCP | CONNECTION_PROXY : CONNECTION_TP_TCP;
}

} // namespace

CArmTransport::CArmTransport(IArmTransportSink &net, bool bCmd, std::string confId, bool longLifetime)
    : net(net), m_bCmd(bCmd), confId(std::move(confId)), voiceLifetime(longLifetime ? 5000 : 750)
{
}

int CArmTransport::Connect(const CNetAddress &address, const std::string &otherAddress)
{
    if (CNetAddress other; !otherAddress.empty() && other.Set(otherAddress) == UC_OK) {
        const auto detection = CTPMgr::CreateDetectionConnector();
        detection->AddConnection(CONNECTION_TP_UDP, other);
        detection->AddConnection(typeFor(address), address);
        connector = detection;
        detection->StartDetectionConnect(*this, {.timeout = 5s, .channel = confId});
        return UC_OK;
    }
    connector = CTPMgr::CreateConnector(typeFor(address));
    if (!connector) {
        UC_LOG(Error, "CArmTransport::Connect, CAN'T connect this=" << this);
        return UC_ERROR_FAILURE;
    }
    connector->AsyncConnect(*this, address, {.channel = confId});
    return UC_OK;
}

void CArmTransport::OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &)
{
    connector.reset();
    if (result == UC_OK) {
        connection = std::move(transport);
        connection->Open(*this);
        writable = true;
        SetUp();
        Watch();
    }
    net.OnTransportReady(result, m_bCmd, udp);
}

void CArmTransport::SetUp()
{
    local = ::GetOption<CNetAddress>(*connection, TP_OPT_TRANSPORT_LOCAL_ADDR);
    handle = int(::GetOption<std::int64_t>(*connection, TP_OPT_TRANSPORT_FD).value_or(-1));
    udp = !(::GetOption<std::int64_t>(*connection, TP_OPT_TRANSPORT_TYPE).value_or(CONNECTION_TP_TCP)
            & CONNECTION_TP_TCP);
    if (udp) {
        connection->SetOption(TP_OPT_MAX_DELAY, 750);
        connection->SetOption(TP_OPT_ORDERED_DELIVERY, 1);
        UC_LOG(Info, "CArmTransport::OnConnectIndication, udp transport this=" << this);
    } else {
        connection->SetOption(TP_OPT_TRANSPORT_TCP_NODELAY, 1);
    }
    if (!m_bCmd) {
        connection->SetOption(TP_OPT_TRANSPORT_TOS, 1);
        connection->SetOption(TP_OPT_TRANSPORT_SEND_LIMIT, 5120);
    }
}

// Nobody tells a connection that its address has gone, as when the student changes from Wi-Fi to cable.
void CArmTransport::Watch()
{
    watchTimer.Schedule(link.pause(), 1, [this] {
        if ((!local || CIPCSap::IsOwn(*local)) && !link.isStuck(handle))
            return Watch();
        UC_LOG(Warn, "CTransport::Watch, the way to the server is another now, bCmd=" << m_bCmd << " this=" << this);
        const auto last = connection;
        last->Disconnect(UC_ERROR_NETWORK);
        OnDisconnect(UC_ERROR_NETWORK, *last);
    });
}

int CArmTransport::SendData(const CDataPackage &package, std::uint32_t flags)
{
    const bool waitsAsCommand = IsCommand(flags) || IsForced(flags);
    const bool waitsAsVoice = IsVoice(flags) || KindOf(flags) == KIND_BIND;
    if (!connection || !(writable || waitsAsCommand || waitsAsVoice))
        return UC_ERROR_NOT_AVAILABLE;
    // What can never go must not wait at the head of a queue.
    const int refusal = connection->GetSendLimits().Check(package.GetPackageLength(), ModeOf(flags));
    UC_CHECK(refusal == UC_OK, refusal);

    int result = Drain(commands);
    if (result == UC_OK && !IsCommand(flags))
        result = Drain(voice);
    if (result == UC_OK || (udp && IsVoice(flags)))
        result = Transmit(package, flags);
    if (result == UC_OK)
        return UC_OK;
    if (waitsAsCommand)
        return commands.Push(package, flags);
    return waitsAsVoice ? SaveVoiPPackage(package, flags) : result;
}

unsigned CArmTransport::ModeOf(std::uint32_t flags) const
{
    if (!udp)
        return SEND_PLAIN;
    return IsVoice(flags) && !IsForced(flags) && !reliableVoice ? SEND_CHANNEL : SEND_RELIABLE;
}

int CArmTransport::Transmit(CDataPackage package, std::uint32_t flags)
{
    const std::size_t length = package.GetPackageLength();
    // Voice that was kept for the reliable way may be too long for the other.
    const unsigned mode = udp && length > connection->GetSendLimits().channel ? SEND_RELIABLE : ModeOf(flags);
    const int result = mode == SEND_CHANNEL ? connection->SendDataByUDP(package, mode, voiceLifetime, 1)
                                            : connection->SendDataByUDP(package, mode, -1, 0);
    if (result == UC_OK) {
        sentBytes += length;
    } else if (std::exchange(writable, false)) {
        blockedAt = GetTickCount();
        UC_LOG(Info,
               "CTransport::SendData can't send, rv="
                   << result << ", bCmd=" << m_bCmd << ", nFlag=" << flags << ", cmd save num=" << commands.size()
                   << ",voip save num=" << voice.size() << ", package len=" << length << " this=" << this);
    }
    return result;
}

int CArmTransport::Drain(SendQueue &queue)
{
    for (; !queue.empty(); queue.Erase(0))
        if (const int result = Transmit(queue.front().package, queue.front().flags))
            return result;
    return UC_OK;
}

// The packages that give way are spread over the queue: several short gaps are easier on the ear than a long one.
int CArmTransport::SaveVoiPPackage(const CDataPackage &package, std::uint32_t flags)
{
    const bool full = voice.size() >= 30;
    if (full && m_nDropIndex < voice.size()) {
        voice.Erase(m_nDropIndex);
        m_nDropIndex = m_nDropIndex >= 150 ? 0 : m_nDropIndex + 10;
        ++m_nDiscardVoIPNum;
        UC_LOG(Info,
               "CTransport::SaveVoiPPackage, discard voip,  m_nDiscardVoIPNum=" << m_nDiscardVoIPNum << ",m_nDropIndex="
                                                                                << m_nDropIndex << " this=" << this);
    }
    const int result = voice.Push(package, flags);
    return full ? UC_ERROR_NOT_IMPLEMENTED : result;
}

void CArmTransport::OnSend(ITransport &)
{
    if (writable)
        return;
    UC_LOG(Info,
           "CTransport::OnSend, time=" << GetTickCount() - blockedAt << ", bCmd=" << m_bCmd << " SAVE cmd="
                                       << commands.size() << ",save voip=" << voice.size() << " this=" << this);
    blockedAt = GetTickCount();
    if (Drain(commands) != UC_OK || Drain(voice) != UC_OK)
        return;
    writable = true;
    net.OnSend(m_bCmd);
}

void CArmTransport::OnDisconnect(int reason, ITransport &)
{
    writable = false;
    watchTimer.Cancel();
    connection.reset();
    net.OnTransportOver(reason, m_bCmd);
}

int CArmTransport::GetOption(std::uint32_t &value, bool selector)
{
    if (!connection)
        return UC_ERROR_NOT_AVAILABLE;
    const auto figure = ::GetOption<std::int64_t>(*connection, selector ? OPT_SECOND_FIGURE : OPT_FIRST_FIGURE);
    value = std::uint32_t(figure.value_or(value));
    return figure ? UC_OK : UC_ERROR_INVALID_ARGUMENT;
}

int CArmTransport::SetBW(std::uint32_t bandwidth)
{
    UC_LOG(Info, "CTransport::SetBW, dwBW=" << bandwidth << ", bCmd=" << m_bCmd << " this=" << this);
    return connection ? connection->SetOption(OPT_BANDWIDTH, std::int64_t(bandwidth)) : int(UC_ERROR_NOT_AVAILABLE);
}

std::uint32_t CArmTransport::GetRTT() const
{
    return connection ? std::uint32_t(::GetOption<std::int64_t>(*connection, TP_OPT_CURRENT_RTT).value_or(0)) : 0;
}

bool CArmTransport::IsAlive() const
{
    return connection && ::GetOption<std::int64_t>(*connection, TP_OPT_TRANSPORT_ALIVE) == 1;
}

void CArmTransport::OnReleased()
{
    UC_LOG(Info, "CTransport::~CTransport, m_bCmd=" << m_bCmd << " this=" << this);
    Disconnect(UC_OK);
}

void CArmTransport::Disconnect(int reason)
{
    watchTimer.Cancel();
    if (const auto last = std::exchange(connector, nullptr))
        last->CancelConnect();
    if (const auto last = std::exchange(connection, nullptr))
        last->Disconnect(reason);
}
