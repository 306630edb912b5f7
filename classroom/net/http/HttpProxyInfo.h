#pragma once

#include "classroom/net/http/Authenticator.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

enum class ProxyType { Http = 1, Socks4 = 3, Socks5 = 4 };

/// A proxy, or a server that asks who we are, and how to log in there. Threads share a record, so its credentials are
/// locked; the rest never changes.
class CHttpProxyInfo
{
public:
    CHttpProxyInfo(std::string host, std::uint16_t port, ProxyType type) : host(std::move(host)), port(port), type(type)
    {
    }
    /// Of "host" or "host:port"; the usual port of the type when there is none. Null without a host.
    [[nodiscard]] static std::shared_ptr<CHttpProxyInfo> Create(std::string_view hostPort, ProxyType type);

    const std::string &GetHost() const { return host; }
    std::uint16_t GetPort() const { return port; }
    ProxyType GetType() const { return type; }

    [[nodiscard]] HttpCredentials GetCredentials() const;
    void SetCredentials(HttpCredentials newCredentials);

private:
    const std::string host;
    const std::uint16_t port;
    const ProxyType type;

    mutable std::mutex mutex;
    HttpCredentials credentials;
};
