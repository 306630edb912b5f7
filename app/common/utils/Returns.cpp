#include "app/common/utils/Returns.h"

#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"

void returns::toSecondScreen(ViewController &from) { goBackTo(1, from); }

void returns::pastOpener(ViewController &from) { goBackTo(from.navigation()->screens().indexOf(&from) - 2, from); }
