#pragma once

#include "classroom/base/Error.h"
#include "classroom/base/ThreadManager.h"

#include <gtest/gtest.h>

#include <cstdlib>

/// Whoever runs the tests may sit behind a proxy; the tests bring their own.
inline const bool withoutProxies = [] {
    for (const char *name : {"http_proxy", "https_proxy", "all_proxy", "HTTP_PROXY", "HTTPS_PROXY", "ALL_PROXY"})
        unsetenv(name);
    return true;
}();

/// The engine, started for one test, with the test's thread as its main thread.
class EngineTest : public testing::Test
{
protected:
    EngineTest() { EXPECT_EQ(CThreadManager::Instance().Initialize(), UC_OK); }
    ~EngineTest() override { shutDown(); }

    static void shutDown()
    {
        if (CThreadManager::Instance().GetMainThread())
            CThreadManager::Instance().Shutdown();
    }

    static void pump() { CThreadManager::Instance().GetMainThread()->HeartBeatOnce(); }

    /// Pumps the main thread until this holds; false when that takes longer than ten seconds.
    [[nodiscard]] static bool pumpUntil(const std::function<bool()> &holds)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(40);
        while (!holds()) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            pump();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
};
