#include "messaging/calls/wire/Packetizer.h"
#include "messaging/calls/wire/ReorderBuffer.h"

using namespace std::chrono_literals;
using namespace video;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Sending : testing::Test {
    std::vector<Bytes> sent;
    Packetizer packetizer{0x01020304, 65534,
                          [this](ByteSpan packet) { sent.emplace_back(packet.begin(), packet.end()); }};
};

TEST_F(Sending, LongUnitsGoInFragments)
{
    // The payload's size, the byte of marker and type, and the payload's first two.
    using Shape = std::array<std::size_t, 4>;
    struct Case {
        std::uint8_t header;
        std::size_t size;
        bool isLast;
        std::vector<Shape> packets;
    };
    for (const auto &[header, size, isLast, packets] :
         {Case{0x65, 1400, true, {{1400, 0xE0, 0x65, 0x65}}},
          {0x65, 1401, true, {{1400, 0x60, 0x7C, 0x85}, {4, 0xE0, 0x7C, 0x45}}},
          {0x41, 2797, false, {{1400, 0x60, 0x5C, 0x81}, {1400, 0x60, 0x5C, 0x41}}},
          {0x41, 2798, true, {{1400, 0x60, 0x5C, 0x81}, {1400, 0x60, 0x5C, 0x01}, {3, 0xE0, 0x5C, 0x41}}},
          {0x68, 4, false, {{4, 0xE0, 0x68, 0x68}}}}) {
        sent.clear();
        packetizer.SendNalu(Bytes(size, header), isLast);
        std::vector<Shape> shapes;
        for (const Bytes &packet : sent)
            shapes.push_back({packet.size() - 12, packet[1], packet[12], packet[13]});
        EXPECT_EQ(shapes, packets) << size;
    }
}

TEST_F(Sending, OnlyWhatIsStillKeptIsSentAgain)
{
    for (const std::uint8_t mark : {1, 2, 3})
        packetizer.SendNalu(Bytes{0x41, mark}, true);
    const auto first = std::exchange(sent, {});
    EXPECT_THAT(first[1], ElementsAre(0x80, 0xE0, 0xFF, 0xFF, 0, 0, 0, 0, 1, 2, 3, 4, 0x41, 2));
    for (const ResendRequest request : {ResendRequest{65535, 0}, {1024, 1024}, {60000, 65535}})
        packetizer.resend(request);
    EXPECT_THAT(sent, ElementsAre(first[0], first[1]));
}

struct Receiving : testing::Test {
    void put(std::initializer_list<int> sequences)
    {
        for (const std::uint16_t sequence : sequences)
            buffer.put(media::RtpHeader{.payloadType = 96, .sequence = sequence}.packetWith(Bytes{1}), now);
    }

    void wait(ReorderBuffer::Time time, ReorderBuffer::Time delay = 0ms)
    {
        for (const auto end = now + time; now < end;)
            buffer.mendGaps(now += 20ms, delay);
    }

    ReorderBuffer::Time now = 0ms;
    std::vector<int> delivered;
    std::vector<std::pair<int, int>> asked;
    ReorderBuffer buffer{[this](ByteSpan packet) { delivered.push_back(media::RtpHeader::read(packet)->sequence); },
                         [this](const ResendRequest &it) { asked.emplace_back(it.first, now.count()); }};
};

TEST_F(Receiving, PacketsComeOutOnceAndInOrderAcrossTheWrap)
{
    put({65534, 0, 0, 65535, 65534, 2, 1});
    wait(2s);
    EXPECT_THAT(delivered, ElementsAre(65534, 65535, 0, 1, 2));
    EXPECT_THAT(asked, IsEmpty());
}

TEST_F(Receiving, AMissingPacketIsAskedForFourTimesAndThenGivenUp)
{
    put({1, 3, 4});
    wait(1s);
    EXPECT_THAT(asked, ElementsAre(std::pair(2, 60), std::pair(2, 220), std::pair(2, 420), std::pair(2, 660)));
    put({6, 7});
    wait(400ms, 500ms);
    EXPECT_THAT(delivered, ElementsAre(1));
    wait(20ms);
    EXPECT_THAT(delivered, ElementsAre(1, 6, 7));
}

TEST_F(Receiving, AFarJumpBeginsAnewAndLeavesNothingBehind)
{
    put({1, 3, 1025, 1026, 1028});
    EXPECT_THAT(delivered, ElementsAre(1, 1025, 1026));
}

TEST_F(Receiving, BreaksAreCountedByTheHundred)
{
    put({95, 97, 98, 100, 102});
    EXPECT_EQ(buffer.lossCount(), 2);
}

TEST(Adaptation, FollowsTheShareOfProbesAndTheDelay)
{
    using enum Adaptation;
    for (const auto &[echoes, probes, delay, step] : {std::tuple(99, 100, 299, Raise),
                                                      {99, 100, 300, Keep},
                                                      {99, 100, 601, Lower},
                                                      {85, 0, 301, Lower},
                                                      {40, 50, 150, Keep},
                                                      {40, 50, 151, Lower},
                                                      {70, 100, 0, Lower}})
        EXPECT_EQ(adaptation(echoes, probes, delay), step) << echoes << ' ' << delay;
}

}
