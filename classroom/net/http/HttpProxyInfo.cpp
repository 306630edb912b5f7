/*
 * Builds proxy records from text and guards their credentials with a mutex, handing them out and
 * taking them in by value.
 */
#include "classroom/net/http/HttpProxyInfo.h"

#include "classroom/base/TextUtils.h"
#include "classroom/net/http/HttpUrl.h"

std::shared_ptr<CHttpProxyInfo> CHttpProxyInfo::Create(std::string_view hostPort, ProxyType type)
{
    const auto [name, port] = SplitHostPort(hostPort);
    const std::uint16_t usualPort = type == ProxyType::Http ? 80 : 1080;
    const std::string host(Trim(name));
    // Port 0 means that none was given: "proxy" gets port 80 for Http and 1080 for the SOCKS
    // types.
    return host.empty() ? nullptr : std::make_shared<CHttpProxyInfo>(host, port ? port : usualPort, type);
}

HttpCredentials CHttpProxyInfo::GetCredentials() const
{
    const std::lock_guard lock(mutex);
    return credentials;
}

void CHttpProxyInfo::SetCredentials(HttpCredentials newCredentials)
{
    const std::lock_guard lock(mutex);
    credentials = std::move(newCredentials);
}
