#pragma once

#include <functional>

class QObject;
class ViewController;

/// The screen that an owner is or stands in; null outside one.
ViewController *screenOf(QObject *owner);

/// Runs an action when an owner has no more use for what it showed: it is deleted, the screen that it is or stands in
/// is removed, or the window gets a new root. The action may run more than once, but never after the listener's end.
void whenOwnerLeaves(QObject *owner, QObject *listener, const std::function<void()> &action);
