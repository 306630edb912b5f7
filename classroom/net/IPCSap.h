#pragma once

#include "classroom/net/NetAddress.h"

#include <sys/socket.h>

#include <optional>
#include <utility>

/// One socket, which is closed with its owner. It never blocks, and child processes do not get it.
class CIPCSap
{
public:
    CIPCSap() = default;
    explicit CIPCSap(int handle) : handle(handle) {}
    CIPCSap(CIPCSap &&other) noexcept : handle(other.Release()) {}
    CIPCSap &operator=(CIPCSap &&other) noexcept;
    ~CIPCSap() { Close(); }

    /// Not valid, with errno set, when that fails.
    [[nodiscard]] static CIPCSap Open(int family, int type);

    /// Whether this machine still has the address that a socket of its is bound to.
    [[nodiscard]] static bool IsOwn(const CNetAddress &local);

    explicit operator bool() const { return handle >= 0; }
    [[nodiscard]] int GetHandle() const { return handle; }
    /// Gives the socket away.
    int Release() { return std::exchange(handle, -1); }
    void Close();

    bool SetOption(int level, int name, int value);
    [[nodiscard]] std::optional<int> GetOption(int level, int name) const;
    [[nodiscard]] std::optional<int> GetReadable() const;
    /// Nothing for an IPv6 socket.
    [[nodiscard]] std::optional<CNetAddress> GetLocalAddr() const { return Ask(getsockname); }
    [[nodiscard]] std::optional<CNetAddress> GetRemoteAddr() const { return Ask(getpeername); }

private:
    std::optional<CNetAddress> Ask(decltype(getsockname) *question) const;

    int handle = -1;
};
