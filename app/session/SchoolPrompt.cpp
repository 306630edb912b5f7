#include "app/session/SchoolPrompt.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/views/PromptView.h"
#include "app/session/Destinations.h"
#include "app/session/Session.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"

namespace {

// Closes a prompt when the screen under it is hidden.
class Companion : public QObject
{
public:
    Companion(QWidget *prompt, QWidget &screen) : QObject(prompt) { screen.installEventFilter(this); }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Hide && !event->spontaneous())
            static_cast<QWidget *>(parent())->close();
        return false;
    }
};

QPointer<QWidget> shown;
QString putOffBy; // the token of the sign-in in which that was

}

void SchoolPrompt::putOff() { putOffBy = settings().text(keys::token); }

void SchoolPrompt::closeWhenKnown()
{
    if (!shown || !settings().boolean(keys::school_s))
        return;
    guardPlaceOf(shown);
    shown->close();
}

void SchoolPrompt::showWhenNeeded(ViewController &tabScreen)
{
    if (shown)
        shown->close();
    if (!session::isSignedIn() || settings().boolean(keys::school_s) || putOffBy == settings().text(keys::token))
        return;
    const auto openPicker = [&tabScreen] {
        ViewController *picker = destinations::schoolPicker();
        picker->setHidesTabBar(true);
        tabScreen.navigation()->push(picker);
    };
    shown = new PromptView("house", "您还没有完善您的学校信息哦", {{"马上完善", openPicker}});
    new Companion(shown, tabScreen);
    Window::key()->addOverlay(shown, &tabScreen);
}
