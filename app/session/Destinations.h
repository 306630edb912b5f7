#pragma once

#include <QString>

class ViewController;
struct CPCallSession;

/// The screens that one area of the client opens in another. Whoever builds one of them replaces its line in
/// app/shell/Destinations.cpp; until then it says that it is still being made.
namespace destinations {

// The tabs
ViewController *home();
ViewController *messages();
ViewController *me();

// The home page's menu
ViewController *practice();
ViewController *listening();
ViewController *classics();
ViewController *homework();
ViewController *lives();
ViewController *tutoringCamera();
ViewController *askQuestion();
ViewController *scan();

// The me tab
ViewController *downloads();

// The account. The login screen closes itself after a sign-in; its way back leads to the home page, or with backView to
// the screen that showed it.
ViewController *login(bool backView = false);
ViewController *registration();
ViewController *schoolPicker();

ViewController *guide();
ViewController *call(const CPCallSession &session, bool isIncoming, const QString &name, const QString &headerPic);

}
