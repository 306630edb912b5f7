#pragma once

#include <QString>

#include <functional>

/// Shows a notification at the window's top, as a phone does, until it is tapped or swept away.
void showNotification(const QString &text, std::function<void()> tapped);
