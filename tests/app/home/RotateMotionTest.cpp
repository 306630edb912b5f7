#include "app/home/RotateMotion.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

namespace {

constexpr int items = 5;
constexpr double place = 2 * std::numbers::pi / items;

QPointF at(double angle) { return 100 * QPointF(std::cos(angle), std::sin(angle)); }

// Turns by an angle in even moves, and lets go after so many seconds with a last move of its own size.
RotateMotion turned(double angle, double seconds, double lastMove = 0)
{
    constexpr int moves = 50;
    RotateMotion motion(items);
    motion.begin(at(0));
    for (int move = 1; move <= moves; ++move)
        motion.move(at(angle * move / moves));
    motion.end(seconds, at(angle) - at(angle - lastMove));
    return motion;
}

TEST(RotateMotionTest, ASlowTurnRestsOnTheNextPlaceAwayFromTheBeginning)
{
    struct Case {
        double turn;
        int rests;
    };
    for (const auto &[turn, rests] :
         {Case{0.01, 1}, {1, 1}, {1.2, 2}, {-0.01, -1}, {-1, -1}, {-1.2, -2}, {3, 3}, {0, 0}, {12, 12}, {12.01, 13}}) {
        const RotateMotion motion = turned(turn * place, 60);
        EXPECT_FALSE(motion.isPlaying());
        EXPECT_NEAR(motion.startAngle(), rests * place, 1e-9) << turn;
    }
}

TEST(RotateMotionTest, PlacesStayPlacesHoweverOftenTheCircleTurns)
{
    RotateMotion motion(items);
    for (int turn = 1; turn <= 1000; ++turn) {
        motion.begin(at(0), motion.startAngle());
        for (int move = 1; move <= 7; ++move)
            motion.move(at(place * move / 7));
        motion.end(60);
        ASSERT_NEAR(motion.startAngle(), turn * place, 1e-6);
    }
}

TEST(RotateMotionTest, AQuickSwipeRunsOnAndSlowsDown)
{
    RotateMotion motion = turned(1.3, 0.2, 0.3);
    ASSERT_TRUE(motion.isPlaying());
    double speed = 0.3;
    double angle = 1.3;
    for (; speed >= 0.1; speed /= 1.03) {
        motion.step();
        angle += speed;
        ASSERT_NEAR(motion.startAngle(), angle, 1e-9);
        ASSERT_TRUE(motion.isPlaying());
    }
    motion.step();
    EXPECT_FALSE(motion.isPlaying());
    EXPECT_NEAR(motion.startAngle(), std::ceil(angle / place) * place, 1e-9);
}

TEST(RotateMotionTest, OnlyMoreThanSixRadiansASecondAreASwipe)
{
    EXPECT_FALSE(turned(1.2, 0.21).isPlaying());
    EXPECT_TRUE(turned(1.2, 0.19).isPlaying());
    EXPECT_TRUE(turned(-1.2, 0.19).isPlaying());
    EXPECT_FALSE(turned(0, 0).isPlaying());
}

TEST(RotateMotionTest, ASwipeThatStopsBeforeItsEndOnlyRests)
{
    RotateMotion motion = turned(1.2, 0.1);
    motion.step();
    EXPECT_FALSE(motion.isPlaying());
    EXPECT_NEAR(motion.startAngle(), place, 1e-9);
}

TEST(RotateMotionTest, TheCentreLiesInNoDirection)
{
    RotateMotion motion(items);
    motion.begin(at(1));
    motion.move({0, 0});
    motion.move(at(2));
    EXPECT_EQ(motion.startAngle(), 0);
}

}
