#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/base/MsgQueue.h"
#include "classroom/base/ReferenceControl.h"
#include "classroom/net/NetAddress.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

class CThreadWrapper;
class ITransport;

/// What can be asked of and told to a transport. Numbers and flags travel as std::int64_t; the protocols above the
/// sockets have options of their own.
enum TransportOption : int {
    TP_OPT_TRANSPORT_FIO_NREAD = 1001,  // bytes that wait in the socket
    TP_OPT_TRANSPORT_FD = 1003,         // the socket; setting -1 makes the transport forget it without closing it
    TP_OPT_TRANSPORT_LOCAL_ADDR = 1004, // CNetAddress
    TP_OPT_TRANSPORT_PEER_ADDR = 1005,  // CNetAddress
    TP_OPT_TRANSPORT_ALIVE = 1006,      // whether the connection is open and answered
    TP_OPT_TRANSPORT_TYPE = 1007,       // the ConnectionType
    TP_OPT_TRANSPORT_KEEPALIVE = 1008,
    TP_OPT_TRANSPORT_RCVBUF = 1009,
    TP_OPT_TRANSPORT_SNDBUF = 1010,
    TP_OPT_TRANSPORT_TOS = 1012,
    TP_OPT_BIND_THREAD = 1014,          // BindThread *; asking gives the std::shared_ptr<CThreadWrapper>
    TP_OPT_SERVER_INFO = 1016,          // always 0
    TP_OPT_TRANSPORT_SEND_LIMIT = 1021, // the conference sets it; sockets have no such thing
    TP_OPT_TRANSPORT_TCP_NODELAY = 1022,
    TP_OPT_TRANSPORT_FORCE_SEND = 1024, // try the next send at once, though the last one was refused
    TP_OPT_TRANSPORT_RCVLOWAT = 1033,
    TP_OPT_TRANSPORT_PAUSE = 1040, // the sink cannot keep up: streams are read no further, and media is dropped
};

/// How SendDataByUDP sends; every other mode is for data of a channel.
enum SendMode : unsigned { SEND_PLAIN = 0, SEND_CHANNEL = 2, SEND_RELIABLE = 3 };

/// The longest packages that a transport takes.
struct SendLimits {
    std::size_t plain = SIZE_MAX, channel = SIZE_MAX, reliable = SIZE_MAX;
    bool datagrams = false; // else there is but the plain way to send

    /// UC_OK, or why such a package is refused.
    [[nodiscard]] int Check(std::size_t length, unsigned mode) const;
};

/// Moves a transport to another network thread, where the messages run next, from the last to the first. Not from
/// inside its OnReceive: the rest of what has arrived is handed up on the old thread.
struct BindThread {
    std::shared_ptr<CThreadWrapper> thread;
    std::string multicastId; // the group of transports that its load counts for, if any
    std::vector<std::unique_ptr<IMsg>> messages;
};

using TransportValue =
    std::variant<std::int64_t, std::string, CNetAddress, std::shared_ptr<CThreadWrapper>, BindThread *>;

/// Hears from one transport, on the thread where the transport lives. After OnDisconnect it hears no more.
class ITransportSink
{
public:
    /// The package is good for this call only; a copy of it lasts.
    virtual void OnReceive(CDataPackage &package, ITransport &transport) = 0;
    /// There is room again after a send that answered UC_ERROR_INSUFFICIENT.
    virtual void OnSend(ITransport &transport) = 0;
    virtual void OnDisconnect(int reason, ITransport &transport) = 0;

protected:
    ~ITransportSink() = default;
};

/// A connected channel that carries packages both ways.
class ITransport : public IReferenceControl
{
public:
    /// From here on the sink hears what arrives. A later sink takes the place of the first.
    virtual int Open(ITransportSink &sink) = 0;
    [[nodiscard]] virtual ITransportSink *GetSink() const = 0;

    /// UC_OK: all bytes are taken. A transport that lives on the caller's thread reads them off the package; any other
    /// leaves the package as it is. UC_ERROR_INSUFFICIENT: it took some or none; send what the package still holds
    /// after the sink's OnSend.
    virtual int SendData(CDataPackage &package) = 0;
    /// The same over reliable UDP, whose protocol knows the modes; other transports send as ever.
    virtual int SendDataByUDP(CDataPackage &package, unsigned mode, int lifetime, std::uint8_t channel);
    [[nodiscard]] virtual SendLimits GetSendLimits() const { return {}; }

    /// UC_ERROR_INVALID_ARGUMENT for an option that the transport does not know, or a value of the wrong type.
    virtual int SetOption(int option, const TransportValue &value) = 0;
    virtual int GetOption(int option, TransportValue &value) = 0;

    /// Closes the transport. The sink hears nothing of it, and nothing more. After UC_ERROR_NETWORK the system does not
    /// go on trying to deliver what it still has.
    virtual int Disconnect(int reason) = 0;
};

/// GetOption<std::int64_t>(transport, TP_OPT_TRANSPORT_TYPE): nothing when the transport does not answer that.
template <class T>
[[nodiscard]] std::optional<T> GetOption(ITransport &transport, int option)
{
    TransportValue value;
    const T *answer = transport.GetOption(option, value) == 0 ? std::get_if<T>(&value) : nullptr;
    return answer ? std::optional<T>(*answer) : std::nullopt;
}
