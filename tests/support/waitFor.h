#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>

#include <functional>

/// Runs the event loop until the condition holds; false when the time is over first.
[[nodiscard]] inline bool waitFor(const std::function<bool()> &condition, int milliseconds = 30'000)
{
    const QDeadlineTimer deadline(milliseconds);
    while (!condition()) {
        if (deadline.hasExpired())
            return false;
        // A loop that really runs: web pages crawl under QTest::qWaitFor(), which sleeps between its looks.
        QEventLoop loop;
        QTimer::singleShot(10, &loop, &QEventLoop::quit);
        loop.exec();
        // What was to be deleted later before the loop began, in an event that a click let through, it leaves alone.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    return true;
}
