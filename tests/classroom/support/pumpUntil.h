#pragma once

#include "classroom/base/ThreadManager.h"

#include <functional>

/// Runs the engine's main thread, which is the caller's, until this holds; false after a minute.
[[nodiscard]] inline bool pumpUntil(const std::function<bool()> &holds)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    for (; !holds(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        if (const auto main = CThreadManager::Instance().GetMainThread())
            main->HeartBeatOnce();
    }
    return true;
}
