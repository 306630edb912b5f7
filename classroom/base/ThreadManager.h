#pragma once

#include "classroom/base/ThreadWrapper.h"

#include <memory>
#include <mutex>
#include <vector>

/// Knows the threads of the engine: the main thread, which the host pumps, one network thread, where all connections
/// live, and task threads.
class CThreadManager
{
public:
    static CThreadManager &Instance();

    /// Starts the engine; the calling thread becomes its main thread. In the client that is the window's.
    int Initialize();
    /// Ends every thread and every singleton, on the main thread. Whatever is still under way is let go without an
    /// answer. Runs by itself when the process exits.
    void Shutdown();

    /// Null on a thread that is none of the engine's, and all of them before Initialize and after Shutdown.
    [[nodiscard]] static std::shared_ptr<CThreadWrapper> GetCurrentThread();
    [[nodiscard]] std::shared_ptr<CThreadWrapper> GetMainThread() const;
    [[nodiscard]] std::shared_ptr<CThreadWrapper> GetDefaultNetworkThread() const;

    /// Runs until its Destory, or Shutdown. Null when the system has no thread to give.
    [[nodiscard]] std::shared_ptr<CThreadWrapper> CreateTaskThread() { return CreateThread(TT_TASK); }
    [[nodiscard]] std::shared_ptr<CThreadWrapper> CreateNetworkThread() { return CreateThread(TT_NETWORK); }

private:
    friend class CThreadWrapper;

    CThreadManager() = default;
    std::shared_ptr<CThreadWrapper> CreateThread(ThreadType type);
    void UnregisterThread(const CThreadWrapper &thread);
    void EndThreads(ThreadType type);

    static thread_local CThreadWrapper *current;

    mutable std::mutex mutex;
    std::shared_ptr<CThreadWrapper> main;
    std::vector<std::shared_ptr<CThreadWrapper>> threads; // the first network thread is the default one
};
