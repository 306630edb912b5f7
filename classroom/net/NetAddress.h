#pragma once

#include <netinet/in.h>

#include <cstdint>
#include <string>
#include <string_view>

/// An IPv4 endpoint: a host as it was given, name or dotted address, its port, and the address once it is resolved.
class CNetAddress
{
public:
    CNetAddress() = default;
    CNetAddress(std::string host, std::uint16_t port) : host(std::move(host)), port(port) {}
    explicit CNetAddress(const sockaddr_in &address);

    /// Takes "host:port", or an http or https URL with or without a port.
    int Set(std::string_view text);

    /// The dotted address when no host was given.
    [[nodiscard]] std::string GetHost() const { return host.empty() ? IpToString(ip) : host; }
    [[nodiscard]] std::uint16_t GetPort() const { return port; }
    [[nodiscard]] sockaddr_in GetSocketAddress() const;

    /// "host:port", or the host alone when the port is the default one.
    [[nodiscard]] std::string ToString(std::uint16_t defaultPort = 80) const;
    /// The address is in network byte order.
    [[nodiscard]] static std::string IpToString(std::uint32_t ip);

    friend auto operator<=>(const CNetAddress &left, const CNetAddress &right) = default;

private:
    std::string host;
    std::uint32_t ip = 0; // network byte order
    std::uint16_t port = 0;
};
