#pragma once

#include <QString>

#include <functional>

class QObject;

struct NotificationOptions {
    QString about = {};    // a new one takes the place of the last about the same; else each text stands for itself
    bool isUrgent = false; // such as a call that rings: no other one covers it
};

/// Tells the student something while another window is in front; a tap brings this one there. Where the desktop shows
/// no notifications, it waits below this window's bar, and leaves once the student has had time to read it there. The
/// application's badge becomes 1 if it has no number. Deleting what is answered takes the notification back.
QObject *showNotification(const QString &text, std::function<void()> tapped, const NotificationOptions &options = {});

/// The number beside the application's name, where a phone has it on the icon; none for 0.
void setBadgeNumber(int number);
