#include "messaging/base/CPSemaphoreTracker.h"
#include "tests/support/waitFor.h"

#include <gtest/gtest.h>

#include <future>

using namespace std::chrono_literals;

namespace {

const auto nothing = [] {};

}

TEST(CPSemaphoreTracker, HandsOverAnAnswerThatComesAtOnce)
{
    CPSemaphoreTracker tracker;
    const auto wait = tracker.wait("join_group7", 10s, [&] {
        EXPECT_TRUE(tracker.signal("join_group7", {{"a", 1}, {"b", 1}}));
        EXPECT_TRUE(tracker.signal("join_group7", {{"b", 2}}));
    });
    EXPECT_EQ(wait.error(), std::nullopt);
    EXPECT_EQ(wait.info, (QVariantMap{{"a", 1}, {"b", 2}}));
    EXPECT_FALSE(tracker.signal("join_group7"));
}

TEST(CPSemaphoreTracker, TellsWhyThereIsNoAnswer)
{
    CPSemaphoreTracker tracker;
    EXPECT_EQ(tracker.wait("late", 5ms, nothing).error()->errorCode, 1004);
    const auto refused = tracker.wait("refused", 10s, [&] {
        tracker.signal("refused", {{"error", QVariant::fromValue(CPError(errors::GroupJoined))}});
    });
    EXPECT_EQ(refused.error()->errorCode, 1019);
    const auto twice = tracker.wait("twice", 10s, [&] {
        EXPECT_EQ(tracker.wait("twice", 10s, nothing).error()->errorCode, 1009);
        tracker.signal("twice");
    });
    EXPECT_EQ(twice.error(), std::nullopt);
}

TEST(CPSemaphoreTracker, FreesTheKeysOfCancelledWaitsAtOnce)
{
    CPSemaphoreTracker tracker;
    const auto first = tracker.wait("join", 10s, [&] {
        tracker.removeAll();
        EXPECT_EQ(tracker.count(), 0);
        EXPECT_EQ(tracker.wait("join", 10s, [&] { tracker.signal("join"); }).error(), std::nullopt);
    });
    EXPECT_EQ(first.result, CPSemaphoreWaitInfo::Cancelled);
}

TEST(CPSemaphoreTracker, CancelsEveryWaitWhenItsOwnerGoes)
{
    std::vector<std::future<CPSemaphoreWaitInfo>> waits;
    {
        CPSemaphoreTracker tracker;
        for (const QString key : {"a", "b", "c"})
            waits.push_back(std::async(std::launch::async, [&, key] { return tracker.wait(key, 1min, nothing); }));
        EXPECT_TRUE(waitFor([&] { return tracker.count() == 3; }));
        EXPECT_TRUE(tracker.cancel("a"));
        EXPECT_TRUE(waitFor([&] { return tracker.count() == 2; }));
    }
    for (auto &wait : waits)
        EXPECT_EQ(wait.get().result, CPSemaphoreWaitInfo::Cancelled);
}
