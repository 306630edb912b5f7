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
