#include "tests/classroom/net/tp/TestTransport.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/classroom/support/Loopback.h"
#include "tests/classroom/support/RecordingSink.h"
#include "tests/support/setDead.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/DetectionConnector.h"
#include "classroom/net/DnsManager.h"
#include "classroom/net/NetworkThreadManager.h"
#include "classroom/net/TcpConnector.h"
#include "classroom/net/TcpTransport.h"
#include "classroom/net/ThreadProxyConnector.h"
#include "classroom/net/ThreadProxyTransport.h"
#include "classroom/net/UdpConnector.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <netinet/tcp.h>
#include <sys/resource.h>

#include <semaphore>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

CSmartPointer<IConnector> makeConnector(int type)
{
    switch (type) {
    case CONNECTION_TCP: return new CThreadProxyConnector([] { return CSmartPointer<IConnector>(new CTcpConnector); });
    case CONNECTION_UDP: return new CThreadProxyConnector([] { return CSmartPointer<IConnector>(new CUdpConnector); });
    }
    return nullptr;
}

SocketAddress loopback(std::uint8_t last)
{
    SocketAddress address;
    auto &ipv4 = reinterpret_cast<sockaddr_in &>(address.storage);
    ipv4.sin_family = AF_INET;
    ipv4.sin_addr.s_addr = htonl(0x7f000000u | last);
    address.length = sizeof ipv4;
    return address;
}

// The sockets of this process that wait for somebody to take their connect.
std::vector<int> unansweredConnects()
{
    std::vector<int> found;
    for (int handle = 0; handle < 1000; ++handle) {
        tcp_info info = {};
        socklen_t size = sizeof info;
        if (getsockopt(handle, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 && info.tcpi_state == TCP_SYN_SENT)
            found.push_back(handle);
    }
    return found;
}

} // namespace

class ConnectorTest : public EngineTest
{
protected:
    CSmartPointer<ITransport> connect(RecordingSink &sink, int type, const CNetAddress &peer)
    {
        connector = makeConnector(type);
        connector->AsyncConnect(sink, peer, {});
        EXPECT_THAT(sink.results, IsEmpty());
        EXPECT_TRUE(pumpUntil([&] { return !sink.results.empty(); }));
        EXPECT_THAT(sink.results, ElementsAre(UC_OK));
        return sink.transport;
    }

    Listener listener;
    RecordingSink sink;
    CSmartPointer<IConnector> connector;
};

TEST_F(ConnectorTest, CarriesDataBothWaysAndTellsTheEndOnce)
{
    const auto transport = connect(sink, CONNECTION_TCP, listener.address());
    Peer peer = listener.accept();
    CDataPackage package("hello");
    EXPECT_EQ(transport->SendData(package), UC_OK);
    EXPECT_EQ(peer.read(5), "hello");
    peer.write("good day");
    EXPECT_TRUE(pumpUntil([&] { return sink.received == "good day"; }));
    EXPECT_EQ(GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_TYPE), CONNECTION_TCP);
    EXPECT_EQ(GetOption<CNetAddress>(*transport, TP_OPT_TRANSPORT_PEER_ADDR), listener.address());
    EXPECT_EQ(GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_ALIVE), 1);

    peer.close();
    EXPECT_TRUE(pumpUntil([&] { return !sink.reasons.empty(); }));
    EXPECT_THAT(sink.reasons, ElementsAre(UC_ERROR_NETWORK));
    EXPECT_EQ(transport->SendData(package), UC_ERROR_WRONG_STATE);
    EXPECT_FALSE(sink.strayed);
}

TEST_F(ConnectorTest, ABrokenLineTakesAlongWhatTheSystemStillHas)
{
    for (const auto &[reason, error] : {std::pair{UC_OK, 0}, {UC_ERROR_NETWORK, ECONNRESET}}) {
        sink.results.clear();
        const auto transport = connect(sink, CONNECTION_TCP, listener.address());
        Peer peer = listener.accept();
        transport->Disconnect(reason);
        errno = 0;
        EXPECT_EQ(peer.read(), "");
        EXPECT_EQ(errno, error);
    }
}

// The client shares its process with a web engine, which opens many.
TEST_F(ConnectorTest, WatchesDescriptorsOfAnyNumber)
{
    rlimit limit = {};
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = std::max<rlim_t>(limit.rlim_cur, 2048);
    ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &limit), 0);
    int ends[2] = {};
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, ends), 0);
    const CIPCSap low(ends[0]);
    Peer peer{CIPCSap(ends[1])};
    CIPCSap high(fcntl(low.GetHandle(), F_DUPFD_CLOEXEC, 2000));

    const auto user = CThreadManager::GetCurrentThread();
    int result = UC_OK;
    CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue().Send(
        [&] { sink.transport = CThreadProxyTransport::Make(new CTcpTransport(std::move(high), {}), user, result); });
    ASSERT_EQ(result, UC_OK);
    sink.transport->Open(sink);
    peer.write("good day");
    EXPECT_TRUE(pumpUntil([&] { return sink.received == "good day"; }));
}

TEST_F(ConnectorTest, SendsEverythingInOrderToASlowReader)
{
    const auto transport = connect(sink, CONNECTION_TCP, listener.address());
    Peer peer = listener.accept();
    std::string sent;
    bool refused = false;
    while (sent.size() < 20'000'000) {
        const std::string block(50'000, char('a' + sent.size() / 50'000 % 26));
        CDataPackage package(block);
        const int result = transport->SendData(package);
        if (result == UC_OK) {
            sent += block;
            continue;
        }
        ASSERT_EQ(result, UC_ERROR_INSUFFICIENT);
        refused = true;
        const int before = sink.room;
        std::thread reader([&] { EXPECT_EQ(peer.read(sent.size()), sent); });
        EXPECT_TRUE(pumpUntil([&] { return sink.room > before; }));
        reader.join();
        sent.clear();
        break;
    }
    EXPECT_TRUE(refused);
    CDataPackage package("and on");
    EXPECT_EQ(transport->SendData(package), UC_OK);
    EXPECT_EQ(peer.read(6), "and on");
}

TEST_F(ConnectorTest, ReadsNoFurtherWhileItsUserFallsBehind)
{
    connect(sink, CONNECTION_TCP, listener.address());
    Peer peer = listener.accept();
    const std::string burst(14'000'000, 'x'); // more than the backlog and the kernel's buffers hold
    std::atomic<bool> written = false;
    const std::jthread writer([&] {
        peer.write(burst);
        written = true;
    });
    std::this_thread::sleep_for(500ms); // without a pump
    EXPECT_FALSE(written);
    EXPECT_TRUE(pumpUntil([&] { return sink.received.size() == burst.size(); }));
}

TEST_F(ConnectorTest, AUdpPeerThatIsAwayForAMomentEndsNothing)
{
    std::optional<LoopbackPort> peer(SOCK_DGRAM);
    const auto transport = connect(sink, CONNECTION_UDP, peer->address());
    peer.reset();
    CDataPackage package("anybody?");
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(transport->SendData(package), UC_OK);
        EXPECT_TRUE(GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_RCVBUF)); // waits for the network thread
        pump();
    }
    EXPECT_THAT(sink.reasons, IsEmpty());
}

TEST_F(ConnectorTest, AProxyKeepsOrderAndModeOfWhatHasToWait)
{
    struct Inner : TestTransport {
        int SendDataByUDP(CDataPackage &package, unsigned mode, int lifetime, std::uint8_t channel) override
        {
            const std::string text = package.FlattenPackage();
            if (full && mode == SEND_RELIABLE)
                return UC_ERROR_INSUFFICIENT;
            log.push_back(testing::PrintToString(std::tuple(text, mode, lifetime, int(channel))));
            return UC_OK;
        }
        std::vector<std::string> log;
    };
    const CSmartPointer<Inner> inner = new Inner;
    const auto user = CThreadManager::GetCurrentThread();
    CMsgQueue &network = CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue();
    int result = UC_OK;
    network.Send([&] { sink.transport = CThreadProxyTransport::Make(inner, user, result); });
    sink.transport->Open(sink);
    const auto send = [&](const char *text, unsigned mode, int lifetime, std::uint8_t channel) {
        CDataPackage package{std::string_view(text)};
        return sink.transport->SendDataByUDP(package, mode, lifetime, channel);
    };

    CEventWrapper posted;
    network.Post([&] {
        posted.Wait();
        inner->full = true;
    });
    EXPECT_EQ(send("first", SEND_RELIABLE, -1, 0), UC_OK);
    network.Post([&] { inner->full = false; }); // the second could go, but must not overtake
    EXPECT_EQ(send("second", SEND_RELIABLE, -1, 0), UC_OK);
    posted.Signal();
    network.Send([] {});
    EXPECT_EQ(send("third", SEND_RELIABLE, -1, 0), UC_ERROR_INSUFFICIENT);
    EXPECT_EQ(send("voice", SEND_CHANNEL, 750, 1), UC_OK);
    network.Send([&] { inner->GetSink()->OnSend(*inner); });
    EXPECT_TRUE(pumpUntil([&] { return sink.room == 1; }));
    EXPECT_THAT(inner->log, ElementsAre("(\"voice\", 2, 750, 1)", "(\"first\", 3, -1, 0)", "(\"second\", 3, -1, 0)"));
}

TEST_F(ConnectorTest, WorksOnEveryThreadOfTheEngine)
{
    for (const auto &thread :
         {CThreadManager::Instance().CreateTaskThread(), CThreadManager::Instance().GetDefaultNetworkThread()}) {
        std::unique_ptr<RecordingSink> its;
        thread->GetMsgQueue().Send([&] {
            its = std::make_unique<RecordingSink>();
            connector = makeConnector(CONNECTION_TCP);
            connector->AsyncConnect(*its, listener.address(), {});
        });
        Peer peer = listener.accept();
        peer.write("for you");
        std::string received;
        while (received != "for you")
            thread->GetMsgQueue().Send([&] { received = its->received; });
        thread->GetMsgQueue().Send([&] {
            EXPECT_THAT(its->results, ElementsAre(UC_OK));
            EXPECT_FALSE(its->strayed);
            connector.reset();
            its.reset();
        });
        EXPECT_EQ(peer.read(), ""); // it went with its last reference
    }
}

TEST_F(ConnectorTest, ARefusedConnectIsAFailure)
{
    const LoopbackPort nobody(SOCK_STREAM); // does not listen
    connector = makeConnector(CONNECTION_TCP);
    connector->AsyncConnect(sink, nobody.address(), {});
    EXPECT_TRUE(pumpUntil([&] { return !sink.results.empty(); }));
    EXPECT_THAT(sink.results, ElementsAre(UC_ERROR_NETWORK));
}

TEST_F(ConnectorTest, TriesTheNextAddressOfAName)
{
    CSingletonT<CDnsManager>::Instance().SetLookup([](const std::string &host) {
        EXPECT_EQ(host, "two.example");
        return CDnsManager::Addresses{loopback(2), loopback(1)};
    });
    connect(sink, CONNECTION_TCP, {"two.example", listener.address().GetPort()});
    EXPECT_TRUE(listener.accept());
}

TEST_F(ConnectorTest, ADeadAddressHoldsUpNobody)
{
    const SilentPort dead(INADDR_LOOPBACK + 1, listener.address().GetPort());
    CSingletonT<CDnsManager>::Instance().SetLookup([](const std::string &) {
        return CDnsManager::Addresses{loopback(2), loopback(1)};
    });
    connect(sink, CONNECTION_TCP, {"two.example", listener.address().GetPort()});
    EXPECT_TRUE(listener.accept());
}

TEST_F(ConnectorTest, EveryAddressIsAskedAnewUntilOneAnswersOrAllRefuse)
{
    FakeClock clock;
    CMsgQueue &network = CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue();
    const auto passTurn = [&] {
        clock.advance(2s);
        network.Send([] {}); // wakes it
    };
    CSingletonT<CDnsManager>::Instance().SetLookup([](const std::string &) {
        return CDnsManager::Addresses{loopback(1), loopback(2)};
    });
    for (const int answer : {UC_OK, UC_ERROR_NETWORK}) {
        std::optional<SilentPort> silent(std::in_place), other;
        const std::uint16_t port = silent->address().GetPort();
        if (answer != UC_OK) // otherwise the other one refuses at first
            other.emplace(INADDR_LOOPBACK + 1, port);
        sink.results.clear();
        connector = makeConnector(CONNECTION_TCP);
        connector->AsyncConnect(sink, {"two.example", port}, {});
        ASSERT_TRUE(pumpUntil([] { return !unansweredConnects().empty(); }));
        for (int round = 0; round < 20; ++round)
            passTurn();
        network.Send([] {
            const std::vector<int> lost = unansweredConnects();
            EXPECT_LE(lost.size(), 8u);
            for (const int each : lost)
                setDead(each, true);
        });
        if (answer == UC_OK)
            other.emplace(INADDR_LOOPBACK + 1, port).makeRoom();
        else
            silent.reset(), other.reset(); // from now on the ports refuse
        EXPECT_TRUE(pumpUntil([&] {
            passTurn();
            return !sink.results.empty();
        }));
        EXPECT_THAT(sink.results, ElementsAre(answer));
        EXPECT_THAT(unansweredConnects(), IsEmpty());
    }
}

TEST_F(ConnectorTest, AServerThatStaysSilentIsGivenUp)
{
    FakeClock clock;
    const SilentPort silent;
    connector = makeConnector(CONNECTION_TCP);
    connector->AsyncConnect(sink, silent.address(), {});
    ASSERT_TRUE(pumpUntil([] { return !unansweredConnects().empty(); }));
    for (int round = 0; round < 70; ++round) {
        clock.advance(2s);
        CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue().Send([] {}); // wakes it
    }
    EXPECT_TRUE(pumpUntil([&] { return !sink.results.empty(); }));
    EXPECT_THAT(sink.results, ElementsAre(UC_ERROR_NETWORK));
    EXPECT_THAT(unansweredConnects(), IsEmpty());
}

TEST_F(ConnectorTest, SlowNamesHoldUpNobody)
{
    static std::binary_semaphore answer(0);
    CSingletonT<CDnsManager>::Instance().SetLookup([](const std::string &host) {
        if (host == "slow.example")
            answer.acquire();
        return host == "127.0.0.1" ? CDnsManager::Addresses{loopback(1)} : CDnsManager::Addresses{};
    });
    RecordingSink patient, impatient, unknown;
    const auto first = makeConnector(CONNECTION_TCP), second = makeConnector(CONNECTION_TCP),
               third = makeConnector(CONNECTION_UDP);
    first->AsyncConnect(patient, {"slow.example", 1}, {});
    second->AsyncConnect(impatient, {"slow.example", 1}, {.timeout = 50ms});
    third->AsyncConnect(unknown, {"none.example", 1}, {});
    connect(sink, CONNECTION_TCP, listener.address());
    EXPECT_TRUE(pumpUntil([&] { return !impatient.results.empty() && !unknown.results.empty(); }));
    EXPECT_THAT(impatient.results, ElementsAre(UC_ERROR_CONNECT_TIMEOUT));
    EXPECT_THAT(unknown.results, ElementsAre(UC_ERROR_RESOLVE_FAILED));

    shutDown(); // does not wait for the name either
    EXPECT_THAT(patient.results, IsEmpty());
    answer.release();
}

TEST_F(ConnectorTest, AnOldAddressServesWhileTheSystemFindsNone)
{
    const CNetAddress peer("known.example", listener.address().GetPort());
    CSingletonT<CDnsManager>::Instance().SetLookup(
        [](const std::string &) { return CDnsManager::Addresses{loopback(1)}; });
    connect(sink, CONNECTION_TCP, peer);
    const auto failures = std::make_shared<std::counting_semaphore<>>(1);
    CSingletonT<CDnsManager>::Instance().SetLookup([failures](const std::string &) {
        failures->acquire();
        return CDnsManager::Addresses{};
    });
    FakeClock clock;
    for (const char *system : {"fails", "is silent"}) {
        clock.advance(1min);
        sink.results.clear();
        connector->AsyncConnect(sink, peer, {});
        EXPECT_TRUE(pumpUntil([&] {
            clock.advance(100ms);
            CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue().Send([] {}); // wakes it
            return !sink.results.empty();
        }));
        EXPECT_THAT(sink.results, ElementsAre(UC_OK)) << system;
    }
    failures->release(); // lets its thread end
}

TEST_F(ConnectorTest, ANameThatMovedIsFoundWhileItsOldAddressIsSilent)
{
    const CNetAddress peer("known.example", listener.address().GetPort());
    const SilentPort old(INADDR_LOOPBACK + 1, peer.GetPort());
    const auto answers = std::make_shared<std::binary_semaphore>(0);
    FakeClock clock;
    CMsgQueue &network = CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue();
    connector = makeConnector(CONNECTION_TCP);
    const auto connects = [&] {
        connector->AsyncConnect(sink, peer, {});
        return pumpUntil([&] {
            clock.advance(100ms);
            network.Send([] {}); // wakes it
            return !unansweredConnects().empty();
        });
    };
    CSingletonT<CDnsManager>::Instance().SetLookup(
        [](const std::string &) { return CDnsManager::Addresses{loopback(2)}; });
    ASSERT_TRUE(connects());
    connector->CancelConnect();
    clock.advance(1min);
    CSingletonT<CDnsManager>::Instance().SetLookup([answers](const std::string &) {
        answers->acquire();
        return CDnsManager::Addresses{loopback(1)};
    });
    ASSERT_TRUE(connects());
    answers->release();
    EXPECT_TRUE(pumpUntil([&] { return !sink.results.empty(); }));
    EXPECT_THAT(sink.results, ElementsAre(UC_OK));
}

TEST_F(ConnectorTest, ACancelWinsOverAnAnswerOnItsWay)
{
    connector = makeConnector(CONNECTION_TCP);
    connector->AsyncConnect(sink, listener.address(), {});
    Peer peer = listener.accept();
    const auto main = CThreadManager::Instance().GetMainThread();
    while (main->GetMsgQueue().GetPendingNum() == 0)
        std::this_thread::yield();
    connector->CancelConnect();
    connector->CancelConnect();
    pump();
    EXPECT_THAT(sink.results, IsEmpty());
    EXPECT_EQ(peer.read(), "");

    // And the connector is as good as new.
    connector->AsyncConnect(sink, listener.address(), {});
    EXPECT_TRUE(pumpUntil([&] { return !sink.results.empty(); }));
    EXPECT_THAT(sink.results, ElementsAre(UC_OK));
}

TEST_F(ConnectorTest, UdpPeersShareAPortWithoutMixingUp)
{
    LoopbackPort first(SOCK_DGRAM), second(SOCK_DGRAM), stranger(SOCK_DGRAM);
    RecordingSink other;
    const auto one = makeConnector(CONNECTION_UDP), two = makeConnector(CONNECTION_UDP);
    one->AsyncConnect(sink, first.address(), {.local = CNetAddress("127.0.0.1", 0)});
    ASSERT_TRUE(pumpUntil([&] { return bool(sink.transport); }));
    const auto port = GetOption<CNetAddress>(*sink.transport, TP_OPT_TRANSPORT_LOCAL_ADDR).value_or(CNetAddress());
    two->AsyncConnect(other, second.address(), {.local = port});
    ASSERT_TRUE(pumpUntil([&] { return bool(other.transport); }));

    CDataPackage toFirst("first"), toSecond("second");
    sink.transport->SendData(toFirst);
    other.transport->SendData(toSecond);
    EXPECT_EQ(first.read(), "first");
    EXPECT_EQ(second.read(), "second");

    stranger.sendTo("bad", port);
    first.sendTo("good", port);
    second.sendTo("fine", port);
    EXPECT_TRUE(pumpUntil([&] { return !sink.received.empty() && !other.received.empty(); }));
    EXPECT_EQ(sink.received, "good");
    EXPECT_EQ(other.received, "fine");
    EXPECT_EQ(GetOption<std::int64_t>(*sink.transport, TP_OPT_TRANSPORT_TYPE), CONNECTION_UDP);
}

TEST_F(ConnectorTest, DetectionTakesTheFirstWayThatWorks)
{
    const LoopbackPort deaf(SOCK_STREAM);
    const CNetAddress nobody = deaf.address();
    CDetectionConnector *const detection = new CDetectionConnector(makeConnector);
    connector = detection;
    detection->AddConnection(0, nobody); // no such way
    detection->AddConnection(CONNECTION_TCP, nobody);
    detection->AddConnection(CONNECTION_TCP, listener.address());
    detection->StartDetectionConnect(sink, {});
    EXPECT_TRUE(pumpUntil([&] { return !sink.results.empty(); }));
    EXPECT_THAT(sink.results, ElementsAre(UC_OK));

    detection->AsyncConnect(sink, nobody, {});
    EXPECT_TRUE(pumpUntil([&] { return sink.results.size() > 1; }));
    EXPECT_THAT(sink.results, ElementsAre(UC_OK, UC_ERROR_NETWORK));
}

TEST_F(ConnectorTest, DetectionSharesOutTheTime)
{
    struct Silent : CReferenceControlT<IConnector> {
        explicit Silent(std::vector<EngineClock::duration> &given) : given(given) {}
        void AsyncConnect(IAcceptorConnectorSink &, const CNetAddress &, const ConnectOptions &options) override
        {
            given.push_back(options.timeout);
        }
        void CancelConnect() override {}
        std::vector<EngineClock::duration> &given;
    };
    std::vector<EngineClock::duration> given;
    const auto make = [&](int) { return CSmartPointer<IConnector>(new Silent(given)); };
    CDetectionConnector *const detection = new CDetectionConnector(make);
    connector = detection;
    detection->AddConnection(CONNECTION_TP_UDP, {});
    detection->AddConnection(CONNECTION_TP_TCP, {});
    for (const auto total : {5s, 0s, 60s})
        detection->StartDetectionConnect(sink, {.timeout = total});
    EXPECT_THAT(given, ElementsAre(2500ms, 10s, 10s));
}

TEST_F(ConnectorTest, DetectionWithoutAWayStillAnswers)
{
    connector = new CDetectionConnector(makeConnector);
    connector->AsyncConnect(sink, listener.address(), {});
    EXPECT_THAT(sink.results, IsEmpty());
    EXPECT_TRUE(pumpUntil([&] { return !sink.results.empty(); }));
    EXPECT_THAT(sink.results, ElementsAre(UC_ERROR_NO_TARGET));
}

TEST_F(ConnectorTest, ATransportMovesToAnotherNetworkThread)
{
    const auto from = CThreadManager::Instance().GetDefaultNetworkThread();
    const auto to = CThreadManager::Instance().CreateNetworkThread();
    const auto &loads = CSingletonT<CNetworkThreadManager>::Instance();
    std::unique_ptr<RecordingSink> its;
    from->GetMsgQueue().Send([&] {
        its = std::make_unique<RecordingSink>();
        connector = makeConnector(CONNECTION_TCP);
        connector->AsyncConnect(*its, listener.address(), {});
    });
    Peer peer = listener.accept();
    while (from->GetMsgQueue().Send([&] { return int(its->results.size()); }) == 0) {
    }
    EXPECT_EQ(loads.GetThreadLoad(*from), 1);

    CEventWrapper moved;
    from->GetMsgQueue().Send([&] {
        BindThread request{to, "class", {}};
        request.messages.push_back(MakeMsg([&] { moved.Signal(); }));
        EXPECT_EQ(its->transport->SetOption(TP_OPT_BIND_THREAD, &request), UC_OK);
    });
    EXPECT_TRUE(moved.Wait(10s));
    EXPECT_EQ(loads.GetThreadLoad(*from), 0);
    EXPECT_EQ(loads.GetThreadLoad(*to, "class"), 1);
    peer.write("over here");
    while (to->GetMsgQueue().Send([&] { return int(its->received.size()); }) < 9) {
    }
    to->GetMsgQueue().Send([&] {
        EXPECT_TRUE(its->strayed);
        its->transport.reset();
    });
    EXPECT_EQ(loads.GetThreadLoad(*to), 0);
    EXPECT_EQ(peer.read(), "");
}

// A console program in small: threads that post to each other, timers, and connections in every state.
TEST_F(ConnectorTest, ShutsDownWithEverythingInFlight)
{
    for (int round = 0; round < 20; ++round) {
        std::vector<std::unique_ptr<RecordingSink>> sinks;
        std::vector<CSmartPointer<IConnector>> connectors;
        for (int i = 0; i < 10; ++i) {
            sinks.push_back(std::make_unique<RecordingSink>());
            connectors.push_back(makeConnector(i % 3 ? CONNECTION_TCP : CONNECTION_UDP));
            connectors.back()->AsyncConnect(*sinks.back(), listener.address(), {.timeout = 1ms * i});
        }
        const auto main = CThreadManager::Instance().GetMainThread();
        const auto task = CThreadManager::Instance().CreateTaskThread();
        std::function<void()> play = [&] {
            main->GetMsgQueue().Post([&] { task->GetMsgQueue().Post(play); });
            main->GetMsgQueue().Send([] {});
        };
        task->GetMsgQueue().Post(play);
        CTimerWrapper ticker;
        ticker.Schedule(1ms, 0, [&] {
            for (const auto &each : sinks) {
                CDataPackage package(std::string(1000, 'x'));
                if (each->transport)
                    each->transport->SendData(package);
            }
        });
        for (int i = 0; i < round; ++i) {
            pump();
            std::this_thread::sleep_for(1ms);
        }
        shutDown();
        connectors.clear();
        ASSERT_EQ(CThreadManager::Instance().Initialize(), UC_OK);
    }
}
