#pragma once

#include <QtGlobal>

class ViewController;

// How a screen leads on and back after an answer. By the time that this comes, a notice may have led the student to
// another screen, which lies over this one: that stays where it is.

/// Shows the next screen right over this one, at the latest when the student comes back to it; never when this one has
/// left.
void goOn(ViewController &screen, ViewController *next, bool animated = true);

/// For a screen whose work is done: it leaves.
void goBack(ViewController &screen, bool animated = true);

/// The same with all that lies between it and a screen further below, by that one's place in the stack. Where the stack
/// has none there, the screen leaves alone.
void goBackTo(qsizetype place, ViewController &screen, bool animated = true);

/// The same with the screen that opened it.
void goBackPastOpener(ViewController &screen);
