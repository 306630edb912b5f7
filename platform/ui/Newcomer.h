#pragma once

class QWidget;

/// For what comes by itself, as a call does, or has taken the place of something else: no press in it counts before the
/// student can have seen it, as it was meant for what had lain there. Calling it again begins anew. What the student
/// expects to come, as the next question does once one is answered, is seen sooner.
void letBeSeen(QWidget *view, bool isExpected = false);

/// For what is about to go by itself: where it lies, no press counts before the student can have seen that it has gone.
void guardPlaceOf(QWidget *leaving);

/// False for such a view and all that is in it, until then.
[[nodiscard]] bool canHaveBeenSeen(const QWidget *view);

/// True for a press in such a view. Whoever presses so early in what he expects would go on with each press for another
/// question than he thinks: none counts before he pauses for longer than between two answers.
[[nodiscard]] bool dropsPress(const QWidget *view);

/// For who turns to what he expects himself, or swipes there: he is looking at it, and need not pause.
void letBePressed(const QWidget *view);
