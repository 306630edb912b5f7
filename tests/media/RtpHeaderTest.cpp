#include "media/RtpHeader.h"

#include <gmock/gmock.h>

using namespace media;
using testing::ElementsAre;

TEST(Rtp, WritesTheFixedHeader)
{
    const RtpHeader header{.marker = true, .payloadType = 96, .sequence = 0x102, .timestamp = 0x3040506, .ssrc = 7};
    EXPECT_THAT(header.packetWith(Bytes{9}), ElementsAre(0x80, 0xe0, 1, 2, 3, 4, 5, 6, 0, 0, 0, 7, 9));
    EXPECT_EQ(RtpHeader::read(header.bytes())->bytes(), header.bytes());
}

TEST(Rtp, FindsThePayloadBetweenExtensionAndPadding)
{
    const Bytes packet = RtpHeader{.padding = true, .extension = true, .csrcCount = 1}.packetWith(
        Bytes{1, 1, 1, 1, 0xbe, 0xde, 0, 1, 2, 2, 2, 2, 42, 0, 2});
    EXPECT_THAT(RtpPacket::read(packet)->payload, ElementsAre(42));
    for (std::size_t length = 0; length < 26; ++length)
        EXPECT_FALSE(RtpPacket::read(std::span(packet).first(length))) << length;
}
