#include "media/LostPath.h"
#include "tests/support/setDead.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <set>
#include <thread>

#include <gmock/gmock.h>

using namespace std::chrono_literals;

namespace {

/// A server with one connection, on a line that can die.
class LostPath : public testing::Test
{
protected:
    LostPath()
    {
        listen();
        const auto address = reinterpret_cast<sockaddr *>(&server);
        near = socket(AF_INET6, SOCK_STREAM, 0);
        EXPECT_EQ(connect(near, address, sizeof server), 0);
        far = accept(listener, nullptr, nullptr);
        say(near);
    }
    ~LostPath() override
    {
        for (const int socket : {near, far, listener})
            close(socket);
    }

    /// At the same port each time.
    void listen()
    {
        const int yes = 1;
        socklen_t length = sizeof server;
        const auto address = reinterpret_cast<sockaddr *>(&server);
        listener = socket(AF_INET6, SOCK_STREAM, 0);
        setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        ASSERT_EQ(bind(listener, address, length), 0);
        ASSERT_EQ(::listen(listener, 100), 0);
        getsockname(listener, address, &length);
    }

    static void say(int socket) { EXPECT_EQ(send(socket, "x", 1, 0), 1); }

    /// Within some looks, which are enough for several trials.
    bool becomesStuck()
    {
        for (int look = 0; look < 50; ++look) {
            if (link.isStuck(near))
                return true;
            std::this_thread::sleep_for(1ms);
        }
        return false;
    }

    sockaddr_in6 server{
        .sin6_family = AF_INET6, .sin6_port = 0, .sin6_flowinfo = 0, .sin6_addr = in6addr_loopback, .sin6_scope_id = 0};
    int listener = -1, near = -1, far = -1;
    StuckLink link{0ms};
};

TEST_F(LostPath, ALinkIsStuckWhileTheOtherEndTakesOnlyNewOnes)
{
    EXPECT_FALSE(becomesStuck()) << "all is confirmed";
    setDead(far, true);
    EXPECT_FALSE(becomesStuck()) << "nothing was sent";
    say(near);
    EXPECT_TRUE(becomesStuck());
}

TEST_F(LostPath, ALinkIsNotStuckWhileANewOneWouldFailToo)
{
    setDead(far, true);
    say(near);
    close(listener);
    EXPECT_FALSE(becomesStuck());
    listen();
    EXPECT_TRUE(becomesStuck());
}

TEST_F(LostPath, ALinkIsStuckWhileNothingLeaves)
{
    const int yes = 1, bytesPerSecond = 1; // after the first ten words
    setsockopt(near, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    setsockopt(near, SOL_SOCKET, SO_MAX_PACING_RATE, &bytesPerSecond, sizeof bytesPerSecond);
    for (int word = 0; word < 20; ++word)
        say(near);
    EXPECT_TRUE(becomesStuck());
}

TEST_F(LostPath, ALinkIsNotStuckWhileTheOtherEndHasNoRoom)
{
    const std::string much(100'000, 'x');
    while (send(near, much.data(), much.size(), MSG_DONTWAIT) > 0) {
    }
    std::this_thread::sleep_for(500ms); // until it has confirmed what it took
    EXPECT_FALSE(becomesStuck());
}

TEST_F(LostPath, AfterABreakTheOtherEndMustHaveSpoken)
{
    setDead(far, true);
    say(near);
    close(listener);
    EXPECT_FALSE(becomesStuck());
    setDead(far, false);
    std::this_thread::sleep_for(1s); // until the system tries again
    listen();
    EXPECT_TRUE(becomesStuck()) << "what it has to say may be waiting there";
    say(far);
    EXPECT_FALSE(becomesStuck());
}

TEST(Spread, APauseDiffersByHalfASecondAtMost)
{
    std::set<std::chrono::milliseconds> pauses;
    for (int time = 0; time < 100; ++time)
        pauses.insert(spread(1s));
    EXPECT_GT(pauses.size(), 1);
    EXPECT_GE(*pauses.begin(), 500ms);
    EXPECT_LE(*pauses.rbegin(), 1500ms);
}

} // namespace
