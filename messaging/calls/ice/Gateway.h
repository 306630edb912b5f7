#pragma once

#include "messaging/calls/sockets/Endpoint.h"

#include <optional>

/// A network may have IPv6 alone. Then a gateway (NAT64) stands for every address of IPv4 under a prefix of its own.
class Gateway
{
public:
    /// Of the network that this machine is in. Only where there is no way to the address of IPv4 is the name server
    /// asked, and waited for.
    static Gateway towards(const Endpoint &ipv4);

    /// None. Addresses stay as they are.
    Gateway() = default;
    /// From what the name server says of "ipv4only.arpa", a host that has two known addresses of IPv4 and no others.
    explicit Gateway(const QList<QHostAddress> &known);

    QHostAddress ipv4_to_ipv6(const QHostAddress &address) const;
    Endpoint ipv4_to_ipv6(const Endpoint &end) const { return {ipv4_to_ipv6(end.address), end.port}; }

private:
    struct Example {
        Q_IPV6ADDR address;
        int prefix; // bytes
    };

    std::optional<Example> example;
};
