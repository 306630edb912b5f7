#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/Connector.h"
#include "classroom/net/tp/LossMeasurement.h"
#include "classroom/net/tp/TPPdu.h"

#include <functional>

/// What TP endpoints answer beside the options of their sockets.
enum TPOption : int {
    TP_OPT_KEEPALIVE_INTERVAL = 1015, // seconds
    TP_OPT_MULTICAST_ID = 1017,       // the channel identifier, a std::string
    TP_OPT_CURRENT_RTT = 1023,        // milliseconds
    TP_OPT_RESERVED = 1025,           // no endpoint answers it
    TP_OPT_LOSS_RATE = 1026,          // percent
    TP_OPT_LOSS_MEASURE = 1027,       // whether to measure that
    TP_OPT_LOSS_RATE_INTERVAL = 1028, // percent since the last measurement
};

/// One end of a TP connection, over a transport of its own. To the layer above it is a transport, too, which keeps
/// messages apart. It lives on the network thread of the one below.
class CTPBase : public CReferenceControlTimerDeleteT<ITransport>, protected ITransportSink
{
public:
    /// Comes to terms with the peer. The one answer is UC_OK, or why there is no connection; Disconnect withdraws the
    /// question.
    using Answer = std::function<void(int result)>;
    void Connect(Answer answer);

    int Open(ITransportSink &sink) override;
    [[nodiscard]] ITransportSink *GetSink() const override { return m_sink; }
    int SetOption(int option, const TransportValue &value) override;
    int GetOption(int option, TransportValue &value) override;
    int Disconnect(int reason) override;

protected:
    enum class Status { Closed, Connecting, Open };

    CTPBase(ConnectionType type, CSmartPointer<ITransport> transport, std::string multicastId);

    virtual void StartHandShake() {}
    void FinishHandShake();
    /// False for a unit that this end does not expect now, which ends the connection.
    virtual bool OnPdu(CTPPdu &pdu);
    virtual void OnRecvRTT2(std::uint32_t rtt, std::uint32_t receivedByPeer) = 0;
    void DeliverData(CDataPackage message);

    virtual int SendUnit(CDataPackage unit) = 0;
    virtual void SendDisconn(int reason) = 0;
    template <class Pdu>
    int Send(Pdu pdu)
    {
        return SendUnit(EncodePdu(std::move(pdu)));
    }

    virtual void StartTimers();
    virtual void StopTimers() { m_timer.Cancel(); }

    /// Tells whoever uses the connection, or waits for it, that it is over. The peer is not told.
    void Close(int reason, int answer = UC_ERROR_CONNECT_FAILED);

    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnDisconnect(int reason, ITransport &) override { Close(reason); }

    const ConnectionType m_type;
    const CSmartPointer<ITransport> m_transport;
    std::string m_multicastId;
    Status m_status = Status::Closed;
    ITransportSink *m_sink = nullptr;
    std::uint32_t m_dwCurrentRTT = 50;
    std::uint32_t m_totalSent = 0; // every byte of the protocol, and it wraps
    std::uint32_t m_lastSendTime = GetTickCount();
    std::chrono::seconds m_keepAliveInterval{10};
    LossMeasurement m_loss;

private:
    void OnReleased() override { Disconnect(UC_OK); }
    int Bind(BindThread &request);
    void OnInvalidPdu(std::uint8_t type);
    void OnTimer();
    void OnRecvRTT(std::uint32_t rtt);
    void LogFigures();
    void KeepAlive();

    std::shared_ptr<CThreadWrapper> m_thread = CThreadManager::GetCurrentThread();
    Answer m_answer;
    CDataPackage m_received; // bytes not yet used
    std::uint32_t m_totalReceived = 0;
    std::uint32_t m_dwLastRecvTime = GetTickCount();
    int m_unanswered = 0; // questions, one with each turn of the timer
    struct {
        std::uint32_t time = GetTickCount(), sent = 0, received = 0;
    } m_logged;
    CTimerWrapper m_timer; // of the handshake, then of keeping the connection alive
};
