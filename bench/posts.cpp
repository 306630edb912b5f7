// Work handed from one thread to another by the classroom engine, against a bare mutex, queue and condition variable.

#include "bench/compare.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"

#include <condition_variable>
#include <functional>
#include <queue>

namespace {

// Measures how fast work passes between threads: as a stream of a million posts in one direction,
// and as 20,000 turns there and back with one piece of work under way at a time. stream() and
// pingPong() are given the posting functions, so the same code drives the engine's queues and
// BareThread. Posted work refers to variables on the caller's stack, which is why both wait for
// done before they return.
constexpr int many = 1'000'000;
constexpr int turns = 20'000;

class BareThread
{
public:
    ~BareThread()
    {
        // An empty function tells run() to stop. It queues behind the earlier work, so all of that
        // is done before join() returns.
        post({});
        thread.join();
    }

    void post(std::function<void()> work)
    {
        {
            const std::lock_guard guard(mutex);
            queue.push(std::move(work));
        }
        condition.notify_one();
    }

private:
    void run()
    {
        for (;;) {
            std::unique_lock lock(mutex);
            condition.wait(lock, [this] { return !queue.empty(); });
            const auto work = std::move(queue.front());
            queue.pop();
            // The lock is given up before the work runs, so that the work may itself post to this
            // thread.
            lock.unlock();
            if (!work) {
                return;
            }
            work();
        }
    }

    std::mutex mutex;
    std::condition_variable condition;
    std::queue<std::function<void()>> queue;
    // Must stay the last member: the thread starts at once and uses the mutex, the condition and
    // the queue, which are initialised before it.
    std::thread thread{&BareThread::run, this};
};

// One thread posts, the other works, and the last piece of work tells.
void stream(auto post)
{
    CEventWrapper done;
    int handled = 0;
    for (int i = 0; i < many; ++i) {
        post([&] {
            if (++handled == many) {
                done.Signal();
            }
        });
    }
    done.Wait();
}

// Each post waits for the one before to have come back.
void pingPong(auto there, auto back)
{
    CEventWrapper done;
    int left = turns;
    std::function<void()> turn = [&] {
        // Runs only on the first thread, so left needs no lock; the other thread merely posts the
        // next turn. 20,000 turns make 19,999 trips to the other thread, since the last one
        // signals instead.
        if (--left == 0) {
            done.Signal();
        } else {
            back([&] { there([&] { turn(); }); });
        }
    };
    there([&] { turn(); });
    done.Wait();
}

} // namespace

int main()
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    CThreadManager::Instance().Initialize();
    const auto first = CThreadManager::Instance().CreateTaskThread();
    const auto second = CThreadManager::Instance().CreateTaskThread();
    const auto network = CThreadManager::Instance().GetDefaultNetworkThread();
    BareThread bareFirst, bareSecond;

    const auto to = [](const auto &thread) { return [&](auto work) { thread->GetMsgQueue().Post(std::move(work)); }; };
    const auto toBare = [](BareThread &thread) { return [&](auto work) { thread.post(std::move(work)); }; };

    compare(
        "a million posts to a task thread", [&] { stream(to(first)); }, [&] { stream(toBare(bareFirst)); });
    compare(
        "a million posts to the network thread", [&] { stream(to(network)); }, [&] { stream(toBare(bareFirst)); });
    compare(
        "20,000 posts there and back", [&] { pingPong(to(first), to(second)); },
        [&] { pingPong(toBare(bareFirst), toBare(bareSecond)); });
    CThreadManager::Instance().Shutdown();
}
