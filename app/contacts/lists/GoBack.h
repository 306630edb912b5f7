#pragma once

#include "platform/ui/screens/NavigationController.h"

/// For a screen whose work is done. When an answer comes, the student may have left it, or be on another one over it.
inline void goBack(ViewController &screen)
{
    if (NavigationController *stack = screen.navigation(); stack && stack->top() == &screen)
        stack->pop();
}
