#pragma once

#include "classroom/net/IPCSap.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <unistd.h>

#include <string>

/// The other end of a connection, on the test's own thread. It waits up to ten seconds for what it is asked for.
class Peer
{
public:
    explicit Peer(CIPCSap socket) : socket(std::move(socket)) {}

    explicit operator bool() const { return bool(socket); }
    void write(std::string_view bytes)
    {
        while (!bytes.empty() && wait(POLLOUT)) {
            bytes.remove_prefix(
                std::size_t(std::max<ssize_t>(send(socket.GetHandle(), bytes.data(), bytes.size(), MSG_NOSIGNAL), 0)));
        }
    }
    /// What one read gives; empty when the connection has ended, or nothing came.
    std::string read()
    {
        std::string bytes(0x10000, 0);
        wait(POLLIN);
        bytes.resize(std::size_t(std::max<ssize_t>(recv(socket.GetHandle(), bytes.data(), bytes.size(), 0), 0)));
        return bytes;
    }
    std::string read(std::size_t length)
    {
        std::string bytes;
        for (std::string more; bytes.size() < length && !(more = read()).empty();)
            bytes += more;
        return bytes;
    }
    void close() { socket.Close(); }

protected:
    bool wait(short events, int milliseconds = 10000)
    {
        pollfd waiting = {socket.GetHandle(), events, 0};
        return poll(&waiting, 1, milliseconds) > 0;
    }

    CIPCSap socket;
};

/// An address on which only this process listens: its ports stay free when they are given up.
inline in_addr_t ownHost() { return 0x7F400000 + in_addr_t(getpid()); }

/// A socket of its own port, unless told otherwise a free one on 127.0.0.1.
class LoopbackPort : public Peer
{
public:
    explicit LoopbackPort(int type, in_addr_t host = INADDR_LOOPBACK, std::uint16_t port = 0)
        : Peer(CIPCSap::Open(AF_INET, type))
    {
        sockaddr_in loopback = {};
        loopback.sin_family = AF_INET;
        loopback.sin_addr.s_addr = htonl(host);
        loopback.sin_port = htons(port);
        EXPECT_EQ(bind(socket.GetHandle(), reinterpret_cast<sockaddr *>(&loopback), sizeof loopback), 0);
    }

    [[nodiscard]] CNetAddress address() const
    {
        return {socket.GetLocalAddr()->GetHost(), socket.GetLocalAddr()->GetPort()};
    }
    void sendTo(std::string_view bytes, const CNetAddress &to)
    {
        sockaddr_in native = to.GetSocketAddress();
        native.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        sendto(socket.GetHandle(), bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr *>(&native), sizeof native);
    }
};

class Listener : public LoopbackPort
{
public:
    Listener() : LoopbackPort(SOCK_STREAM) { EXPECT_EQ(listen(socket.GetHandle(), 16), 0); }

    /// Not valid when nobody comes.
    Peer accept()
    {
        wait(POLLIN);
        return Peer(CIPCSap(accept4(socket.GetHandle(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)));
    }
};

/// A port that neither accepts nor refuses, as behind a firewall: its one place to wait is taken.
class SilentPort : public LoopbackPort
{
public:
    explicit SilentPort(in_addr_t host = INADDR_LOOPBACK, std::uint16_t port = 0)
        : LoopbackPort(SOCK_STREAM, host, port)
    {
        EXPECT_EQ(listen(socket.GetHandle(), 0), 0);
        sockaddr_in own = address().GetSocketAddress();
        own.sin_addr.s_addr = htonl(host);
        connect(first.GetHandle(), reinterpret_cast<sockaddr *>(&own), sizeof own);
        EXPECT_TRUE(wait(POLLIN));
    }

    void makeRoom() { CIPCSap(accept(socket.GetHandle(), nullptr, nullptr)).Close(); }

private:
    const CIPCSap first = CIPCSap::Open(AF_INET, SOCK_STREAM);
};
