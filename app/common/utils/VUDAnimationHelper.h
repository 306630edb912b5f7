#pragma once

class QWidget;

/// How a view comes and goes within a screen. From one screen to the next it is a Slide.
namespace VUDAnimationHelper {

/// A new fade takes the place of one that is under way.
void fadeIn(QWidget *view, int milliseconds);

/// Touches pass through the view at once; it is deleted when nothing is left to see.
void fadeOut(QWidget *view, int milliseconds);

}
