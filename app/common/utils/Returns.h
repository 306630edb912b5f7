#pragma once

#include <QtGlobal>

class ViewController;

/// Ways back that pass over the steps in between. Where the stack has no such screen below, the screen alone is popped.
namespace returns {

/// To the screen that a tab opened, such as the settings or the profile.
void toSecondScreen(ViewController &from);
/// To the screen below the one that opened this one.
void pastOpener(ViewController &from);

}
