#pragma once

class ViewController;

/// Asks a student whose school is not known to tell it. The prompt covers the window, and there is one way out: the
/// one to the school picker.
namespace SchoolPrompt {

/// For the first screen of a tab, each time it appears. There is never more than one, and it goes with that screen.
void showWhenNeeded(ViewController &tabScreen);

/// For a login that was renewed while the prompt is shown, and tells of a school.
void closeWhenKnown();

/// For a student who has left the picker: the client can be used without a school until the next start or sign-in.
void putOff();

}
