#pragma once

#include <QObject>

#include <functional>

/// Tells the student something while another window is in front; a tap brings this one there. Where the desktop shows
/// no notifications, it waits at the window's top until it is tapped or swept away. A new one takes the place of the
/// last, but not that of an urgent one, such as a call that rings. The application's badge becomes 1. Deleting what is
/// answered takes the notification back.
QObject *showNotification(const QString &text, std::function<void()> tapped, bool isUrgent = false);

/// The number beside the application's name, where a phone has it on the icon; none for 0.
void setBadgeNumber(int number);
