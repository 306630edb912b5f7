/*
 * Gives a TP connection over UDP three ways to send: plain datagrams, a reliable stream and
 * numbered channel units that can be sent again. SendDataByUDP chooses by mode, and OnPdu sorts
 * what arrives in the same manner. Acknowledgements of the stream go to m_send_buffer, and once it
 * has room again, a sender that was turned away hears of it through OnSend. The answers to RTT2
 * requests yield the loss rates.
 */
#include "classroom/net/tp/TPUdpBase.h"

#include "classroom/base/LogWrapper.h"

#include <algorithm>

namespace {

constexpr int disconnectRequests = 5; // some of them will arrive
constexpr std::uint32_t lossPeriod = 60'000;
constexpr std::uint32_t enoughBytes = 40960; // with less, the loss of an interval is mere chance

} // namespace

CTPUdpBase::CTPUdpBase(CSmartPointer<ITransport> transport, std::string multicastId)
    : CTPBase(CONNECTION_TP_UDP, std::move(transport), std::move(multicastId))
{
    // With this on, KeepAlive sends requests that the peer answers. A plain keepalive brings no
    // answer that would set the count of unanswered turns back.
    m_loss.enabled = true;
    m_keepAliveInterval = std::chrono::seconds(5);
}

void CTPUdpBase::StartTimers()
{
    CTPBase::StartTimers();
    m_send_buffer.StartTimer();
}

void CTPUdpBase::StopTimers()
{
    CTPBase::StopTimers();
    m_send_buffer.StopTimer();
    m_recv_buffer.StopTimer();
    m_recv_bufferrtt.StopTimer();
}

int CTPUdpBase::SetOption(int option, const TransportValue &value)
{
    const auto *number = std::get_if<std::int64_t>(&value);
    // At least 1, because GetSendLimits subtracts 1 from the unsigned size; at most longestPart,
    // because the decoder at the other end refuses longer parts.
    if (number && option == TP_OPT_MAX_PACK_SIZE)
        m_nMaxPackSize = std::size_t(std::clamp<std::int64_t>(*number, 1, longestPart));
    else if (number && option == TP_OPT_MAX_DELAY)
        m_recv_bufferrtt.maximumDelay = std::uint16_t(*number);
    else if (number && option == TP_OPT_ORDERED_DELIVERY)
        m_recv_bufferrtt.ordered = *number != 0;
    else if (number && option == TP_OPT_TRANSPORT_PAUSE)
        m_recv_buffer.SetPaused(*number != 0); // the socket is still read, for the peer's acknowledgements
    else
        return CTPBase::SetOption(option, value);
    return UC_OK;
}

int CTPUdpBase::GetOption(int option, TransportValue &value)
{
    if (option != TP_OPT_SEND_BUFFER_USED)
        return CTPBase::GetOption(option, value);
    value = std::int64_t(m_send_buffer.GetBufferedLength());
    return UC_OK;
}

SendLimits CTPUdpBase::GetSendLimits() const
{
    // At a pack size of 1450, a plain message may have 1449 bytes and a channel message 1450. The
    // stream may take far more, since it can spread a message over several units.
    return {.plain = m_nMaxPackSize - 1, .channel = m_nMaxPackSize, .reliable = longestMessage, .datagrams = true};
}

int CTPUdpBase::SendPlainData(CDataPackage &package)
{
    if (!IsOpen())
        return UC_ERROR_WRONG_STATE;
    if (package.empty())
        return UC_ERROR_NOT_AVAILABLE;
    const int result = SendUnit(EncodeData(package));
    // After a failure the caller still has the message and can try again.
    if (result == UC_OK)
        package = CDataPackage();
    return result;
}

int CTPUdpBase::SendDataByUDP(CDataPackage &package, unsigned mode, int lifetime, std::uint8_t channel)
{
    // A message without a lifetime is never worth repeating, so it goes out plain whatever the
    // mode. This comes before the check, so that the plain limit applies to it.
    if (lifetime == 0)
        mode = SEND_PLAIN;
    const int refusal = GetSendLimits().Check(package.GetPackageLength(), mode);
    UC_CHECK(refusal == UC_OK, refusal);
    if (mode == SEND_PLAIN)
        return SendPlainData(package);
    if (mode == SEND_RELIABLE)
        return SendRUDPData(package);
    UC_CHECK(channel > 0, UC_ERROR_FAILURE);
    return SendChannelData(package, channel);
}

int CTPUdpBase::SendRUDPData(CDataPackage &package)
{
    if (!IsOpen())
        return UC_ERROR_NOT_AVAILABLE;
    // The message stays with the caller, and the flag makes OnAck call OnSend when there is room.
    if (!m_send_buffer.HasRoom()) {
        m_needOnSend = true;
        return UC_ERROR_INSUFFICIENT;
    }
    // A copy, because it is kept for longer than the caller's bytes are there.
    m_send_buffer.SendRUDPData(package, m_nMaxPackSize);
    package = CDataPackage();
    return UC_OK;
}

int CTPUdpBase::SendChannelData(CDataPackage &package, std::uint8_t channel)
{
    if (!IsOpen())
        return UC_ERROR_NOT_AVAILABLE;
    const std::uint32_t number = m_channelNumbers[channel]++;
    // The units are kept in a ring: the number modulo its size gives the place, and whatever was
    // there is overwritten.
    SentToChannel &sent = m_send_bufferrtt[number % m_send_bufferrtt.size()];
    sent = {number, EncodePdu(CTPPduRUDPChannelData{.number = number, .channel = channel, .payload = package})};
    package = CDataPackage();
    // The result is not passed on. A unit that fails here can be asked for with a NACK, like one
    // lost on the way.
    SendRaw(sent.unit);
    return UC_OK;
}

void CTPUdpBase::ResendChannelData(const CTPPduNACK &request)
{
    for (std::uint32_t number : request.missing()) {
        SentToChannel &sent = m_send_bufferrtt[number % m_send_bufferrtt.size()];
        // By now the place may hold a unit of another number, or none at all; such a request stays
        // without an answer.
        if (sent.number == number && !sent.unit.empty())
            SendRaw(sent.unit);
    }
}

int CTPUdpBase::SendRaw(CDataPackage unit)
{
    // Read before sending, because the transport may take the bytes out of the unit.
    const std::size_t length = unit.GetPackageLength();
    const int result = m_transport->SendData(unit);
    if (result == UC_OK)
        m_totalSent += std::uint32_t(length);
    return result;
}

template <class Pdu>
void CTPUdpBase::OnAck(const Pdu &pdu)
{
    m_send_buffer.Ack(pdu);
    // The exchange stands last, so the flag is cleared only when there is both room and a sink to
    // tell.
    if (m_send_buffer.HasRoom() && m_sink && std::exchange(m_needOnSend, false))
        m_sink->OnSend(*this);
}

void CTPUdpBase::SendDisconn(int reason)
{
    for (int i = 0; i < disconnectRequests; ++i)
        Send(CTPPduDisconnReq{std::uint32_t(reason)});
}

bool CTPUdpBase::OnPdu(CTPPdu &pdu)
{
    // Until the connection is open the base decides, and it expects neither data nor sequenced
    // units.
    if (!IsOpen())
        return CTPBase::OnPdu(pdu);
    bool expected = true;
    std::visit(
        Overload{
            [this](CTPPduRUDPData &data) { m_recv_buffer.RecvData(std::move(data)); },
            [this](CTPPduRUDPDataSplitFirst &data) { m_recv_buffer.RecvData(std::move(data)); },
            [this](CTPPduNACK &request) {
                if (request.ofChannels)
                    ResendChannelData(request);
                else
                    OnAck(request);
            },
            [this](CTPPduACK &answer) {
                // Channel units stay in their ring until they are overwritten, so an
                // acknowledgement of them frees nothing.
                if (!answer.ofChannels)
                    OnAck(answer);
            },
            [this](CTPPduRUDPChannelData &data) { RecvChannelData(data.number, std::move(data.payload)); },
            [this](CTPPduRUDPChannelDataSplitFirst &data) { RecvChannelData(data.number, std::move(data.payload)); },
            [this]<TPPduType Type>(CTPPduData<Type> &data) {
                // Plain data is dropped during a pause, while units of the stream still go to
                // m_recv_buffer, which knows of the pause itself.
                if (!m_recv_buffer.IsPaused())
                    DeliverData(std::move(data.payload));
            },
            [&](auto &) { expected = CTPBase::OnPdu(pdu); },
        },
        pdu);
    return expected;
}

// What is dropped counts as arrived: nobody should ask for it again.
void CTPUdpBase::RecvChannelData(std::uint32_t number, CDataPackage payload)
{
    m_recv_bufferrtt.RecvData(number, m_recv_buffer.IsPaused() ? CDataPackage() : std::move(payload));
}

void CTPUdpBase::OnRecvRTT2(std::uint32_t rtt, std::uint32_t receivedByPeer)
{
    const std::uint32_t now = GetTickCount();
    // Answers within a minute of the last evaluation are ignored, their round trip time included.
    if (now - m_lastLossTime < lossPeriod)
        return;
    m_lastLossTime = now;
    m_dwCurrentRTT = rtt;
    // Worked out before Evaluate, which is given the new totals.
    const bool sentLittle = m_totalSent - m_loss.lastSent < enoughBytes;
    m_loss.Evaluate(m_totalSent, receivedByPeer);
    // After only 30000 bytes, an interval rate of 20 beside an overall rate of 3 becomes 3; after
    // 50000 bytes it stays 20.
    if (sentLittle)
        m_loss.intervalRate = std::min(m_loss.intervalRate, m_loss.rate);
    UC_LOG(Info,
           "CTPUdpBase::OnRecvRTT2, rtt time=" << rtt << ", dwRecvTotal=" << receivedByPeer
                                               << ", sendTotal=" << m_totalSent << ", lost rate=" << m_loss.rate
                                               << ", lost rate interval=" << m_loss.intervalRate);
}

void CTPUdpBase::OnSend(ITransport &)
{
    // What already waits goes out before the layer above is invited to add more.
    m_send_buffer.SendWaiting();
    if (m_sink)
        m_sink->OnSend(*this);
}
