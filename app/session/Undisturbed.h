#pragma once

class QObject;
class QWidget;

/// Where no call may ring and no push open its page: a lesson is paid by the minute, and like a live class it has the
/// window on its side and the devices open, so that each would hear the other.
namespace undisturbed {

/// For as long as the view is shown.
void whileShown(QWidget *view);
/// Until it is deleted, also while something covers it, as the chat does to which a notice has led.
void whileItLasts(QObject *lesson);
[[nodiscard]] bool isAsked();

/// Whether these are the hours in which the student's settings want neither notices nor their sounds.
[[nodiscard]] bool isQuietTime();

}
