#include "classroom/net/http/ProxyMgr.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/TextUtils.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <sstream>
#include <utility>

namespace {

struct Scheme {
    std::string_view name;
    ProxyType type;
};

constexpr Scheme schemes[] = {
    {"http", ProxyType::Http},    {"socks4", ProxyType::Socks4}, {"socks4a", ProxyType::Socks4},
    {"socks", ProxyType::Socks5}, {"socks5", ProxyType::Socks5}, {"socks5h", ProxyType::Socks5},
};

std::shared_ptr<CHttpProxyInfo> makeProxy(std::string_view text)
{
    ProxyType type = ProxyType::Http;
    if (const std::size_t colon = text.find("://"); colon != std::string_view::npos) {
        const auto scheme = std::ranges::find_if(
            schemes, [&](const Scheme &known) { return EqualNoCase(known.name, text.substr(0, colon)); });
        if (scheme == std::end(schemes))
            return nullptr;
        type = scheme->type;
        text.remove_prefix(colon + 3);
    }
    text = text.substr(0, text.find('/', text.rfind('@') + 1));
    const std::size_t at = text.rfind('@');
    const auto proxy = CHttpProxyInfo::Create(text.substr(at + 1), type);
    if (proxy && at != std::string_view::npos) {
        const std::string_view login = text.substr(0, at);
        const std::size_t colon = std::min(login.find(':'), login.size());
        proxy->SetCredentials(
            {PercentDecode(login.substr(0, colon)), PercentDecode(login.substr(std::min(colon + 1, login.size())))});
    }
    return proxy;
}

std::string readVariable(std::string name)
{
    const char *value = std::getenv(name.c_str());
    if (!value) {
        std::ranges::transform(name, name.begin(), [](char c) { return c == '_' ? c : char(c - 'a' + 'A'); });
        value = std::getenv(name.c_str());
    }
    return value ? value : "";
}

} // namespace

CProxyManager::CProxyManager()
{
    Add(readVariable("http_proxy"), Use::Plain, true);
    Add(readVariable("https_proxy"), Use::Secure, true);
    Add(readVariable("all_proxy"), Use::Always, true);
    std::istringstream hosts(readVariable("no_proxy"));
    for (std::string host; std::getline(hosts, host, ',');)
        excluded.emplace_back(Trim(Trim(host), "."));
}

void CProxyManager::SetProxies(const std::vector<std::string> &texts)
{
    const std::lock_guard lock(mutex);
    const auto environment = std::exchange(entries, {});
    for (const std::string &text : texts)
        Add(text, Use::Always, false);
    std::ranges::copy_if(environment, std::back_inserter(entries), &Entry::fromEnvironment);
}

bool CProxyManager::IsProxyUsed() const
{
    const std::lock_guard lock(mutex);
    return !entries.empty();
}

CProxyManager::Proxies CProxyManager::GetProxyInfo(const std::string &host, bool secure) const
{
    const std::lock_guard lock(mutex);
    const bool excludes = IsExcluded(host);
    const Use unused = secure ? Use::Plain : Use::Secure;
    Proxies proxies;
    for (const Entry &entry : entries)
        if (entry.use != unused && !(entry.fromEnvironment && excludes)
            && std::ranges::find(proxies, entry.proxy) == proxies.end())
            proxies.push_back(entry.proxy);
    return proxies;
}

void CProxyManager::ResetProxyInfo(const std::shared_ptr<CHttpProxyInfo> &failed)
{
    const std::lock_guard lock(mutex);
    std::ranges::stable_partition(entries, [&](const Entry &entry) { return entry.proxy != failed; });
}

void CProxyManager::Add(std::string_view text, Use use, bool fromEnvironment)
{
    if (text.empty())
        return;
    auto proxy = makeProxy(text);
    if (!proxy) {
        UC_LOG(Error, "CProxyManager::Add, this is no proxy that we know");
        return;
    }
    // One record for one proxy, so that a person logs in there once.
    for (const Entry &entry : entries)
        if (entry.proxy->GetHost() == proxy->GetHost() && entry.proxy->GetPort() == proxy->GetPort())
            proxy = entry.proxy;
    entries.push_back({proxy, use, fromEnvironment});
}

bool CProxyManager::IsExcluded(const std::string &host) const
{
    return std::ranges::any_of(excluded, [&](const std::string &domain) {
        return domain == "*" || EqualNoCase(host, domain)
            || (!domain.empty() && host.size() > domain.size()
                && EqualNoCase(std::string_view(host).substr(host.size() - domain.size() - 1), "." + domain));
    });
}
