#include "platform/base/WorkQueue.h"

#include <gtest/gtest.h>

TEST(WorkQueue, RunsEverythingInOrderBeforeItEnds)
{
    QList<int> done;
    {
        WorkQueue queue("test");
        for (int i = 0; i < 100; ++i)
            queue.async([&done, i] { done.append(i); });
        EXPECT_EQ(queue.sync([&] { return queue.sync([&] { return done.size(); }); }), 100);
        queue.async([&done] { done.append(100); });
    }
    EXPECT_EQ(done.size(), 101);
    EXPECT_TRUE(std::is_sorted(done.begin(), done.end()));
}

// It would be this program that never ends.
TEST(WorkQueue, MayOutliveTheApplication)
{
    static WorkQueue queue("test");
    EXPECT_TRUE(queue.sync([] { return queue.isCurrent(); }));
}
