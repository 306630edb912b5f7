#include "tests/classroom/net/tp/TPTest.h"

#include "classroom/net/tp/TcpTPClient.h"
#include "classroom/net/tp/UdpTPClient.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

const std::string connected = "\x01\0\0\0\0"s;

template <class Pdu>
std::string bytes(Pdu pdu)
{
    return EncodePdu(std::move(pdu)).FlattenPackage();
}

std::string reliable(std::uint32_t number, const std::string &payload)
{
    return bytes(CTPPduRUDPData{.number = number, .payload = CDataPackage(payload)});
}

std::string firstPart(std::uint32_t number, std::uint32_t total, const std::string &payload)
{
    return bytes(CTPPduRUDPDataSplitFirst{.number = number, .total = total, .payload = CDataPackage(payload)});
}

std::string voice(std::uint32_t number)
{
    return bytes(
        CTPPduRUDPChannelData{.number = number, .channel = 1, .payload = CDataPackage(std::to_string(number))});
}

// One client, and the test in place of its server.
template <class Client>
class TPClientTest : public TPTest
{
protected:
    TPClientTest()
    {
        transport->sent = [this](const CDataPackage &unit) { sent.push_back(unit.FlattenPackage()); };
        client->Connect([this](int result) { answers.push_back(result); });
        client->Open(sink);
    }

    void open()
    {
        transport->receive(connected);
        sent.clear();
    }

    void run(EngineClock::duration time)
    {
        for (const auto end = EngineClock::now() + time; EngineClock::now() < end;) {
            clock.advance(50ms);
            pump();
        }
    }

    TestSink sink;
    std::vector<std::string> sent;
    std::vector<int> answers;
    CSmartPointer<TestTransport> transport = new TestTransport;
    CSmartPointer<Client> client = new Client(transport, "room");
};

using TcpTPClientTest = TPClientTest<CTcpTPClient>;
using UdpTPClientTest = TPClientTest<CUdpTPClient>;

TEST_F(TcpTPClientTest, TakesUnitsHoweverTheyAreCut)
{
    EXPECT_THAT(sent, ElementsAre("\0\4room"s));
    for (char byte : connected + connected + "\x04\x02hi\x03\x05\x01\0\0\0!"s)
        transport->receive(std::string(1, byte));
    transport->receive("\x04\x01"
                       "a\x04\x01"
                       "b\x03"s);
    EXPECT_THAT(answers, ElementsAre(UC_OK));
    EXPECT_THAT(sink.received, ElementsAre("hi", "!", "a", "b"));
}

TEST_F(TcpTPClientTest, EndsAStreamOfOtherUnits)
{
    open();
    transport->receive(reliable(0, "hi"));
    EXPECT_EQ(sink.reason, UC_ERROR_WRONG_STATE);
    EXPECT_TRUE(transport->closed);
}

TEST_F(TcpTPClientTest, ACloseBeforeTheAnswerIsAFailure)
{
    transport->GetSink()->OnDisconnect(UC_ERROR_NETWORK, *transport);
    EXPECT_THAT(answers, ElementsAre(UC_ERROR_CONNECT_FAILED));
    EXPECT_EQ(sink.reason, 0);
}

TEST_F(TcpTPClientTest, AServerThatNeverAnswersIsAFailure)
{
    run(121s);
    EXPECT_THAT(answers, ElementsAre(UC_ERROR_CONNECT_TIMEOUT));
}

TEST_F(TcpTPClientTest, KeepsWhatDoesNotGoOut)
{
    open();
    CDataPackage package("one"s), next("two"s);
    transport->full = true;
    EXPECT_EQ(client->SendData(package), UC_OK);
    EXPECT_EQ(client->SendData(next), UC_ERROR_INSUFFICIENT);
    EXPECT_EQ(next.FlattenPackage(), "two");
    transport->full = false;
    transport->GetSink()->OnSend(*transport);
    EXPECT_EQ(sink.rooms, 1);
    EXPECT_THAT(sent, ElementsAre("\x04\x03one"));
}

TEST_F(TcpTPClientTest, KeepsTheConnectionAlive)
{
    open();
    run(10s);
    EXPECT_THAT(sent, ElementsAre("\x03"));
    client->SetOption(TP_OPT_LOSS_MEASURE, 1);
    run(10s);
    ASSERT_THAT(sent, SizeIs(2));
    EXPECT_EQ(sent.back()[0], TP_PDU_RTT2_REQ);
    const std::uint32_t total = 6 + 1 + 9; // the three units that have gone out
    transport->receive(bytes(CTPPduRTT2<TP_PDU_RTT2_RESP>{GetTickCount(), total / 2}));
    EXPECT_EQ(GetOption<std::int64_t>(*client, TP_OPT_LOSS_RATE), 50);
}

TEST_F(TcpTPClientTest, ALateAnswerTellsNoLossButBeginsAnInterval)
{
    open();
    client->SetOption(TP_OPT_LOSS_MEASURE, 1);
    transport->receive(bytes(CTPPduRTT2<TP_PDU_RTT2_RESP>{GetTickCount() - 500, 0}));
    EXPECT_EQ(GetOption<std::int64_t>(*client, TP_OPT_LOSS_RATE), 0);
    CDataPackage package("four"s); // with its header as long as the request, which counts as lost
    client->SendData(package);
    transport->receive(bytes(CTPPduRTT2<TP_PDU_RTT2_RESP>{GetTickCount(), 6}));
    EXPECT_EQ(GetOption<std::int64_t>(*client, TP_OPT_LOSS_RATE), 50);
    EXPECT_EQ(GetOption<std::int64_t>(*client, TP_OPT_LOSS_RATE_INTERVAL), 0);
}

TEST_F(TcpTPClientTest, GivesUpOnASilentServer)
{
    open();
    run(119s);
    EXPECT_EQ(sink.reason, 0);
    run(11s);
    EXPECT_EQ(sink.reason, UC_ERROR_CONNECT_FAILED);
    EXPECT_TRUE(transport->closed);
}

TEST_F(UdpTPClientTest, APayloadThatIsCutOffEndsTheConnection)
{
    open();
    transport->receive(reliable(0, "hello").substr(0, 9));
    EXPECT_THAT(sink.received, IsEmpty());
    EXPECT_EQ(sink.reason, UC_ERROR_WRONG_STATE);
}

TEST_F(UdpTPClientTest, DataBeforeTheAnswerEndsTheAttempt)
{
    sent.clear();
    transport->receive("\x04\x02hi"s);
    EXPECT_THAT(answers, ElementsAre(UC_ERROR_CONNECT_FAILED));
    EXPECT_EQ(sent, std::vector(5, "\x02\0\0\0\0"s));
}

TEST_F(UdpTPClientTest, SplitsLongMessages)
{
    open();
    CDataPackage package(std::string(3000, 'x')), exact(std::string(1360, 'x'));
    client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    client->SendDataByUDP(exact, SEND_RELIABLE, -1, 0);
    EXPECT_THAT(sent,
                ElementsAre(firstPart(0, 3000, std::string(1360, 'x')), reliable(1, std::string(1360, 'x')),
                            reliable(2, std::string(280, 'x')), reliable(3, std::string(1360, 'x'))));
}

TEST_F(UdpTPClientTest, SendsAgainWhatTheServerMisses)
{
    open();
    for (const char *message : {"a", "b", "c", "d"}) {
        CDataPackage package{std::string_view(message)};
        client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    }
    sent.clear();
    transport->receive(bytes(CTPPduNACK(false, std::vector<std::uint32_t>{1, 3, 9})));
    EXPECT_THAT(sent, ElementsAre(reliable(1, "b"), reliable(3, "d")));
    transport->receive(bytes(CTPPduACK{.number = 3, .ackOnly = 1}));
    sent.clear();
    run(3s); // nothing more is heard of the last one
    EXPECT_THAT(sent, testing::Contains(reliable(3, "d")));
    EXPECT_THAT(sent, testing::Not(testing::Contains(reliable(2, "c"))));
}

TEST_F(UdpTPClientTest, WaitsForRoomInTheSocket)
{
    open();
    transport->full = true;
    std::string message = "hello";
    CDataPackage package = CDataPackage::Wrap(message);
    EXPECT_EQ(client->SendDataByUDP(package, SEND_RELIABLE, -1, 0), UC_OK);
    message = "later"; // the bytes are the caller's again
    transport->full = false;
    transport->GetSink()->OnSend(*transport);
    EXPECT_THAT(sent, ElementsAre(reliable(0, "hello")));
}

TEST_F(UdpTPClientTest, PutsTheStreamInOrder)
{
    open();
    for (const std::string &unit : {reliable(0x4000, "too far"), reliable(1, "b"), reliable(0, "a"), reliable(1, "b"),
                                    firstPart(2, 3, "c"), reliable(4, "e"), reliable(3, "d"), reliable(5, "f")})
        transport->receive(unit);
    EXPECT_THAT(sink.received, ElementsAre("a", "b", "cde", "f"));
    run(400ms);
    EXPECT_THAT(sent, ElementsAre("\x0b\0\6\0\0\0\1"s)); // nothing is missing
}

// A socket with the usual buffer holds 256 small datagrams, or 92 full ones.
TEST_F(UdpTPClientTest, ABurstNeverFillsThePeersSocket)
{
    open();
    for (int i = 0; i < 500; ++i) {
        CDataPackage package("small"s);
        client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    }
    EXPECT_THAT(std::exchange(sent, {}), SizeIs(256));
    transport->receive(bytes(CTPPduACK{.number = 56, .ackOnly = 1}));
    EXPECT_THAT(std::exchange(sent, {}), SizeIs(56));
    transport->receive(bytes(CTPPduACK{.number = 312, .ackOnly = 1}));
    transport->receive(bytes(CTPPduACK{.number = 500, .ackOnly = 1}));
    sent.clear();
    CDataPackage package(std::string(1'000'000, 'x'));
    client->SendDataByUDP(package, SEND_RELIABLE, -1, 0);
    EXPECT_THAT(sent, SizeIs(92));
}

TEST_F(UdpTPClientTest, ConfirmsByBytesOrSoon)
{
    open();
    for (std::uint32_t number = 0; number < 513; ++number)
        transport->receive(reliable(number, "12345678"));
    EXPECT_THAT(std::exchange(sent, {}), ElementsAre("\x0b\0\0\2\0\0\1"s));
    run(50ms);
    EXPECT_THAT(sent, ElementsAre("\x0b\0\1\2\0\0\1"s));
}

TEST_F(UdpTPClientTest, AsksForWhatIsMissingAndThenConfirms)
{
    open();
    for (std::uint32_t number : {0, 2, 5})
        transport->receive(reliable(number, "x"));
    EXPECT_THAT(sent, IsEmpty()); // they may have been overtaken
    run(50ms);
    EXPECT_THAT(std::exchange(sent, {}), ElementsAre("\x0a\0\3\1\0\0\0\3\0\0\0\4\0\0\0"s));
    for (std::uint32_t number : {1, 3, 4})
        transport->receive(reliable(number, "x"));
    run(50ms);
    EXPECT_THAT(sent, ElementsAre("\x0b\0\6\0\0\0\1"s));
}

TEST_F(UdpTPClientTest, APauseHoldsTheStreamAndDropsMedia)
{
    open();
    client->SetOption(TP_OPT_TRANSPORT_PAUSE, 1);
    for (const std::string &unit : {reliable(0, "a"), voice(0), "\x04\x02hi"s, reliable(2, "c")})
        transport->receive(unit);
    run(400ms);
    EXPECT_THAT(sink.received, IsEmpty());
    EXPECT_THAT(sent, ElementsAre("\x0b\0\0\0\0\0\1"s)); // nothing is confirmed
    client->SetOption(TP_OPT_TRANSPORT_PAUSE, 0);
    transport->receive(voice(1));
    EXPECT_THAT(sink.received, ElementsAre("a", "1"));
}

TEST_F(UdpTPClientTest, AnswersAndMeasuresRoundTrips)
{
    open();
    transport->receive("\x06\1\2\3\4"s);
    transport->receive("\x0c\1\2\3\4\0\0\0\0"s);
    EXPECT_THAT(sent, ElementsAre("\x07\1\2\3\4"s, "\x0d\1\2\3\4\x13\0\0\0"s)); // 5 + 5 + 9 bytes have arrived
    for (const auto &[sample, kept] : {std::pair(70, 50), {71, 71}, {60, 71}, {300, 300}}) {
        transport->receive(bytes(CTPPduRTT<TP_PDU_RTT_RESP>{GetTickCount() - sample}));
        EXPECT_EQ(GetOption<std::int64_t>(*client, TP_OPT_CURRENT_RTT), kept) << sample;
    }
}

TEST_F(UdpTPClientTest, MeasuresLossOnceAMinute)
{
    open();
    std::uint32_t total = 6 + 5; // the request, and the first question for the round trip
    const auto measure = [&](EngineClock::duration after, int datagrams, std::uint32_t lost) {
        for (int i = 0; i < datagrams; ++i) {
            CDataPackage package(std::string(995, 'x'));
            client->SendData(package);
            total += 1000;
        }
        clock.advance(after);
        transport->receive(bytes(CTPPduRTT2<TP_PDU_RTT2_RESP>{GetTickCount() - 33, total - lost}));
        return std::pair(int(*GetOption<std::int64_t>(*client, TP_OPT_LOSS_RATE)),
                         int(*GetOption<std::int64_t>(*client, TP_OPT_LOSS_RATE_INTERVAL)));
    };
    EXPECT_EQ(measure(30s, 100, 10'100), std::pair(0, 0));
    EXPECT_EQ(measure(30s, 0, 10'100), std::pair(10, 10));
    EXPECT_EQ(GetOption<std::int64_t>(*client, TP_OPT_CURRENT_RTT), 33);
    EXPECT_EQ(measure(60s, 100, 60'100), std::pair(30, 50));
    EXPECT_EQ(measure(60s, 10, 70'100), std::pair(33, 33)); // too few bytes for a figure of their own
}

TEST_F(UdpTPClientTest, WaitsForChannelDataAsLongAsItIsTold)
{
    client->SetOption(TP_OPT_ORDERED_DELIVERY, 1);
    client->SetOption(TP_OPT_MAX_DELAY, 750);
    open();
    transport->receive(voice(2));
    run(700ms);
    EXPECT_THAT(sink.received, IsEmpty());
    run(100ms);
    EXPECT_THAT(sink.received, ElementsAre("2"));
}

TEST_F(UdpTPClientTest, EndsAStreamThatCannotBeMadeWhole)
{
    struct Case {
        std::vector<std::string> units;
        int reason;
    };
    for (const auto &[units, reason] : {Case{{firstPart(0, 3, "ab"), reliable(1, "cd")}, UC_ERROR_WRONG_STATE},
                                        {{firstPart(0, 3, "a"), firstPart(1, 3, "b")}, UC_ERROR_WRONG_STATE},
                                        {{firstPart(0, 0xffffffff, "ab")}, UC_ERROR_WRONG_STATE},
                                        {{reliable(1, "never 0")}, UC_ERROR_DATA_LOST}}) {
        transport = new TestTransport;
        transport->sent = [](const CDataPackage &) {};
        client = new CUdpTPClient(transport, {});
        client->Connect([](int) {});
        client->Open(sink);
        transport->receive(connected);
        for (const std::string &unit : units)
            transport->receive(unit);
        for (int i = 0; i < 250 && sink.reason == 0; ++i) {
            run(500ms);
            transport->receive("\x03"s);
        }
        EXPECT_EQ(std::exchange(sink.reason, 0), reason);
    }
}

TEST_F(UdpTPClientTest, OrdersChannelDataForALimitedTime)
{
    client->SetOption(TP_OPT_ORDERED_DELIVERY, 1);
    open();
    for (std::uint32_t number : {1, 0, 3})
        transport->receive(voice(number));
    EXPECT_THAT(sink.received, ElementsAre("0", "1"));
    EXPECT_THAT(sent, testing::Contains(bytes(CTPPduNACK(true, std::vector<std::uint32_t>{2})))) << "at once";
    run(400ms);
    EXPECT_THAT(sink.received, SizeIs(2));
    run(450ms); // one missing: half the delay
    EXPECT_THAT(sink.received, ElementsAre("0", "1", "3"));
    transport->receive(voice(6));
    run(900ms);
    EXPECT_THAT(sink.received, SizeIs(3));
    run(400ms); // two missing: all of it
    EXPECT_THAT(sink.received, ElementsAre("0", "1", "3", "6"));
    transport->receive(voice(5)); // too late
    EXPECT_THAT(sink.received, SizeIs(4));
}

TEST_F(UdpTPClientTest, HoldsOnlySoMuchChannelDataBehindAGap)
{
    client->SetOption(TP_OPT_ORDERED_DELIVERY, 1);
    open();
    for (std::uint32_t number = 1; number <= 1024; ++number)
        transport->receive(voice(number));
    EXPECT_THAT(sink.received, IsEmpty());
    transport->receive(voice(1025));
    EXPECT_THAT(sink.received, SizeIs(1025));
}

TEST_F(UdpTPClientTest, SendsChannelDataAgain)
{
    open();
    for (int i = 0; i < 600; ++i) {
        CDataPackage package(std::to_string(i));
        client->SendDataByUDP(package, SEND_CHANNEL, -1, 1);
    }
    sent.clear();
    transport->receive(bytes(CTPPduNACK(true, std::vector<std::uint32_t>{5, 599})));
    EXPECT_THAT(sent, ElementsAre(voice(599)));
}

TEST_F(UdpTPClientTest, RefusesMessagesThatDoNotFitADatagram)
{
    open();
    client->SetOption(TP_OPT_MAX_PACK_SIZE, 2000); // 1450 is the most
    struct Case {
        unsigned mode;
        std::size_t length;
        int result;
    };
    for (auto [mode, length, result] : {Case{SEND_PLAIN, 0, UC_ERROR_NOT_AVAILABLE},
                                        {SEND_PLAIN, 1449, UC_OK},
                                        {SEND_PLAIN, 1450, UC_ERROR_INVALID_ARGUMENT},
                                        {SEND_CHANNEL, 1450, UC_OK},
                                        {SEND_CHANNEL, 1451, UC_ERROR_INVALID_ARGUMENT}}) {
        CDataPackage package(std::string(length, 'x'));
        EXPECT_EQ(client->SendDataByUDP(package, mode, -1, 1), result) << length;
    }
}

} // namespace
