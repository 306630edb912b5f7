#pragma once

#include "classroom/net/http/Authenticator.h"

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

enum class ProxyType { Http = 1, SecondHttp = 2, Socks4 = 3, Socks5 = 4 };

// A proxy, or a server that asks who we are, and how to log in there. Threads share a record, so its credentials are
// locked; the rest never changes once it is handed out.
class CHttpProxyInfo {
public:
    // "host" or "host:port"; the usual port of the type when there is none. False without a host.
    [[nodiscard]] bool Init(std::string_view hostPort, ProxyType type);

    const std::string &GetHost() const { return host; }
    std::uint16_t GetPort() const { return port; }
    ProxyType GetType() const { return type; }
    bool IsSocks() const { return type >= ProxyType::Socks4; }
    bool HasSameEndpoint(const CHttpProxyInfo &other) const { return host == other.host && port == other.port; }

    [[nodiscard]] HttpCredentials GetCredentials() const;
    void SetCredentials(HttpCredentials newCredentials);

private:
    std::string host;
    std::uint16_t port = 0;
    ProxyType type = ProxyType::Http;

    mutable std::mutex mutex;
    HttpCredentials credentials;
};
