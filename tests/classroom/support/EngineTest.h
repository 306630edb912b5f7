#pragma once

#include "classroom/base/Error.h"
#include "tests/classroom/support/pumpUntil.h"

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
};
