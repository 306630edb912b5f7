#include "classroom/base/Error.h"
#include "classroom/net/IPCSap.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>

TEST(NetAddress, TakesHostAndPortFromTextAndUrl)
{
    struct Case {
        std::string text, host;
        std::uint16_t port;
    };
    for (const auto &[text, host, port] : {Case{"10.1.2.3:8080", "10.1.2.3", 8080},
                                           {"http://a.example", "a.example", 80},
                                           {"https://a.example/path", "a.example", 443},
                                           {"http://a.example:81/path?x=1:2", "a.example", 81},
                                           {"a.example", "a.example", 0},
                                           {std::string(255, 'a') + ":1", std::string(255, 'a'), 1}}) {
        CNetAddress address;
        EXPECT_EQ(address.Set(text), UC_OK) << text;
        EXPECT_EQ(address.GetHost(), host) << text;
        EXPECT_EQ(address.GetPort(), port) << text;
    }
}

TEST(NetAddress, RefusesWhatIsNoAddress)
{
    CNetAddress address("kept", 5);
    EXPECT_EQ(address.Set(std::string(256, 'a') + ":1"), UC_ERROR_WRONG_STATE);
    EXPECT_EQ(address.Set("host:"), UC_ERROR_INVALID_ARGUMENT);
    EXPECT_EQ(address.Set("host:65536"), UC_ERROR_INVALID_ARGUMENT);
    EXPECT_EQ(address.ToString(), "kept:5");
}

TEST(NetAddress, PrintsThePortUnlessItIsTheDefault)
{
    EXPECT_EQ(CNetAddress("10.0.0.1", 80).ToString(), "10.0.0.1");
    EXPECT_EQ(CNetAddress("10.0.0.1", 8080).ToString(), "10.0.0.1:8080");

    sockaddr_in loopback = {};
    loopback.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    loopback.sin_port = htons(99);
    EXPECT_EQ(CNetAddress(loopback).ToString(), "127.0.0.1:99");
}

TEST(IPCSap, KnowsWhetherTheMachineStillHasAnAddress)
{
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    for (const auto &[ip, own] : {std::pair(0x7f000001, true), {0x7f000002, true}, {0xc0000201, false}}) {
        address.sin_addr.s_addr = htonl(std::uint32_t(ip));
        EXPECT_EQ(CIPCSap::IsOwn(CNetAddress(address)), own) << CNetAddress(address).GetHost();
    }
}
