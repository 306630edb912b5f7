#pragma once

#include "platform/ui/screens/Window.h"
#include "tests/support/waitFor.h"

#include <QPoint>
#include <QPointer>
#include <QString>

#include <memory>

class QWidget;

/// Runs a suite that takes a QSize on a small, a middling and a large phone, and on a small desktop that is scaled.
#define TRY_AT_EVERY_SIZE(Suite)                                                                                       \
    INSTANTIATE_TEST_SUITE_P(Sizes, Suite,                                                                             \
                             testing::Values(QSize(320, 568), QSize(375, 667), QSize(414, 896), QSize(320, 472)),      \
                             [](const auto &info) {                                                                    \
                                 return std::to_string(info.param.width()) + (info.param.height() < 568 ? "low" : ""); \
                             })

/// A window of a given size that shows a screen, for a test to use as a student would. It hides the animations.
std::unique_ptr<Window> showScreen(ViewController *screen, QSize size = {375, 667});

/// Saves what the widget shows as build/pictures/<name>.png, for people to look at. Each button on it must have a name
/// for those who have it read aloud.
void savePicture(QWidget &widget, const QString &name);

/// The view that a student sees with a text on it (a label, button, field or placeholder); null when there is none.
QWidget *findText(const QString &text, QWidget *inside = nullptr);

/// A finger on the window, so that whatever lies over a view gets the touch in its place. It comes once the student can
/// have seen what lies there.
void tap(QWidget *view);
bool tapText(const QString &text);
void drag(QWidget *view, QPoint from, QPoint to);

/// A drag that does not stop before the finger leaves, so that what it moved flies on.
void fling(QWidget *view, QPoint from, QPoint to);

/// Turns the mouse's wheel over a view; a notch towards the student is -120.
void turnWheel(QWidget *view, int angle);

/// Types into a field after a tap on it.
void type(QWidget *field, const QString &text);

/// A key of the machine, for whoever in the window has the keys and can have been seen.
void pressKey(int key);
