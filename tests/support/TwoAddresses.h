#pragma once

#include <QTcpServer>
#include <QTcpSocket>

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <cstring>

/// While it lives, "two.example" has two addresses, and on this port the first is dead: with its queue full, it ignores
/// whoever comes. The second is 127.0.0.1.
class TwoAddresses
{
public:
    static constexpr char host[] = "two.example", dead[] = "127.0.0.2", living[] = "127.0.0.1";

    explicit TwoAddresses(quint16 port)
    {
        deaf.setListenBacklogSize(0);
        EXPECT_TRUE(deaf.listen(QHostAddress(dead), port));
        deaf.pauseAccepting();
        first.connectToHost(dead, port);
        EXPECT_TRUE(first.waitForConnected());
    }

private:
    QTcpServer deaf;
    QTcpSocket first;
};

/// Takes the place of the system's for the whole program, so one source of it may include this.
extern "C" int getaddrinfo(const char *host, const char *service, const addrinfo *hints, addrinfo **found)
{
    static const auto ask = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!host || std::strcmp(host, TwoAddresses::host) != 0)
        return ask(host, service, hints, found);
    const int result = ask(TwoAddresses::dead, service, hints, found);
    while (result == 0 && *found)
        found = &(*found)->ai_next; // an address may come once for each kind of socket
    return result != 0 ? result : ask(TwoAddresses::living, service, hints, found);
}
