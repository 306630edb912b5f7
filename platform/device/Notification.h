#pragma once

#include <QObject>

#include <functional>

/// Shows a notification at the window's top, as a phone does, until it is tapped or swept away. The application's badge
/// becomes 1. Deleting what is answered takes the notification back.
QObject *showNotification(const QString &text, std::function<void()> tapped);

/// The number beside the application's name, where a phone has it on the icon; none for 0.
void setBadgeNumber(int number);
