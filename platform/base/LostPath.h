#pragma once

#include <chrono>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

/// A path can go without a word: a cable is pulled beside Wi-Fi, a router starts anew. The system would believe in such
/// a connection for a quarter of an hour, and for ever when nothing is sent. Now it asks the other end after a while of
/// quiet, without waking the client, and gives up when nothing is answered for so long.
inline void noticeLostPath(int socket, std::chrono::seconds patience)
{
    const auto set = [socket](int level, int option, int value) {
        setsockopt(socket, level, option, &value, sizeof value);
    };
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, int(patience.count() * 2 / 3));
    set(IPPROTO_TCP, TCP_KEEPINTVL, 2); // several may be lost on a bad line
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, int(patience / std::chrono::milliseconds(1)));
}
