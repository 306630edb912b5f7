#include "messaging/calls/wire/relay.h"

using namespace relay;

namespace {

TEST(RelayPackets, HaveTheseBytes)
{
    const Bytes registration{0xFE, 0, 0, 0, 0x7B, 2, 0x63, 0x31, 0, 0, 0, 7, 1, 0x6D, 0xBE};
    EXPECT_EQ((Request{RegistrationKind, 123, {"c1", 7, "m"}}.bytes()), registration);
    EXPECT_EQ(Request::read(registration)->member.rcode, "m");
    EXPECT_EQ((Message{Message::Select, 0x0102, 2, 0x30}.bytes()),
              (Bytes{0xF7, 1, 0, 0, 1, 2, 0, 0, 0, 2, 0, 0, 0, 0x30, 0, 0, 0, 0, 0xC7}));
}

TEST(RelayPackets, AMessageHasExactlyThePayloadThatItClaims)
{
    const Bytes whole = Message{.payload = media::asBytes("abc")}.bytes();
    EXPECT_EQ(media::asText(Message::read(whole)->payload), "abc");
    for (const std::uint8_t claimed : {0, 2, 4, 255}) {
        Bytes bytes = whole;
        bytes.back() ^= std::exchange(bytes[17], claimed) ^ claimed;
        EXPECT_FALSE(Message::read(bytes)) << int(claimed);
    }
    Bytes damaged = whole;
    damaged[19] ^= 1;
    EXPECT_FALSE(Message::read(damaged));
    EXPECT_FALSE(Message::read(Bytes{0xF7, 0xF7}));
}

}
