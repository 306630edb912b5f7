#include "app/common/utils/Returns.h"

#include "platform/ui/screens/NavigationController.h"

namespace returns {
namespace {

qsizetype placeOf(ViewController &screen) { return screen.navigation()->screens().indexOf(&screen); }

void popTo(qsizetype place, ViewController &from)
{
    NavigationController &stack = *from.navigation();
    if (place >= 0 && place < placeOf(from))
        stack.popTo(stack.screens()[place]);
    else if (stack.top() == &from)
        stack.pop();
}

}

void toSecondScreen(ViewController &from) { popTo(1, from); }

void pastOpener(ViewController &from) { popTo(placeOf(from) - 2, from); }

}
