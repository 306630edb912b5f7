/*
 * Makes the screens that the areas open for one another, so that an area can do without the
 * other's classes. A function that returns a screen builds a new one at each call, without a
 * parent; the caller must push it, present it or make it the root. offersLogin answers a refused
 * request by bringing up the login, and isAtLogin keeps it from bringing a second one.
 */
#include "app/session/Destinations.h"

#include "app/account/HYLoginViewController.h"
#include "app/account/MyViewController.h"
#include "app/account/profile/AreaSteps.h"
#include "app/chat/screen/ChatViewController.h"
#include "app/chat/tab/ChatListViewController.h"
#include "app/chat/tab/ChatroomDetailViewController.h"
#include "app/chat/tab/MainViewController.h"
#include "app/chat/tab/systemMessageController.h"
#include "app/contacts/friends/AddFriendViewController.h"
#include "app/contacts/friends/ContactsViewController.h"
#include "app/contacts/groups/ChatGroupDetailViewController.h"
#include "app/contacts/settings/BlackListViewController.h"
#include "app/contacts/settings/SettingsViewController.h"
#include "app/home/StartPageViewController.h"
#include "app/home/XGIndexViewController.h"
#include "app/homework/classics/XGFamousListVC.h"
#include "app/homework/list/HomeWorkListViewController.h"
#include "app/homework/papers/XGDownLoadListViewController.h"
#include "app/live/LiveListViewController.h"
#include "app/live/MoviePlayerViewController.h"
#include "app/net/Confirmation.h"
#include "app/practice/XGHearingPaperListVC.h"
#include "app/practice/XGPersonSubjectVC.h"
#include "app/practice/XGPracticeVC.h"
#include "app/questions/BeforeScanSingleton.h"
#include "app/questions/CFWebViewLuKeViewController.h"
#include "app/questions/NoteViewController.h"
#include "app/questions/QuestListViewController.h"
#include "app/session/Session.h"
#include "app/tutoring/question/CustomCameraVC.h"
#include "app/wallet/CFPayViewController.h"
#include "app/wallet/CFTopUpViewController.h"
#include "app/wallet/HYMyWalletViewController.h"
#include "app/wallet/MyIntegralViewController.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"

// False means that the refusal has another cause and is left to the caller; true means that it has
// been dealt with here.
bool offersLogin(const Reply &refusal)
{
    if (refusal.err_no() != session::notSignedIn)
        return false;
    ViewController *seen = Window::key()->top();
    // Tabs and stacks hold screens inside screens, so the search goes on to the last inner one
    // found on screen, and that one presents the login.
    for (ViewController *inner : seen->findChildren<ViewController *>())
        if (inner->isOnScreen())
            seen = inner;
    if (!destinations::isAtLogin())               // several may be refused at once
        seen->present(destinations::login(true)); // and not the window, so that a notice may lead away from it
    // Three refusals at once bring one login, but the hint is shown for each.
    hints::showError(refusal.failureText());
    return true;
}

namespace destinations {

// This one, messages and me are made together in the constructor of CustomViewController, thus
// also before the guide has been passed, and again in showNewTabs after a sign-out. Their
// constructors can't count on a student who is signed in.
ViewController *home() { return new XGIndexViewController; }

ViewController *messages() { return new MainViewController; }

ViewController *me() { return new MyViewController; }

ViewController *practice() { return new XGPracticeVC; }
ViewController *listening() { return new XGHearingPaperListVC; }
ViewController *classics() { return new XGFamousListVC; }
ViewController *homework() { return new HomeWorkListViewController; }
ViewController *lives() { return new LiveListViewController; }
// Makes the screen without asking whether a camera can be read; CustomizeCameraSinglenton asks
// that before it comes here.
ViewController *tutoringCamera() { return new CustomCameraVC; }
ViewController *askQuestion() { return new AddQuestViewController; }
void scan(ViewController &from) { BeforeScanSingleton::shareScan().ShowSelectedType(from); }

ViewController *wallet() { return new HYMyWalletViewController; }
ViewController *points() { return new MyIntegralViewController; }
ViewController *ownQuestions() { return new QuestListViewController(true); }
ViewController *wrongQuestions() { return new XGPersonSubjectVC(XGPersonSubjectVC::Type::WrongQuestions); }
ViewController *collection() { return new XGPersonSubjectVC(XGPersonSubjectVC::Type::Collection); }
ViewController *downloads() { return new XGDownLoadListViewController; }

ViewController *chat(const ChatOpening &opening)
{
    // It is the same chat from wherever it is opened.
    ChatOpening listed = ChatListViewController::openingOf(opening.chatter, opening.conversationType);
    // Of what the caller passes, the chatter, the type and a title that is not empty count; the
    // rest comes from the chat list's own opening.
    if (!opening.title.isEmpty())
        listed.title = opening.title;
    return new ChatViewController(listed);
}

ViewController *moviePlayer(const QString &path) { return new MoviePlayerViewController(path); }

ViewController *groupDetail(const QString &groupId) { return new ChatGroupDetailViewController(groupId); }

ViewController *chatroomDetail(const QString &id) { return new ChatroomDetailViewController(id); }

ViewController *contacts() { return new ContactsViewController; }
ViewController *addFriend() { return new AddFriendViewController; }
ViewController *messagingSettings() { return new SettingsViewController; }
ViewController *blockList() { return new BlackListViewController; }

ViewController *systemMessages() { return new systemMessageController; }

ViewController *lesson(const QString &address) { return new CFWebViewLuKeViewController(address); }
ViewController *payment(const QString &lessonId, const QString &price)
{
    return new CFPayViewController(lessonId, price);
}
ViewController *topUp(bool fromOTO) { return new CFTopUpViewController(fromOTO); }

ViewController *login(bool backView)
{
    auto *screen = new HYLoginViewController;
    screen->backView = backView;
    // isAtLogin relies on this stack around the screen, since findChild looks among the children
    // and not at the screen itself.
    return new NavigationController(screen);
}

bool isAtLogin()
{
    for (const ViewController *screen = Window::key()->top(); screen;) {
        if (screen->findChild<HYLoginViewController *>())
            return true;
        // Goes from the top screen down to the stack of whoever presented it, so that a login
        // covered by something it has presented is found too. No presenter, or one outside a
        // stack, ends the walk.
        const ViewController *presenter = screen->presenter();
        screen = presenter ? presenter->navigation() : nullptr;
    }
    return false;
}

ViewController *schoolPicker() { return new AddProvinceViewController({.reg = true}); }

ViewController *guide() { return new StartPageViewController; }

}
