#pragma once

#include "classroom/base/ThreadManager.h"

/// For targets that need the engine: its main thread, which is the fuzzer's.
inline CThreadWrapper &mainThread()
{
    [[maybe_unused]] static const int started = CThreadManager::Instance().Initialize();
    return *CThreadManager::Instance().GetMainThread();
}
