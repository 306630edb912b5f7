#include "app/session/Undisturbed.h"

#include "messaging/Chirpa.h"

#include <QWidget>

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

bool undisturbed::isAsked() { return lessons > 0 || std::ranges::any_of(views, &QWidget::isVisible); }

bool undisturbed::isQuietTime()
{
    return Chirpa::sharedInstance().pushManager.pushNotificationOptions().isQuietAt(QTime::currentTime());
}
