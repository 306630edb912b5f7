#include "classroom/net/IPCSap.h"

#include <sys/ioctl.h>
#include <unistd.h>

#include <cerrno>

CIPCSap &CIPCSap::operator=(CIPCSap &&other) noexcept
{
    Close();
    handle = other.Release();
    return *this;
}

CIPCSap CIPCSap::Open(int family, int type) { return CIPCSap(socket(family, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)); }

bool CIPCSap::IsOwn(const CNetAddress &local)
{
    sockaddr_in address = local.GetSocketAddress();
    address.sin_port = 0;
    const CIPCSap probe = Open(AF_INET, SOCK_DGRAM);
    return bind(probe.handle, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0
        || errno != EADDRNOTAVAIL;
}

void CIPCSap::Close()
{
    if (handle >= 0)
        close(Release());
}

bool CIPCSap::SetOption(int level, int name, int value)
{
    return setsockopt(handle, level, name, &value, sizeof value) == 0;
}

std::optional<int> CIPCSap::GetOption(int level, int name) const
{
    int value = 0;
    socklen_t size = sizeof value;
    return getsockopt(handle, level, name, &value, &size) == 0 ? std::optional(value) : std::nullopt;
}

std::optional<int> CIPCSap::GetReadable() const
{
    int count = 0;
    return ioctl(handle, FIONREAD, &count) == 0 ? std::optional(count) : std::nullopt;
}

std::optional<CNetAddress> CIPCSap::Ask(decltype(getsockname) *question) const
{
    sockaddr_in address = {};
    socklen_t size = sizeof address;
    const bool answered = question(handle, reinterpret_cast<sockaddr *>(&address), &size) == 0;
    return answered && address.sin_family == AF_INET ? std::optional(CNetAddress(address)) : std::nullopt;
}
