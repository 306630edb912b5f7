#include "classroom/net/tp/SendWindow.h"

#include <gtest/gtest.h>

namespace {

constexpr std::size_t datagram = 1367;

struct SendWindowTest : testing::Test {
    // Sends so many datagrams, some of which get lost, and answers how many may then be underway.
    std::size_t carry(std::size_t count, std::size_t lostOfHundred)
    {
        for (std::size_t i = 0; i < count; ++i) {
            for (; window.HasRoom(datagram); ++underway)
                window.Send(datagram);
            if (i % 100 < lostOfHundred)
                window.Lose(datagram);
            window.Confirm(datagram);
            --underway;
        }
        return underway + 1;
    }

    SendWindow window;
    std::size_t underway = 0;
};

TEST_F(SendWindowTest, ClosesWhenMuchIsLostAndOpensAgain)
{
    EXPECT_EQ(carry(1000, 0), 92);
    EXPECT_EQ(carry(1000, 3), 92);
    EXPECT_EQ(carry(1000, 20), 92);
    EXPECT_EQ(carry(1000, 50), 46);
    EXPECT_GT(carry(1500, 0), 60);
    EXPECT_EQ(carry(10'000, 0), 92);
}

} // namespace
