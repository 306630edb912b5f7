#pragma once

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>

#include <functional>

/// Runs the event loop until the condition holds; false when the time is over first.
[[nodiscard]] inline bool waitFor(const std::function<bool()> &condition, int milliseconds = 30'000)
{
    // A loop that really runs: web pages crawl under QTest::qWaitFor(), which sleeps between its looks.
    QEventLoop loop;
    QTimer look;
    const QDeadlineTimer deadline(milliseconds);
    bool holds = condition();
    look.callOnTimeout([&] {
        holds = condition();
        if (holds || deadline.hasExpired())
            loop.quit();
    });
    look.start(10);
    if (!holds)
        loop.exec();
    return holds;
}
