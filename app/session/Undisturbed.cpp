#include "app/session/Undisturbed.h"

#include "messaging/Chirpa.h"

#include <QWidget>

#include <algorithm>

namespace {

QList<const QWidget *> views;

}

void undisturbed::whileShown(QWidget *view)
{
    views << view;
    QObject::connect(view, &QObject::destroyed, [view] { views.removeAll(view); });
}

bool undisturbed::isAsked() { return std::ranges::any_of(views, &QWidget::isVisible); }

bool undisturbed::isQuietTime()
{
    return Chirpa::sharedInstance().pushManager.pushNotificationOptions().isQuietAt(QTime::currentTime());
}
