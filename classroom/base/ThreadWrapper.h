#pragma once

#include "classroom/base/EventWrapper.h"
#include "classroom/base/MsgQueue.h"
#include "classroom/base/Reactor.h"
#include "classroom/base/TimerQueue.h"

#include <memory>
#include <thread>
#include <vector>

enum ThreadType { TT_MAIN, TT_NETWORK, TT_TASK };

/// One thread of the engine, with the messages and the timers that wait for it and, on a network thread, the sockets
/// that it watches. The main thread has no loop of its own: its host runs HeartBeatOnce every 20 ms. Who keeps a
/// pointer keeps the queues, so they can be used, and refuse, after the thread has ended.
class CThreadWrapper : public std::enable_shared_from_this<CThreadWrapper>
{
public:
    explicit CThreadWrapper(ThreadType type);
    ~CThreadWrapper();

    [[nodiscard]] ThreadType GetType() const { return type; }
    [[nodiscard]] bool IsCurrent() const;
    [[nodiscard]] bool IsStopped() const { return queue.IsStopped(); }

    [[nodiscard]] CMsgQueue &GetMsgQueue() { return queue; }
    /// These two are for the thread itself. Only network threads have a reactor.
    [[nodiscard]] CTimerQueue &GetTimerQueue() { return timers; }
    [[nodiscard]] CACEReactor *GetReactor() { return reactor.get(); }

    /// Lets go of an object on this thread, after whatever runs there now has returned to the loop.
    void Dispose(std::shared_ptr<const void> object);

    /// Runs what is due on the main thread: timers, then the messages that wait, for 30 ms at most.
    int HeartBeatOnce();

    /// Refuses new work and ends the thread after the work that waits now.
    void Stop();
    int Join();
    /// Stops and joins a task thread and takes it off the list of threads.
    void Destory();

private:
    friend class CMsgQueue;
    friend class CThreadManager;

    int Start();
    void Run();
    void RunOnce();
    void Sleep();
    void Wake();
    void End();

    const ThreadType type;
    CMsgQueue queue{*this};
    CTimerQueue timers;
    const std::unique_ptr<CACEReactor> reactor;
    CEventWrapper event;
    std::vector<std::shared_ptr<const void>> disposed;
    bool running = true;
    std::thread thread;
};
