#include "tests/classroom/net/tp/LossyWire.h"
#include "tests/classroom/net/tp/TPTest.h"

#include "classroom/net/tp/UdpTPClient.h"
#include "classroom/net/tp/UdpTPServer.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using namespace std::string_literals;
using testing::ElementsAre;

namespace {

// A client and a server with a wire between them.
class TPUdpTest : public TPTest
{
protected:
    TPUdpTest()
    {
        clientTransport->sent = [this](CDataPackage datagram) {
            wire.send(datagram, [this](CDataPackage arrived) { serverTransport->receive(std::move(arrived)); });
        };
        serverTransport->sent = [this](CDataPackage datagram) {
            wire.send(datagram, [this](CDataPackage arrived) { clientTransport->receive(std::move(arrived)); });
        };
    }

    void connect()
    {
        server->Connect([this](int result) { serverAnswer = result; });
        client->Connect([this](int result) { clientAnswer = result; });
        client->Open(clientSink);
        server->Open(serverSink);
        run(1s);
    }

    void run(EngineClock::duration time)
    {
        for (const auto end = EngineClock::now() + time; EngineClock::now() < end;) {
            clock.advance(5ms);
            wire.deliver();
            pump();
        }
    }

    LossyWire wire;
    TestSink clientSink, serverSink;
    int clientAnswer = -1, serverAnswer = -1;
    CSmartPointer<TestTransport> clientTransport = new TestTransport, serverTransport = new TestTransport;
    CSmartPointer<CUdpTPClient> client = new CUdpTPClient(clientTransport, "room");
    CSmartPointer<CUdpTPServer> server = new CUdpTPServer(serverTransport);
};

TEST_F(TPUdpTest, CarriesEveryKindOfMessageBothWays)
{
    connect();
    EXPECT_EQ(clientAnswer, UC_OK);
    EXPECT_EQ(serverAnswer, UC_OK);
    EXPECT_EQ(GetOption<std::string>(*server, TP_OPT_MULTICAST_ID), "room");
    const std::string big(3000, 'x');
    for (ITransport *end : {static_cast<ITransport *>(client.get()), static_cast<ITransport *>(server.get())}) {
        struct Case {
            std::string message;
            unsigned mode;
        };
        for (const auto &[message, mode] : {Case{"plain", SEND_PLAIN}, {big, SEND_RELIABLE}, {"voice", SEND_CHANNEL}}) {
            CDataPackage package(message);
            EXPECT_EQ(end->SendDataByUDP(package, mode, -1, 1), UC_OK);
            EXPECT_TRUE(package.empty());
        }
    }
    run(1s);
    EXPECT_THAT(clientSink.received, ElementsAre("plain", big, "voice"));
    EXPECT_THAT(serverSink.received, ElementsAre("plain", big, "voice"));

    client->Disconnect(7);
    run(1s);
    EXPECT_EQ(serverSink.reason, 7);
    EXPECT_TRUE(serverTransport->closed);
    EXPECT_EQ(clientSink.reason, 0);
}

// Every message is its own number, repeated.
TEST_F(TPUdpTest, KeepsTheReliableStreamWholeOverABadLink)
{
    wire.lost = 0.1;
    wire.repeated = 0.05;
    wire.late = 0.2;
    connect();
    const std::size_t words = 1024, messages = (100 << 20) / (words * sizeof(std::uint32_t));
    std::vector<std::uint32_t> message(words);
    std::uint32_t sent = 0;
    const auto send = [&] {
        std::ranges::fill(message, sent);
        CDataPackage package({reinterpret_cast<const char *>(message.data()), words * sizeof(std::uint32_t)});
        return client->SendDataByUDP(package, SEND_RELIABLE, -1, 0) == UC_OK;
    };
    std::uint32_t got = 0;
    while (got < messages) {
        while (sent < messages && send())
            ++sent;
        run(50ms);
        for (const std::string &arrived : std::exchange(serverSink.received, {})) {
            std::ranges::fill(message, got++);
            ASSERT_EQ(arrived, std::string_view(reinterpret_cast<const char *>(message.data()), arrived.size()));
            ASSERT_EQ(arrived.size(), words * sizeof(std::uint32_t));
        }
        ASSERT_EQ(clientSink.reason + serverSink.reason, 0);
    }
    EXPECT_GT(clientSink.rooms, 0);
}

struct Line {
    const char *name;
    std::chrono::milliseconds delay;
    double lost, rate;
    EngineClock::duration patience; // for a megabyte, some more than TCP needs
};

class EveryLineTest : public TPUdpTest, public testing::WithParamInterface<Line>
{
};

TEST_P(EveryLineTest, IsUsedWell)
{
    connect();
    wire.delay = GetParam().delay;
    wire.lost = GetParam().lost;
    wire.rate = GetParam().rate;
    CDataPackage package(std::string(1'000'000, 'x'));
    client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    run(GetParam().patience);
    EXPECT_EQ(serverSink.received.size(), 1);
}

INSTANTIATE_TEST_SUITE_P(A, EveryLineTest,
                         testing::Values(Line{"Far", 100ms, 0, 0, 1700ms}, Line{"Slow", 10ms, 0, 125, 9500ms},
                                         Line{"FarAndSlow", 40ms, 0, 125, 9500ms}, Line{"Bad", 10ms, 0.02, 0, 600ms}),
                         [](const auto &line) { return line.param.name; });

// A minute of a camera that takes 300 kbit/s, and of a voice.
TEST_F(TPUdpTest, StaysOnTimeOverALossyLine)
{
    struct Case {
        std::size_t size;
        std::chrono::milliseconds pause, delay;
        double lost;
        EngineClock::duration patience;
    };
    connect();
    for (const Case &line : {Case{2500, 65ms, 200ms, 0.1, 2500ms}, {160, 20ms, 20ms, 0.2, 1s}}) {
        wire.delay = line.delay;
        wire.lost = line.lost;
        const std::size_t before = serverSink.received.size(), count = 1min / line.pause;
        for (std::size_t each = 0; each < count; ++each) {
            CDataPackage package(std::string(line.size, 'x'));
            client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
            run(line.pause);
        }
        run(line.patience);
        EXPECT_EQ(serverSink.received.size() - before, count) << line.size;
        wire.lost = 0;
        run(20s);
    }
}

TEST_F(TPUdpTest, GoesOnSoonAfterABreak)
{
    connect();
    wire.lost = 1;
    CDataPackage package(std::string(100'000, 'x'));
    client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    run(10s);
    wire.lost = 0;
    run(2500ms);
    EXPECT_EQ(serverSink.received.size(), 1);
}

TEST_F(TPUdpTest, GivesUpOnASilentPeer)
{
    connect();
    wire.lost = 1;
    CDataPackage package("hello"s);
    client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    run(15s);
    EXPECT_EQ(clientSink.reason, 0);
    run(10s);
    EXPECT_EQ(clientSink.reason, UC_ERROR_CONNECT_FAILED);
    EXPECT_EQ(client->SendDataByUDP(package = CDataPackage("more"s), SEND_RELIABLE, -1, 0), UC_ERROR_NOT_AVAILABLE);
}

TEST_F(TPUdpTest, AsksFiveSecondsForAConnection)
{
    int requests = 0;
    clientTransport->sent = [&](const CDataPackage &) { ++requests; };
    client->Connect([this](int result) { clientAnswer = result; });
    run(5s);
    EXPECT_EQ(requests, 51);
    EXPECT_EQ(clientAnswer, -1);
    run(200ms);
    EXPECT_EQ(requests, 51);
    EXPECT_EQ(clientAnswer, UC_ERROR_CONNECT_FAILED);
}

} // namespace
