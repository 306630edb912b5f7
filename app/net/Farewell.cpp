#include "app/net/Farewell.h"

#include "platform/ui/screens/Window.h"

#include <QGuiApplication>
#include <QTimer>

StayRunning::StayRunning(std::chrono::seconds longest)
{
    const auto windowClosed = [=, this] { QTimer::singleShot(longest, this, [this] { client.reset(); }); };
    connect(qApp, &QGuiApplication::lastWindowClosed, this, windowClosed);
    if (const Window *window = Window::key(); !window || !window->isVisible())
        windowClosed();
}

Completion farewell(std::function<void(const Reply &)> done)
{
    const auto stay = std::make_shared<StayRunning>(std::chrono::seconds(3));
    return {qApp, [stay, done = std::move(done)](const Reply &reply) {
                if (done)
                    done(reply);
            }};
}
