#include "tests/classroom/conference/ConferenceTest.h"
#include "tests/classroom/net/tp/TestTransport.h"
#include "tests/classroom/support/Loopback.h"
#include "tests/support/setDead.h"

#include "classroom/conference/link/ArmTransport.h"
#include "classroom/conference/link/FakeAnswers.h"
#include "classroom/net/tp/TPMgr.h"

namespace {

using NetTest = RouterTest;

TEST_F(NetTest, ChoosesTheTransportByKindAndByWhatTheDataTransportIs)
{
    enum Data { Udp, Tcp, TcpBlocked, TcpUnpaced };
    struct Case {
        Data data;
        std::uint32_t flags;
        std::vector<std::uint32_t> onCommand, onData;
    };
    for (const auto &[data, flags, onCommand, onData] : {
             Case{Udp, 1, {1}, {}},
             {Udp, 11, {}, {1}},
             {Udp, 2, {}, {2}},
             {Udp, 0x102, {0x102}, {}},
             {Udp, 4, {}, {4}},
             {Udp, 6, {6}, {}},
             {Tcp, 0x103, {}, {0x103}},
             {Tcp, 0x8001, {0x8001}, {}},
             {Tcp, 4, {4}, {}},
             {TcpBlocked, 4, {}, {}},
             {TcpBlocked, 0xc004, {0xc001}, {}},
             {TcpUnpaced, 2, {1}, {}},
         }) {
        const CSmartPointer<CArmNet> net = new CArmNet("c1", *this, false);
        const CSmartPointer<RecordingTransport> command = new RecordingTransport, other = new RecordingTransport;
        net->UseTransport(true, command);
        net->UseTransport(false, other);
        net->OnTransportReady(UC_OK, false, data == Udp);
        net->SetNoPaceList(data == TcpUnpaced);
        other->writable = data != TcpBlocked;
        EXPECT_EQ(net->SendData(CDataPackage("x"), flags) == UC_OK, !onCommand.empty() || !onData.empty());
        EXPECT_EQ(command->flags, onCommand) << data << ' ' << flags;
        EXPECT_EQ(other->flags, onData) << data << ' ' << flags;
    }
}

TEST_F(NetTest, KeepsOnlyForcedMediaForADataTransportToCome)
{
    EXPECT_EQ(conference->m_net->SendData(CDataPackage("x"), 4), UC_ERROR_FAILURE);
    EXPECT_EQ(conference->m_net->SendData(CDataPackage("x"), 0x4004), UC_OK);
    conference->m_net->OnTransportReady(UC_ERROR_NETWORK, false, false);
    const CSmartPointer<RecordingTransport> data = new RecordingTransport;
    conference->m_net->UseTransport(false, data);
    conference->m_net->OnTransportReady(UC_OK, false, false);
    EXPECT_THAT(data->flags, ElementsAre(0x4004));
}

TEST_F(NetTest, NothingComesLateOverTheCommandTransportWhenTheOtherIsLost)
{
    conference->m_net->OnTransportOver(UC_ERROR_NETWORK, false);
    EXPECT_EQ(wire->end, UC_ERROR_NETWORK);
}

// A transport over a connection of reliable UDP that the test can block.
class TransportTest : public QuietTest, IArmTransportSink
{
protected:
    struct Connection : TestTransport {
        int GetOption(int option, TransportValue &value) override
        {
            if (option == TP_OPT_TRANSPORT_LOCAL_ADDR)
                value = CNetAddress(sockaddr_in{AF_INET, 0, {htonl(own)}, {}});
            else if (option == TP_OPT_TRANSPORT_FD)
                value = handle;
            else
                value = CONNECTION_TP_UDP;
            return UC_OK;
        }
        SendLimits GetSendLimits() const override { return {100, 100, 1 << 20, true}; }
        int SendDataByUDP(CDataPackage &package, unsigned mode, int lifetime, std::uint8_t) override
        {
            if (full && mode == SEND_RELIABLE)
                return UC_ERROR_INSUFFICIENT;
            log.push_back(package.FlattenPackage() + (mode == SEND_CHANNEL ? " for " + std::to_string(lifetime) : ""));
            return UC_OK;
        }
        std::uint32_t own = INADDR_LOOPBACK;
        std::int64_t handle = -1;
        std::vector<std::string> log;
    };

    TransportTest() { transport->OnConnectIndication(UC_OK, connection, *CTPMgr::CreateConnector(CONNECTION_TCP)); }

    int send(const std::string &text, std::uint32_t flags) { return transport->SendData(CDataPackage(text), flags); }
    void unblock()
    {
        connection->full = false;
        connection->GetSink()->OnSend(*connection);
    }

    void OnTransportReady(int, bool, bool) override {}
    void OnTransportOver(int, bool) override { ++ends; }
    void OnReceive(CDataPackage &, bool) override {}
    void OnSend(bool) override { ++rooms; }

    int rooms = 0, ends = 0;
    const CSmartPointer<Connection> connection = new Connection;
    const CSmartPointer<CArmTransport> transport = new CArmTransport(*this, false, "c1", true);
};

TEST_F(TransportTest, WhileBlockedKeepsCommandsAndVoiceAndRefusesTheRest)
{
    connection->full = true;
    EXPECT_EQ(send("voice", 2), UC_OK);
    EXPECT_EQ(send("command", 1), UC_OK);
    EXPECT_EQ(send("picture", 4), UC_ERROR_NOT_AVAILABLE);
    EXPECT_EQ(send("forced", 0x4004), UC_OK);
    EXPECT_EQ(send(std::string(2 << 20, 'x'), 1), UC_ERROR_TOO_LONG);
    connection->full = false;
    EXPECT_EQ(send("next", 1), UC_OK); // before anybody has told that there is room
    unblock();
    EXPECT_THAT(connection->log, ElementsAre("command", "forced", "next", "voice"));
    EXPECT_EQ(rooms, 1);
    EXPECT_EQ(transport->TakeSentBytes(), 22u);
}

TEST_F(TransportTest, TheVoiceOfSeveralSpeakersPassesTheQueueAndGoesStale)
{
    transport->reliableVoice = false;
    connection->full = true;
    send("command", 1);
    send("voice", 2);
    send("lasting", 0x102);
    EXPECT_THAT(connection->log, ElementsAre("voice for 5000"));
}

TEST_F(TransportTest, ALongQueueOfVoiceIsThinnedOut)
{
    connection->full = true;
    for (int i = 0; i < 33; ++i)
        EXPECT_EQ(send(std::to_string(i), 2), i < 30 ? UC_OK : UC_ERROR_NOT_IMPLEMENTED);
    unblock();
    EXPECT_EQ(connection->log.size(), 30u);
    EXPECT_THAT(connection->log, testing::Not(testing::Contains(testing::AnyOf("0", "11", "22"))));

    connection->log.clear();
    connection->full = true;
    for (int i = 0; i < 1000; ++i)
        send("more", 2);
    unblock();
    EXPECT_EQ(connection->log.size(), 151u);
}

TEST_F(TransportTest, EndsSoonAfterTheOwnAddressHasGone)
{
    pass(2s);
    EXPECT_EQ(ends, 0);
    connection->own = 0xc0000201; // none of this machine
    transport->OnConnectIndication(UC_OK, connection, *CTPMgr::CreateConnector(CONNECTION_TCP));
    pass(2s);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(connection->closed);
}

TEST_F(TransportTest, EndsWhenItHangsAndANewOneWouldNot)
{
    struct Line : LoopbackPort {
        Line() : LoopbackPort(SOCK_STREAM)
        {
            listen(socket.GetHandle(), 10);
            const sockaddr_in server = address().GetSocketAddress();
            EXPECT_EQ(connect(near.GetHandle(), reinterpret_cast<const sockaddr *>(&server), sizeof server), 0);
            far = CIPCSap(accept(socket.GetHandle(), nullptr, nullptr));
            setDead(far.GetHandle(), true);
            EXPECT_EQ(::send(near.GetHandle(), "x", 1, 0), 1);
        }
        CIPCSap near{::socket(AF_INET, SOCK_STREAM, 0)}, far;
    } line;
    connection->handle = line.near.GetHandle();
    transport->OnConnectIndication(UC_OK, connection, *CTPMgr::CreateConnector(CONNECTION_TCP));
    for (int look = 0; ends == 0 && look < 100; ++look, std::this_thread::sleep_for(100ms))
        pass(1s);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(connection->closed);
}

TEST_F(TransportTest, TheQueueOfCommandsHasAnEnd)
{
    connection->full = true;
    const CDataPackage large(std::string(1 << 20, 'x'));
    int kept = 0;
    while (kept < 100 && transport->SendData(large, 1) == UC_OK)
        ++kept;
    EXPECT_EQ(kept, 32);
}

TEST(FakeAnswers, MakesUpIds)
{
    FakeAnswers answers;
    const auto ask = [&](auto request) { return answers.Answer(CUcPduBase(request)); };
    const auto joined = *ask(CUcSvrJoinConfRqst()).at(0).As<CUcSvrJoinConfRspn>();
    EXPECT_EQ(joined.roomId, 0x400200u);
    EXPECT_EQ(joined.confResources.at(0).id, 1u);
    const auto id = [](std::uint32_t value) { return testing::Field(&ResourceItem::id, value); };
    EXPECT_THAT(joined.roomResources, ElementsAre(id(2), id(3), id(2), id(2)));

    const auto video = ask(CUcSvrSessUpdateResourceRqst{7, 2, {{UT_ADD, {RESOURCE_CHANNEL, 7, "VIDEO_7"}}}});
    EXPECT_EQ(video.at(0).As<CUcSvrSessUpdateResourceRspn>()->updates.at(0).resource.id, 6u);
    EXPECT_EQ(video.at(1).As<CUcSvrSessionVideoSubChangNotify>()->videoChannel, 6u);

    ask(CUcSvrSessAFHandleRqst{.count = 3});
    EXPECT_EQ(ask(CUcSvrSessAFHandleRqst{.count = 2}).at(0).As<CUcSvrSessAFHandleRspn>()->firstHandle, 4u);

    const CUcSvrSessAppData wish{7, 3, 1, CDataPackage(std::string_view("\1\5\2\0\0\0\0", 7))};
    EXPECT_THAT(ask(wish), IsEmpty()); // there is no document session yet
    ask(CUcSvrRoomCreateSessRqst{.sessionType = 3});
    for (int i = 0; i < 255; ++i)
        ASSERT_THAT(ask(wish).at(0).As<CUcSvrSessAppData>()->data.FlattenPackage(),
                    testing::StartsWith(std::string("\1\5\2") + char(i % 254 + 1)));
}

} // namespace
