#include "app/common/Today.h"

#include <QGuiApplication>

using namespace std::chrono_literals;

Today &Today::instance()
{
    static Today today;
    return today;
}

Today::Today()
{
    timer.callOnTimeout(this, &Today::look);
    timer.start(1min);
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Today::look);
}

void Today::look()
{
    if (const QDate now = QDate::currentDate(); std::exchange(date, now) != now)
        emit changed();
}
