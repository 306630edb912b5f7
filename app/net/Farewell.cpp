#include "app/net/Farewell.h"

#include <QCoreApplication>
#include <QEventLoopLocker>
#include <QTimer>

Completion farewell(std::function<void(const Reply &)> done)
{
    const auto stay = std::make_shared<std::optional<QEventLoopLocker>>(std::in_place);
    QTimer::singleShot(std::chrono::seconds(3), qApp, [stay] { stay->reset(); });
    return {qApp, [stay, done = std::move(done)](const Reply &reply) {
                if (done)
                    done(reply);
                stay->reset();
            }};
}
