#pragma once

#include <QPoint>

#include <functional>

class QAbstractButton;
class QWidget;

/// Runs an action when a view is tapped: a ground, or a whole screen. A button in it keeps its own taps.
void onTap(QWidget *view, std::function<void()> action);

/// Makes a picture, a label or a panel something to choose, as a button is: with a tap, or with Space or Return when
/// the Tab key has led there.
void onChoice(QWidget *view, std::function<void()> action);

/// Lets the Tab key lead to a view that is no control, with a line around it.
void makeReachable(QWidget *view);

/// Lets a view hear of each finger on it. Qt loses one that comes second, unless that lies on something in the view.
void hearEachFinger(QWidget *view);

/// What a finger does that rests on a view, wherever in it; the tap that would follow is dropped. Where there is no
/// action, the touch may still be a tap. The right button does the same, and the Menu key for what has the keys.
using ActionAt = std::function<std::function<void()>(QPoint at)>;
void onLongPress(QWidget *view, ActionAt actionAt, int milliseconds = 500);

/// For a view that shows something else from now on: what has been pressed in it hears no tap, as the finger came down
/// on what was there before.
void forgetPress(const QWidget *view);

/// Runs an action when a key is pressed in a view and nothing in it has taken that key.
void onKey(QWidget *view, Qt::Key key, std::function<void()> action);

/// What every overlay does: Escape presses the button that takes back, Return the one that goes on.
void obeyKeys(QWidget *overlay, QAbstractButton *back, QAbstractButton *on);
