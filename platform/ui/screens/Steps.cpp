#include "platform/ui/screens/Steps.h"

#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Owner.h"

namespace {

// -1 when it stands in no stack, or no longer.
qsizetype placeOf(const ViewController &screen)
{
    const NavigationController *stack = screen.isRemoved() ? nullptr : screen.navigation();
    return stack ? placeOf(&screen, stack->screens()) : -1;
}

}

void goOn(ViewController &screen, ViewController *next, bool animated)
{
    const qsizetype place = placeOf(screen);
    if (place < 0)
        return next->leave();
    NavigationController &stack = *screen.navigation();
    QList<ViewController *> screens = stack.screens();
    if (place + 1 == screens.size())
        return stack.push(next, animated);
    screens.insert(place + 1, next);
    stack.setScreens(screens, false);
}

void goBack(ViewController &screen, bool animated) { goBackTo(placeOf(screen) - 1, screen, animated); }

void goBackPastOpener(ViewController &screen) { goBackTo(placeOf(screen) - 2, screen); }

void goBackTo(qsizetype place, ViewController &screen, bool animated)
{
    const qsizetype own = placeOf(screen);
    if (own < 1) // nothing is below the first
        return;
    const qsizetype stays = place < 0 || place >= own ? own - 1 : place;
    NavigationController &stack = *screen.navigation();
    QList<ViewController *> others = stack.screens();
    others.remove(stays + 1, own - stays);
    stack.setScreens(others, animated && own + 1 == stack.screens().size());
}
