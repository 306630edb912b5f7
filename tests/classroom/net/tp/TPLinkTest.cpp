#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/Loopback.h"
#include "tests/classroom/support/RecordingSink.h"

#include "classroom/net/DetectionConnector.h"
#include "classroom/net/tp/TPAcceptor.h"
#include "classroom/net/tp/TPMgr.h"
#include "classroom/net/tp/TPUdpBase.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using namespace std::string_literals;
using testing::ElementsAre;

namespace {

// Clients on the main thread, and a server in the same process.
class TPLinkTest : public EngineTest
{
protected:
    TPLinkTest() { EXPECT_EQ(acceptor->Open({"127.0.0.1", 0}), UC_OK); }
    ~TPLinkTest() override { acceptor.reset(); }

    // True once both ends have the connection.
    bool connect(int type)
    {
        connector = CTPMgr::CreateConnector(type);
        connector->AsyncConnect(client, acceptor->GetLocalAddr(), {.timeout = 5s, .channel = "room"});
        return pumpUntil([&] { return client.transport && server.transport; });
    }

    RecordingSink client, server;
    CSmartPointer<IConnector> connector;
    std::unique_ptr<CTPAcceptor> acceptor = std::make_unique<CTPAcceptor>([this](CSmartPointer<ITransport> transport) {
        server.transport = transport;
        transport->Open(server);
    });
};

class EveryTPLinkTest : public TPLinkTest, public testing::WithParamInterface<ConnectionType>
{
};

TEST_P(EveryTPLinkTest, CarriesMessagesBothWaysAndCloses)
{
    ASSERT_TRUE(connect(GetParam()));
    EXPECT_EQ(GetOption<std::int64_t>(*client.transport, TP_OPT_TRANSPORT_TYPE), GetParam());
    EXPECT_EQ(GetOption<std::string>(*server.transport, TP_OPT_MULTICAST_ID), "room");
    const std::string big(100'000, 'x');
    for (const auto &[from, to] : {std::pair(&client, &server), {&server, &client}}) {
        CDataPackage reliable(big), plain("plain"s), voice("voice"s);
        EXPECT_EQ(from->transport->SendDataByUDP(reliable, SEND_RELIABLE, -1, 0), UC_OK);
        ASSERT_TRUE(pumpUntil([&] { return to->received == big; }));
        EXPECT_EQ(from->transport->SendData(plain), UC_OK);
        EXPECT_EQ(from->transport->SendDataByUDP(voice, SEND_CHANNEL, -1, 1), UC_OK);
        EXPECT_TRUE(pumpUntil([&] { return to->received == big + "plainvoice"; })) << to->received.size();
    }
    client.transport->Disconnect(7);
    EXPECT_TRUE(pumpUntil([&] { return !server.reasons.empty(); }));
    EXPECT_THAT(server.reasons, ElementsAre(7));
    EXPECT_TRUE(client.reasons.empty());
}

TEST_P(EveryTPLinkTest, LeavesThePackageToItsSenderAndRefusesOneThatIsTooLong)
{
    ASSERT_TRUE(connect(GetParam()));
    CDataPackage package("again"s), huge(std::string(longestMessage + 1, 'x')), large(std::string(1400, 'x'));
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(client.transport->SendDataByUDP(package, SEND_RELIABLE, -1, 0), UC_OK);
    EXPECT_TRUE(pumpUntil([&] { return server.received == "againagain"; }));
    EXPECT_EQ(client.transport->SendDataByUDP(huge, SEND_RELIABLE, -1, 0), UC_ERROR_TOO_LONG);
    EXPECT_EQ(client.transport->SendDataByUDP(large, SEND_CHANNEL, -1, 1),
              GetParam() == CONNECTION_TP_UDP ? UC_ERROR_INVALID_ARGUMENT : UC_OK);
    client.transport->SetOption(TP_OPT_MAX_PACK_SIZE, 1400);
    EXPECT_EQ(client.transport->SendDataByUDP(large, SEND_CHANNEL, -1, 1), UC_OK);
}

TEST_F(TPLinkTest, APortThatIsNotThereYetDoesNotEndTheHandshake)
{
    const CNetAddress address = LoopbackPort(SOCK_STREAM, ownHost()).address(); // nobody else takes it meanwhile
    acceptor = std::make_unique<CTPAcceptor>([](CSmartPointer<ITransport>) {});
    connector = CTPMgr::CreateConnector(CONNECTION_TP_UDP);
    connector->AsyncConnect(client, address, {});
    std::this_thread::sleep_for(150ms); // for requests that are turned away
    ASSERT_EQ(acceptor->Open(address), UC_OK);
    ASSERT_TRUE(pumpUntil([&] { return !client.results.empty(); }));
    EXPECT_THAT(client.results, ElementsAre(UC_OK));
}

TEST_P(EveryTPLinkTest, MovesToAnotherNetworkThread)
{
    const auto first = CThreadManager::Instance().GetDefaultNetworkThread();
    const auto second = CThreadManager::Instance().CreateNetworkThread();
    std::unique_ptr<RecordingSink> mover;
    first->GetMsgQueue().Send([&] {
        mover = std::make_unique<RecordingSink>();
        connector = CTPMgr::CreateConnector(GetParam());
        connector->AsyncConnect(*mover, acceptor->GetLocalAddr(), {});
    });
    const auto isConnected = [&] { return first->GetMsgQueue().Send([&] { return bool(mover->transport); }); };
    ASSERT_TRUE(pumpUntil([&] { return server.transport && isConnected(); }));
    bool moved = false;
    first->GetMsgQueue().Send([&] {
        BindThread request{second, {}, {}};
        request.messages.push_back(MakeMsg([&] { moved = true; }));
        EXPECT_EQ(mover->transport->SetOption(TP_OPT_BIND_THREAD, &request), UC_OK);
    });
    CDataPackage package("hello"s);
    EXPECT_EQ(server.transport->SendData(package), UC_OK);
    const auto received = [&] {
        return second->GetMsgQueue().Send([&] { return moved && mover->received == "hello"; });
    };
    EXPECT_TRUE(pumpUntil(received));
    second->GetMsgQueue().Send([&] {
        mover->transport->Disconnect(7);
        mover.reset();
    });
    EXPECT_TRUE(pumpUntil([&] { return !server.reasons.empty(); }));
}

INSTANTIATE_TEST_SUITE_P(Over, EveryTPLinkTest, testing::Values(CONNECTION_TP_TCP, CONNECTION_TP_UDP),
                         [](const auto &type) { return type.param == CONNECTION_TP_TCP ? "Tcp" : "Udp"; });

TEST_F(TPLinkTest, FallsBackFromUdpToTcp)
{
    const LoopbackPort deaf(SOCK_DGRAM);
    const auto detection = CTPMgr::CreateDetectionConnector();
    detection->AddConnection(CONNECTION_TP_UDP, deaf.address());
    detection->AddConnection(CONNECTION_TP_TCP, acceptor->GetLocalAddr());
    detection->StartDetectionConnect(client, {.timeout = 1s});
    ASSERT_TRUE(pumpUntil([&] { return !client.results.empty(); }));
    EXPECT_THAT(client.results, ElementsAre(UC_OK));
    EXPECT_EQ(GetOption<std::int64_t>(*client.transport, TP_OPT_TRANSPORT_TYPE), CONNECTION_TP_TCP);
}

TEST_F(TPLinkTest, ShutsDownWithEverythingInFlight)
{
    ASSERT_TRUE(connect(CONNECTION_TP_UDP));
    const auto another = CTPMgr::CreateConnector(CONNECTION_TP_TCP);
    another->AsyncConnect(client, acceptor->GetLocalAddr(), {});
    CDataPackage package(std::string(200'000, 'x'));
    client.transport->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    acceptor.reset();
    shutDown();
}

TEST_F(TPLinkTest, KnowsItsTypes)
{
    struct Case {
        int type;
        bool known;
    };
    for (auto [type, known] : {Case{1, true},
                               {2, true},
                               {0x20, true},
                               {0x21, true},
                               {3, false},
                               {0x10001, true},
                               {0x10021, true},
                               {0x40002, true},
                               {0x10020, false},
                               {0x10002, false}})
        EXPECT_EQ(bool(CTPMgr::CreateConnector(type)), known) << type;
}

} // namespace
