#include "classroom/net/http/HttpProxyInfo.h"

#include "classroom/base/TextUtils.h"
#include "classroom/net/http/HttpUrl.h"

bool CHttpProxyInfo::Init(std::string_view hostPort, ProxyType newType)
{
    const auto [name, givenPort] = SplitHostPort(hostPort);
    host = Trim(name);
    port = givenPort;
    type = newType;
    if (port == 0)
        port = IsSocks() ? 1080 : 80;
    return !host.empty();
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
