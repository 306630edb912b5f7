/*
 * Starts and ends the engine's threads and finds them for others. Initialize adopts the calling
 * thread as the main one and starts the network thread; Shutdown takes everything down from that
 * same main thread. A mutex guards the main pointer and the list, while each thread finds itself
 * through a thread-local pointer without a lock.
 */
#include "classroom/base/ThreadManager.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/base/Singleton.h"

#include <openssl/crypto.h>

#include <algorithm>
#include <cstdlib>

thread_local CThreadWrapper *CThreadManager::current = nullptr;

CThreadManager &CThreadManager::Instance()
{
    // Never destroyed: objects that go at the end of the process still ask for their thread.
    static CThreadManager &manager = *new CThreadManager;
    return manager;
}

int CThreadManager::Initialize()
{
    if (GetMainThread()) {
        UC_LOG(Warn, "CThreadManager::Initialize, already initialized! this=" << this);
        return UC_ERROR_ALREADY_INITIALIZED;
    }
    {
        // Held for this block only: CreateThread locks the same mutex, which is not recursive.
        const std::lock_guard guard(mutex);
        main = std::make_shared<CThreadWrapper>(TT_MAIN);
        current = main.get();
    }
    if (!CreateNetworkThread()) {
        Shutdown();
        return UC_ERROR_SYSTEM_CALL;
    }
    ResetTickCountBase();
    // Exit handlers run newest first, and OpenSSL's must not run while a thread of ours still speaks TLS.
    OPENSSL_init_crypto(OPENSSL_INIT_LOAD_CRYPTO_STRINGS, nullptr);
    // Static, so that starting the engine again after a shutdown doesn't register the handler
    // twice.
    [[maybe_unused]] static const int registered = std::atexit([] {
        if (Instance().GetMainThread()) {
            UC_LOG(Info, "program exit, clear resource");
            Instance().Shutdown();
        }
    });
    return UC_OK;
}

void CThreadManager::Shutdown()
{
    // This copy keeps the main thread's object alive after main is reset, for the End below.
    const auto ending = GetMainThread();
    UC_CHECK(ending && ending->IsCurrent(), );
    UC_LOG(Info, "CThreadManager::Shutdown, begin shut down");
    // Nobody will run what waits for the main thread, so threads that wait for it must not wait on.
    ending->queue.Stop();
    ending->queue.DestroyPendingMsgs();
    EndThreads(TT_TASK);
    EndThreads(TT_NETWORK);
    // By now the other threads are joined, but the main thread can still be found, so objects
    // released here can be disposed of on it. End lets go of them.
    CCleanBase::CleanAll();
    {
        const std::lock_guard guard(mutex);
        main.reset();
    }
    ending->End();
    UC_LOG(Info, "CThreadManager::Shutdown, begin shut down end");
}

std::shared_ptr<CThreadWrapper> CThreadManager::GetCurrentThread()
{
    return current ? current->shared_from_this() : nullptr;
}

std::shared_ptr<CThreadWrapper> CThreadManager::GetMainThread() const
{
    const std::lock_guard guard(mutex);
    return main;
}

std::shared_ptr<CThreadWrapper> CThreadManager::GetDefaultNetworkThread() const
{
    const std::lock_guard guard(mutex);
    const auto found = std::ranges::find(threads, TT_NETWORK, &CThreadWrapper::GetType);
    return found != threads.end() ? *found : nullptr;
}

std::shared_ptr<CThreadWrapper> CThreadManager::CreateThread(ThreadType type)
{
    const std::lock_guard guard(mutex);
    // Shutdown stops the main queue before EndThreads takes this mutex, so a new thread is either
    // already in the list and gets ended, or is refused here.
    if (!main || main->IsStopped())
        return nullptr;
    auto thread = std::make_shared<CThreadWrapper>(type);
    if (thread->Start() != UC_OK)
        return nullptr;
    threads.push_back(thread);
    return thread;
}

void CThreadManager::UnregisterThread(const CThreadWrapper &thread)
{
    const std::lock_guard guard(mutex);
    std::erase_if(threads, [&](const auto &each) { return each.get() == &thread; });
}

void CThreadManager::EndThreads(ThreadType type)
{
    // Taken out under the lock but stopped and joined without it, since a thread that is finishing
    // may still ask the manager for something and would wait for the mutex forever.
    std::vector<std::shared_ptr<CThreadWrapper>> ending;
    {
        const std::lock_guard guard(mutex);
        std::ranges::copy_if(threads, std::back_inserter(ending), [&](const auto &each) { return each->type == type; });
        std::erase_if(threads, [&](const auto &each) { return each->type == type; });
    }
    // All are told to stop before the first join, so they finish side by side.
    for (const auto &thread : ending)
        thread->Stop();
    for (const auto &thread : ending)
        thread->Join();
}
