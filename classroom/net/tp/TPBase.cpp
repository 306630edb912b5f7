/*
 * Runs what TCP and UDP endpoints of a TP connection share: the status, the timer, the reading of
 * received bytes and the options. Connect opens the transport below and lets the derived class
 * shake hands; FinishHandShake then makes the connection open and answers the waiting caller.
 * Received bytes go through OnReceive, DecodePdu and OnPdu, and the payload of data units goes on
 * to the sink. Timeouts, invalid units, a peer that leaves and a local Disconnect all end in
 * Close, which takes effect once.
 */
#include "classroom/net/tp/TPBase.h"

#include "classroom/base/LogWrapper.h"

#include <cstdlib>
#include <limits>
#include <utility>

using namespace std::chrono_literals;

namespace {

// A peer that has been silent for so long is gone, before the connection stands and after.
constexpr std::chrono::milliseconds patience = 2min;
// Over UDP nobody else notices that a path has gone; but each keepalive there is a question. They are counted, because
// a process that stood still finds its answers late.
constexpr int mostUnanswered = 4;
constexpr std::uint32_t logPeriod = 120'000;
constexpr int steadyRTT = 20; // smaller changes are noise

} // namespace

CTPBase::CTPBase(ConnectionType type, CSmartPointer<ITransport> transport, std::string multicastId)
    : m_type(type), m_transport(std::move(transport)), m_multicastId(std::move(multicastId))
{
}

void CTPBase::Connect(Answer answer)
{
    m_answer = std::move(answer);
    m_status = Status::Connecting;
    // As long as the status is Connecting, a turn of this timer means that the handshake has taken
    // two minutes. FinishHandShake puts the same timer to its second use, the keepalive.
    m_timer.Schedule(patience, 0, [this] { OnTimer(); });
    const int result = m_transport->Open(*this);
    if (result != UC_OK)
        return Close(result, result);
    // The identifier travels behind a length field of one byte. 255 bytes still fit; with 256,
    // EncodePdu would cut the length to 0.
    if (m_multicastId.size() > std::numeric_limits<decltype(CTPPduConnReq::length)>::max())
        return Close(UC_ERROR_TOO_LONG, UC_ERROR_TOO_LONG);
    StartHandShake();
}

void CTPBase::FinishHandShake()
{
    // A repeated or late end of the handshake changes nothing. Above all, a connection that is
    // already closed must not become open again.
    if (m_status != Status::Connecting)
        return;
    m_status = Status::Open;
    StartTimers();
    // The answer leaves the member before it is called, so it is given once, and a later Close
    // turns to the sink instead.
    if (const Answer answer = std::exchange(m_answer, nullptr))
        answer(UC_OK);
}

int CTPBase::Open(ITransportSink &sink)
{
    // The sink is not owned. It has to stay alive until Disconnect or Close clears the pointer.
    m_sink = &sink;
    return UC_OK;
}

int CTPBase::SetOption(int option, const TransportValue &value)
{
    if (const auto *request = std::get_if<BindThread *>(&value); request && option == TP_OPT_BIND_THREAD)
        return Bind(**request);
    const auto *number = std::get_if<std::int64_t>(&value);
    if (number && option == TP_OPT_LOSS_MEASURE) {
        m_loss.enabled = *number != 0;
        return UC_OK;
    }
    if (number && option == TP_OPT_KEEPALIVE_INTERVAL) {
        UC_CHECK(*number > 0, UC_ERROR_INVALID_ARGUMENT);
        UC_LOG(Info, "CTPBase::SetOption, new keepalive interval=" << *number);
        m_keepAliveInterval = std::chrono::seconds(*number);
        if (m_status == Status::Connecting)
            StartTimers();
        return UC_OK;
    }
    // An option that is unknown here, or whose value has another type, is left to the transport
    // below.
    return m_transport->SetOption(option, value);
}

int CTPBase::GetOption(int option, TransportValue &value)
{
    switch (option) {
    case TP_OPT_TRANSPORT_TYPE: value = std::int64_t(m_type); return UC_OK;
    case TP_OPT_KEEPALIVE_INTERVAL: value = m_keepAliveInterval.count(); return UC_OK;
    case TP_OPT_MULTICAST_ID: value = m_multicastId; return UC_OK;
    case TP_OPT_CURRENT_RTT: value = std::int64_t(m_dwCurrentRTT); return UC_OK;
    case TP_OPT_RESERVED: return UC_ERROR_NOT_IMPLEMENTED;
    case TP_OPT_LOSS_RATE:
    case TP_OPT_LOSS_RATE_INTERVAL:
        // The value is written even while nothing is measured; the result tells the caller whether
        // it means anything.
        value = std::int64_t(option == TP_OPT_LOSS_RATE ? m_loss.rate : m_loss.intervalRate);
        return m_loss.enabled ? UC_OK : UC_ERROR_NOT_AVAILABLE;
    default: return m_transport->GetOption(option, value);
    }
}

int CTPBase::Bind(BindThread &request)
{
    if (m_status != Status::Open) {
        UC_LOG(Warn, "CTPBase::SetOption, status is not OK! status=" << m_status << " this=" << this);
        return UC_ERROR_NOT_AVAILABLE;
    }
    // Only a change of thread touches the timers. They stop at once, and a message in the request
    // starts them again; it holds a reference, so the endpoint lives at least until then.
    if (std::exchange(m_thread, request.thread) != request.thread) {
        StopTimers();
        request.messages.push_back(MakeMsg([self = CSmartPointer(this)] { self->StartTimers(); }));
    }
    return m_transport->SetOption(TP_OPT_BIND_THREAD, &request);
}

int CTPBase::Disconnect(int reason)
{
    UC_LOG(Info, "CTPBase::Disconnect(), aReason = " << reason << " m_status =" << m_status << " this=" << this);
    // Whoever disconnects wants no echo: with both cleared, Close finds nobody to tell.
    m_sink = nullptr;
    m_answer = nullptr;
    // The peer has to be told before Close, which disconnects the transport and sets a status in
    // which the TCP endpoint sends no such unit.
    if (m_status != Status::Closed)
        SendDisconn(reason);
    Close(reason);
    return UC_OK;
}

void CTPBase::Close(int reason, int answer)
{
    // The status changes before anything else, so that a call which comes back in during the steps
    // below returns here.
    if (std::exchange(m_status, Status::Closed) == Status::Closed)
        return;
    UC_LOG(Info, "CTPBase::Close, aReason=" << reason << " this=" << this);
    StopTimers();
    m_transport->Disconnect(reason);
    // Both are taken out before either is called. A caller still waiting for Connect gets
    // `answer`, and the sink then hears nothing; otherwise the sink gets `reason`.
    ITransportSink *const sink = std::exchange(m_sink, nullptr);
    if (const Answer waiting = std::exchange(m_answer, nullptr))
        waiting(answer);
    else if (sink)
        sink->OnDisconnect(reason, *this);
}

void CTPBase::OnReceive(CDataPackage &package, ITransport &)
{
    // Bytes of whatever kind are a sign of life, even before they are decoded.
    m_dwLastRecvTime = GetTickCount();
    m_unanswered = 0;
    m_totalReceived += std::uint32_t(package.GetPackageLength());
    m_received.DropReadBlocks();
    m_received.Append(package);
    // The status is part of the condition because a unit may close the connection while more bytes
    // wait behind it.
    while (m_status != Status::Closed && !m_received.empty()) {
        std::uint8_t type = 0;
        // Peeked before decoding, because DecodePdu takes the bytes away and OnInvalidPdu still
        // needs the type.
        m_received.Peek(&type, sizeof type);
        CTPPdu pdu;
        const int result = DecodePdu(m_received, pdu);
        // TCP may cut a unit anywhere: if 100 of 200 payload bytes are there, they stay in
        // m_received until the rest comes. A datagram has no rest to wait for, and sequenced units
        // do not belong on TCP, so there the same result is an error.
        if (result == UC_ERROR_INSUFFICIENT && m_type == CONNECTION_TP_TCP && !IsSequenced(type))
            return;
        if (result != UC_OK || !OnPdu(pdu))
            return OnInvalidPdu(type);
    }
}

void CTPBase::OnInvalidPdu(std::uint8_t type)
{
    const auto peer = ::GetOption<CNetAddress>(*m_transport, TP_OPT_TRANSPORT_PEER_ADDR);
    UC_LOG(Error,
           "CTPBase::OnReceive(), Invalid PDU type, byType=" << type << " status=" << m_status
                                                             << " peer addr=" << (peer ? peer->ToString() : ""));
    // A peer that sends data takes the connection for open, and over UDP nothing else would tell it otherwise.
    const bool isPlainData = type == TP_PDU_DATA || type == TP_PDU_DATA_LONG;
    if (m_type == CONNECTION_TP_UDP && (isPlainData || (IsSequenced(type) && m_status == Status::Connecting)))
        SendDisconn(UC_OK);
    Close(UC_ERROR_WRONG_STATE);
}

bool CTPBase::OnPdu(CTPPdu &pdu)
{
    // Handshake and sequenced units end in the last function, as not expected, unless a derived
    // class handles them before it calls this one.
    bool expected = true;
    std::visit(Overload{
                   [this](CTPPduDisconnReq &request) { Close(int(request.reason)); },
                   [](CTPPduKeepalive &) {},
                   [&]<TPPduType Type>(CTPPduData<Type> &data) {
                       expected = m_status == Status::Open;
                       if (expected)
                           DeliverData(std::move(data.payload));
                   },
                   [this](CTPPduRTT<TP_PDU_RTT_REQ> &request) { Send(CTPPduRTT<TP_PDU_RTT_RESP>{request.timestamp}); },
                   [this](CTPPduRTT<TP_PDU_RTT_RESP> &answer) { OnRecvRTT(GetTickCount() - answer.timestamp); },
                   [this](CTPPduRTT2<TP_PDU_RTT2_REQ> &request) {
                       Send(CTPPduRTT2<TP_PDU_RTT2_RESP>{request.timestamp, m_totalReceived});
                   },
                   [this](CTPPduRTT2<TP_PDU_RTT2_RESP> &answer) {
                       // The timestamp is this end's own, so one clock measures the way there and
                       // back. Unsigned subtraction survives its wrap: sent at 0xFFFFFFF0 and
                       // answered at 0x10 makes 32 ms.
                       OnRecvRTT2(GetTickCount() - answer.timestamp, answer.total);
                   },
                   [&](auto &) { expected = false; },
               },
               pdu);
    return expected;
}

void CTPBase::OnRecvRTT(std::uint32_t rtt)
{
    // From 50 ms, an answer of 70 changes nothing and one of 71 is taken over. The signed 64-bit
    // difference lets the value fall as well as rise.
    if (std::abs(std::int64_t(rtt) - m_dwCurrentRTT) <= steadyRTT)
        return;
    m_dwCurrentRTT = rtt;
    UC_LOG(Info, "CTPBase::OnRecvRTT, dwCurrentRTT=" << rtt << " this=" << this);
}

void CTPBase::DeliverData(CDataPackage message)
{
    if (m_sink)
        m_sink->OnReceive(message, *this);
    else
        UC_LOG(Warn, "CTPBase::OnReceive, can't get the sink,discard data, len =" << message.GetPackageLength());
}

void CTPBase::StartTimers()
{
    m_timer.Schedule(m_keepAliveInterval, 0, [this] { OnTimer(); });
}

void CTPBase::OnTimer()
{
    if (m_status == Status::Connecting)
        return Close(UC_ERROR_CONNECT_TIMEOUT, UC_ERROR_CONNECT_TIMEOUT);
    KeepAlive();
    LogFigures();
    const std::uint32_t silence = GetTickCount() - m_dwLastRecvTime;
    // Only UDP counts its turns, and OnReceive sets the count back to 0. At an interval of 5
    // seconds the fifth silent turn ends the connection, after 20 to 25 seconds instead of two
    // minutes.
    const bool isUdpGone = m_type == CONNECTION_TP_UDP && ++m_unanswered > mostUnanswered;
    if (!isUdpGone && silence < patience.count())
        return;
    UC_LOG(Warn, "CTPBase::OnTimer(), dwCurrent - m_dwLastRecvTime = " << silence << " this=" << this);
    if (m_type == CONNECTION_TP_UDP)
        SendDisconn(UC_ERROR_TIMED_OUT);
    Close(UC_ERROR_CONNECT_FAILED);
}

void CTPBase::LogFigures()
{
    const std::uint32_t now = GetTickCount();
    // OnTimer comes here at each turn, but the figures are logged at most once in two minutes, as
    // differences to the last ones. Unsigned subtraction keeps these right when a counter wraps.
    if (now - m_logged.time < logPeriod)
        return;
    UC_LOG(Info,
           "CTPBase::OnTimer(),send=" << m_totalSent - m_logged.sent << ", recv=" << m_totalReceived - m_logged.received
                                      << ", total send=" << m_totalSent << ", total recv=" << m_totalReceived
                                      << ", cur=" << now << ", last send=" << m_lastSendTime
                                      << ", last recvtime=" << m_dwLastRecvTime << " this=" << this);
    m_logged = {now, m_totalSent, m_totalReceived};
}

void CTPBase::KeepAlive()
{
    const std::uint32_t now = GetTickCount();
    const bool idle = now - m_lastSendTime >= std::chrono::milliseconds(m_keepAliveInterval).count();
    // While the total differs from the last one measured, each turn asks what has arrived, idle or
    // not. Otherwise only an idle connection sends something.
    if (m_loss.enabled && m_totalSent != m_loss.lastSent) {
        Send(CTPPduRTT2<TP_PDU_RTT2_REQ>{now, m_totalSent});
    } else if (idle && m_loss.enabled) {
        // Nothing was sent since the last measurement, so nothing can have been lost in this
        // interval.
        if (m_type == CONNECTION_TP_UDP)
            m_loss.intervalRate = 0;
        Send(CTPPduRTT<TP_PDU_RTT_REQ>{now});
    } else if (idle) {
        Send(CTPPduKeepalive());
    }
}
