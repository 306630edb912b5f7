#pragma once

#include <QPoint>

#include <functional>

class QWidget;

/// Runs an action when a view is tapped: a label, a picture, a panel. A button in it keeps its own taps.
void onTap(QWidget *view, std::function<void()> action);

/// Runs an action when a finger rests on a view, wherever in it; the tap that would follow is dropped.
void onLongPress(QWidget *view, std::function<void(QPoint)> action, int milliseconds = 500);
