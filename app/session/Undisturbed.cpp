#include "app/session/Undisturbed.h"

#include "messaging/Chirpa.h"
#include "platform/ui/screens/Window.h"

#include <algorithm>

namespace {

QList<const QWidget *> views;
int lessons = 0;

}

void undisturbed::whileShown(QWidget *view)
{
    views << view;
    QObject::connect(view, &QObject::destroyed, [view] { views.removeAll(view); });
}

void undisturbed::whileItLasts(QObject *lesson)
{
    ++lessons;
    QObject::connect(lesson, &QObject::destroyed, [] { --lessons; });
}

// Who has closed the window is not there either, while the client stays for what he has handed in.
bool undisturbed::isAsked()
{
    return lessons > 0 || !Window::key()->isVisible() || std::ranges::any_of(views, &QWidget::isVisible);
}

bool undisturbed::isQuietTime()
{
    return Chirpa::sharedInstance().pushManager.pushNotificationOptions().isQuietAt(QTime::currentTime());
}
