#pragma once

#include <QTimer>

#include <chrono>
#include <condition_variable>
#include <functional>

/// The time by which the engine waits. It runs by itself, and a test moves it ahead in place of sleeping.
class Clock : public QObject
{
    Q_OBJECT

public:
    using Duration = std::chrono::milliseconds;

    static Clock &instance();
    /// Since some time in the past.
    static Duration now();
    static void advance(Duration time);
    /// While it does not run, time passes only by advance().
    static void setRunning(bool runs);

    /// As the wait_for of the condition variable, by this clock.
    static bool waitFor(std::condition_variable &woken, std::unique_lock<std::mutex> &lock, Duration timeout,
                        const std::function<bool()> &isDone);

signals:
    void advanced();
};

/// Does one thing when its time has come by the Clock. It belongs to one thread, like the QObject that it is.
class Alarm : public QObject
{
public:
    explicit Alarm(QObject *parent = nullptr);

    /// Replaces what was set before.
    void set(Clock::Duration delay, std::function<void()> work);
    void cancel();
    bool isSet() const { return bool(work); }

private:
    void look();

    QTimer timer{this};
    Clock::Duration due{};
    std::function<void()> work;
};
