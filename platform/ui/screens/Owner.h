#pragma once

#include <QList>

#include <functional>

class QObject;
class ViewController;

/// The screen that an owner is or stands in; null outside one.
ViewController *screenOf(QObject *owner);

/// Where a screen is among others, or the one of them that it stands in; -1 when it is elsewhere.
qsizetype placeOf(const ViewController *screen, const QList<ViewController *> &screens);

/// Runs an action when an owner has no more use for what it showed: it is deleted, the screen that it is or stands in
/// is removed, or the window gets a new root. The action may run more than once, but never after the listener's end.
void whenOwnerLeaves(QObject *owner, QObject *listener, const std::function<void()> &action);
