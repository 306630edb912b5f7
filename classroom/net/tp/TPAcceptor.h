#pragma once

#include "classroom/net/Transport.h"

#include <functional>
#include <memory>

/// The server's side of TP: accepts connections over TCP and over UDP, both at one port. It belongs to the thread that
/// made it, which hears of the connections and uses them. They live on without it.
class CTPAcceptor
{
public:
    using Accepted = std::function<void(CSmartPointer<ITransport> transport)>;

    explicit CTPAcceptor(Accepted accepted);
    ~CTPAcceptor();
    CTPAcceptor(const CTPAcceptor &) = delete;
    CTPAcceptor &operator=(const CTPAcceptor &) = delete;

    /// Takes a dotted address. Port 0 stands for a free one.
    int Open(const CNetAddress &local);
    [[nodiscard]] CNetAddress GetLocalAddr() const;

private:
    class Ports;

    const std::shared_ptr<Ports> ports;
};
