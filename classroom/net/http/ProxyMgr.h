#pragma once

#include "classroom/net/http/HttpProxyInfo.h"

#include <memory>
#include <mutex>
#include <string>
#include <vector>

/// Knows the proxies: those that the application sets, then those of the usual variables http_proxy, https_proxy,
/// all_proxy and no_proxy. Use CSingletonT<CProxyManager>::Instance().
class CProxyManager
{
public:
    using Proxies = std::vector<std::shared_ptr<CHttpProxyInfo>>;

    CProxyManager();

    /// Takes "[http://|socks4://|socks5://][name:password@]host[:port]", the preferred one first, in place of what was
    /// set before. Texts that are none of these are left out.
    void SetProxies(const std::vector<std::string> &texts);
    [[nodiscard]] bool IsProxyUsed() const;

    /// The proxies for a destination, in the order in which to try each of them once. `secure` chooses https_proxy in
    /// place of http_proxy.
    [[nodiscard]] Proxies GetProxyInfo(const std::string &host, bool secure) const;
    /// This one has failed: it comes last from now on.
    void ResetProxyInfo(const std::shared_ptr<CHttpProxyInfo> &failed);

private:
    enum class Use { Always, Plain, Secure };
    struct Entry {
        std::shared_ptr<CHttpProxyInfo> proxy;
        Use use;
        bool fromEnvironment;
    };

    void Add(std::string_view text, Use use, bool fromEnvironment);
    bool IsExcluded(const std::string &host) const;

    mutable std::mutex mutex;
    std::vector<Entry> entries;
    std::vector<std::string> excluded; // hosts and domains that environment proxies are not for
};
