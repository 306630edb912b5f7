#pragma once

#include "platform/ui/screens/NavigationController.h"

/// For a screen whose work is done. By the time that an answer comes, another may lie over it: that one stays.
inline void goBack(ViewController &screen)
{
    NavigationController *stack = screen.navigation();
    QList<ViewController *> others = stack ? stack->screens() : QList<ViewController *>();
    const qsizetype place = others.indexOf(&screen);
    if (place < 1) // nothing is below the first
        return;
    others.removeAt(place);
    stack->setScreens(others, stack->top() == &screen);
}
