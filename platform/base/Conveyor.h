#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

/// A short queue with a thread of its own at the end, which works on one item at a time. What still waits when it
/// stops is dropped.
template <typename Item>
class Conveyor
{
public:
    explicit Conveyor(std::size_t capacity) : capacity(capacity) {}

    void start(std::function<void(Item &)> work)
    {
        thread = std::jthread([this, work](std::stop_token stop) {
            while (auto item = take(stop))
                work(*item);
        });
    }

    /// Waits for the item in hand.
    void stop() { thread = {}; }

    /// False when the queue is full.
    bool put(Item item)
    {
        const std::scoped_lock lock(mutex);
        if (items.size() >= capacity)
            return false;
        items.push_back(std::move(item));
        filled.notify_one();
        return true;
    }

    /// Makes room by dropping the oldest.
    void push(Item item)
    {
        const std::scoped_lock lock(mutex);
        if (items.size() >= capacity)
            items.pop_front();
        items.push_back(std::move(item));
        filled.notify_one();
    }

    /// The oldest, for whoever works on a thread of his own in place of start(). Waits for it; nothing once that thread
    /// is told to stop.
    std::optional<Item> take(std::stop_token stop)
    {
        std::unique_lock lock(mutex);
        filled.wait(lock, stop, [this] { return !items.empty(); });
        if (stop.stop_requested())
            return {};
        Item item = std::move(items.front());
        items.pop_front();
        return item;
    }

private:
    const std::size_t capacity;
    std::mutex mutex;
    std::condition_variable_any filled;
    std::deque<Item> items;
    std::jthread thread;
};
