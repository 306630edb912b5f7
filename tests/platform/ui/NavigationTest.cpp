/*
 * Drives the navigation stack, the tab bar and the window through small screens that write their
 * lifecycle calls into one shared list. A test acts, then compares heard(), which carries out
 * pending deletions, joins the list and empties it, so a comparison covers what happened since the
 * call before. The navigation tests share a fixture with one root page in a shown window. The
 * window tests play the desktop instead: they resize the window or change the state of its QWindow
 * behind its back, then wait for the size it settles on.
 */
#include "platform/ui/Theme.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"
#include "platform/ui/screens/TabBarController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QExposeEvent>
#include <QLineEdit>
#include <QTest>
#include <QWindow>

namespace {

using testing::ElementsAre;

// Shared by the screens of all tests, so a test that compares it has to start from an empty list:
// pages that go down with an earlier test's window still write here.
QStringList steps; // what the screens heard, in order

// Logs its lifecycle under its own name and shows a label "<name> body", so that findText can tell
// whether the page is really seen and not just on the stack.
class Page : public ViewController
{
public:
    // A page with a maker outlives its pop and can be pushed again; without one the stack deletes
    // it.
    explicit Page(const QString &title, QWidget *maker = nullptr) : ViewController(maker), name(title)
    {
        setTitle(name);
    }
    ~Page() override { steps << name + " deleted"; }

    void viewDidLoad() override
    {
        steps << name + " loads";
        // Kept to show that a screen already has its final size when it loads, not just once it
        // appears.
        sizeAtLoad = size();
        place(new Label(name + " body", {}, this), {0, 0, 320, 40});
    }
    void viewWillAppear() override { steps << name + " appears"; }
    void viewDidAppear() override { steps << name + " appeared"; }
    void viewWillDisappear() override { steps << name + " disappears"; }

    QString name;
    QSize sizeAtLoad;
};

// Gives the steps since the last call as one string, "" when there were none. Calling it without
// using the result drops the steps of a test's preparation.
std::string heard()
{
    // Screens that have left are deleted by deferred deletion, which would otherwise wait for an
    // event loop. Flushing it for all objects puts "deleted" into the same answer, behind the
    // steps that ran at once.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return std::exchange(steps, {}).join(", ").toStdString();
}

class NavigationTest : public testing::Test
{
protected:
    // The setting is global and would reach the next test. The destructor also runs after a failed
    // ASSERT, and its body comes before the window member is destroyed.
    ~NavigationTest() override { theme::setAnimated(false); }

    void SetUp() override
    {
        // Removes what pages wrote while the window of the previous test was torn down.
        steps.clear();
        home = new Page("home");
        stack = new NavigationController(home);
        window = showScreen(stack);
    }

    Page *home = nullptr;
    NavigationController *stack = nullptr;
    std::unique_ptr<Window> window;
};

TEST_F(NavigationTest, ScreensLiveThroughTheirStepsInOrder)
{
    EXPECT_EQ(heard(), "home loads, home appears, home appeared");
    // The stack keeps 64 of the 667 for itself, so the page loads with 603.
    EXPECT_EQ(home->sizeAtLoad, QSize(375, 667 - 64));
    auto *next = new Page("next");
    stack->push(next);
    EXPECT_EQ(heard(), "home disappears, next loads, next appears, next appeared");
    EXPECT_EQ(next->navigation(), stack);
    // Pushing the screen that is already on top changes nothing: the log below has no second
    // appearance, and a single pop is enough to reach home.
    stack->push(next);
    stack->pop();
    EXPECT_EQ(heard(), "next disappears, home appears, home appeared, next deleted");
    // The root stays: popping it does nothing and logs nothing.
    stack->pop();
    EXPECT_EQ(heard(), "");
}

TEST_F(NavigationTest, ATitleViewGoesWithItsScreen)
{
    // Becomes null once the widget is deleted, which shows that the title view is gone with its
    // screen and not merely hidden.
    const QPointer view(new QWidget);
    auto *next = new Page("next");
    next->setTitleView(view);
    stack->push(next);
    EXPECT_TRUE(view->isVisible());
    stack->pop();
    EXPECT_TRUE(waitFor([&] { return !view; }));
}

TEST_F(NavigationTest, ATitleViewHasItsSizeAgainOnceThereIsRoom)
{
    auto *view = new QWidget;
    view->setMaximumSize(400, 30);
    home->setTitleView(view);
    // At 480 the view gets its own maximum of 400, at 320 it is squeezed to 312. The second 480
    // shows that squeezing has not overwritten that maximum.
    for (const auto &[across, shown] : {std::pair(480, 400), {320, 312}, {480, 400}}) {
        window->resize(across, 667);
        EXPECT_EQ(view->size(), QSize(shown, 30));
    }
}

TEST_F(NavigationTest, PopsToAScreenAndReplacesTheStack)
{
    auto *second = new Page("second");
    stack->push(second);
    stack->push(new Page("third"));
    stack->push(new Page("fourth"));
    // All four screens are Pages, so the answer "fourth" shows that the search begins at the top.
    EXPECT_EQ(stack->find<Page>()->name, "fourth");
    // Was never pushed, so popTo must leave all four screens alone instead of emptying the stack
    // in search of it.
    Page stranger("stranger");
    stack->popTo(&stranger);
    EXPECT_EQ(stack->screens().size(), 4);
    stack->popTo(second);
    EXPECT_THAT(stack->screens(), ElementsAre(home, second));
    auto *fresh = new Page("fresh");
    // Replaces the root as well, which pop and popTo leave standing.
    stack->setScreens({fresh});
    EXPECT_THAT(stack->screens(), ElementsAre(fresh));
    EXPECT_TRUE(findText("fresh body"));
}

TEST_F(NavigationTest, AScreenGoesBackFromWhereverItStands)
{
    auto *done = new Page("done");
    auto *over = new Page("over");
    stack->push(done);
    stack->push(over);
    heard();
    // A covered screen is taken out from under the one above. Since "over" stays in sight, nothing
    // appears or disappears and the log holds the deletion alone.
    goBack(*done);
    EXPECT_THAT(stack->screens(), ElementsAre(home, over));
    EXPECT_EQ(heard(), "done deleted");
    goBack(*over);
    // For the root this does nothing, so the log below holds the steps of one pop, not two.
    goBack(*home);
    EXPECT_THAT(stack->screens(), ElementsAre(home));
    EXPECT_EQ(heard(), "over disappears, home appears, home appeared, over deleted");
}

TEST_F(NavigationTest, WhatComesOnceTheStudentIsElsewhereLeavesHimThere)
{
    auto *list = new Page("list"), *chat = new Page("chat"), *answer = new Page("answer"), *bill = new Page("bill");
    stack->push(list);
    stack->push(chat);
    heard();
    // The chat has been opened over the list meanwhile, so the answer is put right above the list
    // and below the chat. It does not even load, as the empty log shows.
    goOn(*list, answer);
    EXPECT_THAT(stack->screens(), ElementsAre(home, list, answer, chat));
    EXPECT_EQ(heard(), "");
    // Takes away what stands above index 0 up to and including the answer, here list and answer.
    // The chat above them stays in sight.
    goBackTo(0, *answer);
    EXPECT_THAT(stack->screens(), ElementsAre(home, chat));
    stack->pop();
    // Now home is on top itself, so the same call shows the new screen at once.
    goOn(*home, bill);
    EXPECT_EQ(stack->top(), bill);
    EXPECT_TRUE(findText("bill body"));
}

TEST_F(NavigationTest, AScreenThatHasLeftLeadsNowhere)
{
    auto *maker = new Page("maker"), *kept = new Page("kept", maker);
    // A QPointer, because the stack refuses this page and it is deleted although nobody has shown
    // it.
    QPointer next = new Page("next");
    stack->push(maker);
    stack->push(kept);
    stack->pop();
    // The page still exists thanks to its maker but stands on no stack. Neither call may touch the
    // screens that are there now.
    goBack(*kept);
    goOn(*kept, next);
    EXPECT_THAT(stack->screens(), ElementsAre(home, maker));
    EXPECT_TRUE(waitFor([&] { return !next; }));
}

TEST_F(NavigationTest, AScreenGoesWhileTheOneOverItIsDraggedAway)
{
    theme::setAnimated(true);
    auto *chat = new Page("chat"), *detail = new Page("detail");
    // Both are pushed without animation, so that the one slide found below is that of the drag.
    stack->push(chat, false);
    stack->push(detail, false);
    drag(stack, {5, 300}, {300, 300});
    // Without a slide still under way the rest would prove nothing, hence ASSERT.
    ASSERT_TRUE(window->findChild<Slide *>());
    // The list still names the detail although it is just being dragged away. It must not come
    // back through this, so home alone remains.
    stack->setScreens({home, detail});
    EXPECT_THAT(stack->screens(), ElementsAre(home));
}

TEST_F(NavigationTest, AScreenWithAMakerKeepsItsState)
{
    auto *kept = new Page("kept", home);
    EXPECT_FALSE(findText("kept body"));
    for (int visit = 0; visit < 2; ++visit) {
        stack->push(kept);
        EXPECT_TRUE(findText("kept body"));
        heard();
        stack->pop();
        // No "kept deleted", although heard() has carried out the pending deletions.
        EXPECT_EQ(heard(), "kept disappears, home appears, home appeared");
        EXPECT_FALSE(findText("kept body"));
    }
    stack->push(kept);
    // No "kept loads" either: the page loaded on its first visit and appears again with the views
    // it had.
    EXPECT_EQ(heard(), "home disappears, kept appears, kept appeared");
}

TEST_F(NavigationTest, TheScreenHasChangedBeforeItsSlideEnds)
{
    theme::setAnimated(true);
    int taps = 0;
    onTap(findText("home body"), [&] { ++taps; });
    heard();
    stack->push(new Page("next"));
    // "next appeared" is missing because the slide is still running, while the loading and the
    // change of the top are already done.
    EXPECT_EQ(heard(), "home disappears, next loads, next appears");
    QTest::qWait(100);
    savePicture(*window, "slide");
    stack->pop();
    tap(home); // the slide takes it
    // Looks into the list itself, since heard() would empty it at each try.
    ASSERT_TRUE(waitFor([&] { return steps.contains("home appeared"); }));
    EXPECT_EQ(taps, 0);
    tap(findText("home body"));
    // The first tap fell into the slide and was not counted, not even later. The same label reacts
    // again once home has appeared.
    EXPECT_EQ(taps, 1);
}

TEST_F(NavigationTest, ADragFromTheEdgeGoesBack)
{
    stack->push(new Page("next"));
    struct Case {
        int from;
        int to;
        bool goes;
    };
    // The first drag starts too far from the edge, the second starts there but is too short, the
    // third does both right. It has to be last because it takes the page away that the others
    // need.
    for (auto [from, to, goes] : {Case{100, 350, false}, {5, 100, false}, {5, 300, true}}) {
        drag(stack, {from, 300}, {to, 300});
        // Where nothing should happen, this waits the full 500 ms to give a late pop its chance.
        EXPECT_EQ(waitFor([&] { return stack->top() == home; }, 500), goes) << from << " to " << to;
    }
    EXPECT_TRUE(findText("home body"));

    // A screen with a way back of its own is asked by its button alone.
    auto *careful = new Page("careful");
    careful->setLeftItem({.picture = "nav_back"});
    stack->push(careful);
    drag(stack, {5, 300}, {300, 300});
    EXPECT_EQ(stack->top(), careful);
}

TEST_F(NavigationTest, ASlipOnTheBackArrowOnlyShowsTheWay)
{
    auto *next = new Page("next");
    stack->push(next);
    // Home is white at the probed point, so one pixel tells which of the two screens is seen
    // there.
    next->setBackground(Qt::red);
    auto *field = new TextField(next);
    field->setFocus();
    // Events go to the QWindow and not to a widget, so that Qt itself decides who receives them,
    // as with a real mouse.
    QWindow *handle = window->windowHandle();
    QTest::mousePress(handle, Qt::LeftButton, {}, {20, 42});
    // The first step is a slight slip of 14, the second pulls the page well aside while the button
    // stays down.
    for (const int x : {34, 200})
        QTest::mouseMove(handle, {x, 42}, 10);
    EXPECT_EQ(window->grab().toImage().pixelColor(50, 400), QColor(Qt::white)) << "the screen below is seen";
    QTest::mouseMove(handle, {34, 42}, 10);
    // Let go near where it was pressed, so the page slides back instead of leaving, and the arrow
    // must not take the release for a click.
    QTest::mouseRelease(handle, Qt::LeftButton, {}, {34, 42}, 150);
    ASSERT_TRUE(waitFor([&] { return !window->findChild<Slide *>(); }));
    EXPECT_EQ(stack->top(), next);
    // The slide must not cost the field its focus, or typing would end with a mere slip.
    EXPECT_TRUE(field->hasFocus());
    // A press without a drag still goes back, so the slip has left the arrow working.
    QTest::mouseClick(handle, Qt::LeftButton, {}, {20, 42});
    EXPECT_EQ(stack->top(), home);
}

TEST_F(NavigationTest, AnEmbeddedScreenLivesWithTheOneAroundIt)
{
    auto *chats = new Page("chats");
    auto *friends = new Page("friends");
    heard();
    home->embed(chats);
    EXPECT_EQ(heard(), "chats loads, chats appears, chats appeared");
    // The second embedded screen takes the place of the first, which disappears but is not
    // deleted.
    home->embed(friends);
    EXPECT_EQ(heard(), "chats disappears, friends loads, friends appears, friends appeared");
    EXPECT_EQ(friends->navigation(), stack);
    stack->push(new Page("next"));
    stack->pop();
    // The outer screen hears each step before the embedded one, on the way out as well as on the
    // way in. The replaced "chats" hears nothing any more.
    EXPECT_EQ(heard(),
              "home disappears, friends disappears, next loads, next appears, next appeared, "
              "next disappears, home appears, friends appears, home appeared, friends appeared, next deleted");
    EXPECT_TRUE(findText("friends body"));
    EXPECT_FALSE(findText("chats body"));
}

TEST_F(NavigationTest, PresentedScreensLieOverTheOthers)
{
    auto *login = new Page("login");
    auto *registration = new Page("registration");
    heard();
    home->present(login);
    EXPECT_EQ(heard(), "home disappears, login loads, login appears, login appeared");
    login->present(registration);
    EXPECT_EQ(window->top(), registration);
    // Asked of a screen that shows another, the other leaves; asked again, the screen itself.
    login->dismiss();
    EXPECT_EQ(window->top(), login);
    int done = 0;
    login->dismiss(true, [&] { ++done; });
    EXPECT_EQ(window->top(), stack);
    // Home shows nothing over itself, so there is nothing to dismiss. The callback runs all the
    // same, which makes done 2.
    home->dismiss(true, [&] { ++done; });
    EXPECT_EQ(window->top(), stack);
    EXPECT_EQ(done, 2);
    EXPECT_TRUE(findText("home body"));
}

TEST_F(NavigationTest, WhatAScreenPresentsWaitsWithItWhenANoticeLeadsAway)
{
    auto *login = new Page("login"), *registration = new Page("registration"), *call = new Page("call");
    stack->push(new Page("next"));
    stack->top()->present(login);
    login->present(registration);
    // Nothing on the stack has changed since the login was presented, so the presented screens
    // come back on top.
    window->leadElsewhere();
    EXPECT_EQ(window->top(), registration) << "the student was led nowhere";
    heard();
    // Pushed below the presented screens, the chat does not load yet. It does so in the next call,
    // after "registration disappears".
    stack->push(new Page("chat"), false);
    window->leadElsewhere();
    EXPECT_EQ(heard(), "registration disappears, chat loads, chat appears, chat appeared");
    EXPECT_EQ(window->top(), stack);
    // Presented over the chat itself. As the stack stays as it is, the next call leaves it on top.
    window->present(call, false);
    window->leadElsewhere();
    EXPECT_EQ(window->top(), call);
    call->dismiss();
    // With the chat gone, the page that presented the login is on top again and brings back what
    // it had shown, up to the registration.
    stack->pop(false);
    EXPECT_EQ(window->top(), registration);

    stack->push(new Page("chat"), false);
    window->leadElsewhere();
    // Dismissed while it waits out of sight, so the login alone comes back.
    registration->dismiss();
    stack->pop(false);
    EXPECT_EQ(window->top(), login);
    stack->push(new Page("chat"), false);
    window->leadElsewhere();
    const QPointer<Page> waits = login;
    // Removes the page that presented the login. The waiting login has nowhere to return to and is
    // deleted with it.
    stack->popToRoot(false);
    EXPECT_TRUE(waitFor([&] { return !waits; }));
    EXPECT_EQ(window->top(), stack);
}

TEST_F(NavigationTest, ANoticeLeadsAwayAlsoFromWhatACallCovers)
{
    auto *photo = new Page("photo"), *call = new Page("call"), *next = new Page("next call");
    home->present(photo);
    window->present(call);
    // The stack below is unchanged, so the photo is not set aside and comes back as soon as the
    // call ends.
    window->leadElsewhere();
    heard();
    call->dismiss();
    EXPECT_EQ(heard(), "call disappears, photo appears, photo appeared, call deleted") << "it was the call's notice";

    window->present(next);
    stack->push(new Page("chat"));
    // This time a chat was pushed below both. The call stays on top, but the photo is set aside
    // with home and returns when the chat is popped.
    window->leadElsewhere();
    EXPECT_EQ(window->top(), next);
    next->dismiss();
    EXPECT_EQ(window->top(), stack);
    stack->pop();
    EXPECT_EQ(window->top(), photo);
}

TEST_F(NavigationTest, WhatLeavesBelowACallLeavesTheCallAlone)
{
    auto *login = new Page("login"), *registration = new Page("registration"), *call = new Page("call");
    home->present(login);
    login->present(registration);
    window->present(call);
    heard();
    // The login is asked twice: first the registration over it leaves, then the login itself. Home
    // then has nothing left to dismiss. No step of the call or of a screen below it may show up in
    // between.
    const std::pair<Page *, const char *> gone[] = {
        {login, "registration deleted"}, {login, "login deleted"}, {home, ""}};
    for (const auto &[asked, heardOf] : gone) {
        asked->dismiss();
        EXPECT_EQ(heard(), heardOf);
        EXPECT_EQ(window->top(), call);
        EXPECT_TRUE(call->isOnScreen() && findText("call body"));
    }
    call->dismiss();
    EXPECT_EQ(window->top(), stack);
    EXPECT_TRUE(findText("home body"));
}

TEST_F(NavigationTest, WhatIsReadyOnlyAfterACallHasComeWaitsToo)
{
    auto *call = new Page("call"), *crop = new Page("crop");
    window->present(call);
    // Presented by a screen that the call covers, so it waits below the call and comes up when
    // that is dismissed.
    home->present(crop);
    EXPECT_EQ(window->top(), call);
    call->dismiss();
    EXPECT_EQ(window->top(), crop);
}

// Sends students without a login away as soon as it appears, as a tab that needs one does.
class Guarded : public Page
{
public:
    using Page::Page;

    void viewDidLoad() override
    {
        Page::viewDidLoad();
        // Pushes from within its own push, before it has appeared itself.
        if (pushes)
            navigation()->push(new Page("pushed"));
    }

    void viewWillAppear() override
    {
        Page::viewWillAppear();
        // The exchange lets this happen on the first appearance alone. Otherwise the login would
        // come back each time it was dismissed.
        if (!std::exchange(signedIn, true))
            present(new Page("login"));
    }

    bool pushes = false;
    bool signedIn = false;
};

TEST_F(NavigationTest, WhatAScreenShowsWhileItAppearsComesOverIt)
{
    heard();
    auto *guarded = new Guarded("guarded");
    stack->push(guarded);
    EXPECT_EQ(window->top()->navigationItem().title, "login");
    EXPECT_TRUE(findText("login body"));
    guarded->dismiss();
    // The login was asked for within viewWillAppear, yet "guarded appeared" comes first: a
    // presentation waits until the running appearance is complete, so the steps of the two screens
    // do not mix.
    EXPECT_EQ(heard(),
              "home disappears, guarded loads, guarded appears, guarded appeared, "
              "guarded disappears, login loads, login appears, login appeared, "
              "login disappears, guarded appears, guarded appeared, login deleted");
    EXPECT_TRUE(findText("guarded body"));

    auto *two = new Guarded("two");
    // Set before the push, because loading reads it. The page then pushes while it loads and
    // presents while it appears, and both have to arrive.
    two->pushes = true;
    stack->push(two);
    EXPECT_EQ(stack->top()->navigationItem().title, "pushed");
    EXPECT_EQ(window->top()->navigationItem().title, "login");
}

TEST(TabBar, LeavesWhileAScreenAsksForIt)
{
    // Has no fixture to empty the list for it.
    steps.clear();
    auto *tabs = new TabBarController;
    auto *first = new NavigationController(new Page("first"));
    auto *second = new NavigationController(new Page("second"));
    tabs->setTabs({{first, "tb_index", "tb_index_pressed"}, {second, "tb_user", "tb_user_pressed"}});
    auto window = showScreen(tabs);
    // The second tab does not load until it is selected for the first time.
    EXPECT_EQ(heard(), "first loads, first appears, first appeared");
    // With two tabs across 375, x = 300 lies in the second one.
    tap(tabs->bar()->childAt(300, 20));
    EXPECT_EQ(tabs->selected(), 1);
    EXPECT_EQ(heard(), "first disappears, second loads, second appears, second appeared");
    EXPECT_EQ(second->height(), 667 - 49);

    auto *full = new Page("full");
    full->setHidesTabBar(true);
    second->push(full);
    // Does not ask for a hidden bar itself. The bar stays away because of the page below it.
    second->push(new Page("above"));
    EXPECT_FALSE(tabs->bar()->isVisible());
    EXPECT_EQ(second->height(), 667);
    // Another tab has its bar, and the stack keeps its place.
    tabs->select(0);
    EXPECT_TRUE(tabs->bar()->isVisible());
    tabs->select(1);
    EXPECT_FALSE(tabs->bar()->isVisible());
    second->popToRoot();
    EXPECT_TRUE(tabs->bar()->isVisible());
}

TEST(WindowTest, KeepsEveryFrameWhenItsSizeChanges)
{
    auto *screen = new Page("screen");
    screen->setBarHidden(true);
    auto window = showScreen(new NavigationController(screen), {320, 568});
    auto *view = new QWidget(screen);
    auto *inner = new QWidget(view);
    place(view, {10, 20, 100, 50});
    // Given as a function, so the frame is worked out anew from the parent's current width instead
    // of being scaled.
    place(inner, [view] { return QRect(0, 0, view->width() / 2, view->height()); });
    EXPECT_EQ(view->geometry(), QRect(10, 20, 100, 50));
    EXPECT_EQ(inner->width(), 50);
    window->resize(375, 667);
    // Across the factor is 375 / 320 = 1.171875, so 10 becomes 11.71875 and 100 becomes 117.1875.
    // Downwards it is 667 / 568.
    EXPECT_EQ(AdapterModel::myRectWithX(10, 20, 100, 50),
              QRectF(11.71875, 20 * 667 / 568.0, 117.1875, 50 * 667 / 568.0));
    // In whole pixels: left 12 and width 117, top 23 and height 59. A QRect of two points includes
    // the second, hence 128 and 81.
    EXPECT_EQ(view->geometry(), QRect(QPoint(12, 23), QPoint(128, 81)));
    // Half of the rounded 117, so 58, taken from the width that the view really has.
    EXPECT_EQ(inner->width(), 117 / 2);
    EXPECT_EQ(screen->size(), QSize(375, 667));

    window->setLandscape(true);
    EXPECT_TRUE(waitFor([&] { return screen->size() == QSize(667, 375); }));
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return screen->size() == QSize(375, 667); }));
}

TEST(WindowTest, ThePhoneStandsAndTurnsInTheMiddleOfWhatADesktopGives)
{
    auto window = showScreen(new Page("screen"));
    auto *overlay = new QWidget;
    window->addOverlay(overlay, window.get());
    // Checks that overlay, root and screenSize() agree on where the phone stands, then returns the
    // place for the comparison.
    const auto phone = [&] {
        EXPECT_EQ(overlay->geometry(), window->phone());
        EXPECT_EQ(window->root()->mapTo(window.get(), QPoint()), window->phone().topLeft());
        EXPECT_EQ(screenSize(), window->root()->size());
        return window->phone();
    };

    window->resize(750, 438);
    // The phone keeps to the middle: (750 - 328) / 2 = 211 on the left, with the full height in
    // use.
    EXPECT_EQ(phone(), QRect(211, 0, 328, 438));
    window->resize(750, 1100);
    // Here space is left on both axes: (750 - 480) / 2 = 135 and (1100 - 1040) / 2 = 30.
    EXPECT_EQ(phone(), QRect(135, 30, 480, 1040));
    window->setLandscape(true);
    QTest::qWait(50);
    EXPECT_EQ(window->size(), QSize(750, 1100)) << "a desktop that has tiled it would refuse another size";
    // On its side the phone takes the full width, and (1100 - 562) / 2 = 269 remains above it. The
    // window itself keeps its size.
    EXPECT_EQ(phone(), QRect(0, 269, 750, 562));
    window->resize(667, 1100); // for a moment as wide as one that has turned, while the student drags its border
    window->resize(750, 1100);
    window->setLandscape(false);
    QTest::qWait(50);
    EXPECT_EQ(window->size(), QSize(750, 1100));
    window->setLandscape(true);

    // As desktops do once it is tiled no longer.
    window->resize(375, 667);
    EXPECT_TRUE(waitFor([&] { return phone() == QRect(0, 0, 667, 375); }));
    window->showMaximized();
    window->setLandscape(false);
    QTest::qWait(50);
    EXPECT_TRUE(window->isMaximized());
    window->showNormal();
    EXPECT_TRUE(waitFor([&] { return phone() == QRect(0, 0, 375, 667); }));
}

TEST(WindowTest, TheSmallestTurnsToTheSmallestOnItsSideAndBack)
{
    auto window = showScreen(new Page("screen"), {320, 400});
    window->setLandscape(true);
    // Merely swapping the sides would give 400 x 320, which is too narrow for this side, so it
    // becomes 568 wide. Turning back still yields the 400 from before, not 568.
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(568, 320); }));
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(320, 400); }));
}

// Qt shows a minimised window that takes another size.
TEST(WindowTest, AMinimisedOneTurnsBackOnceItIsSeenAgain)
{
    auto window = showScreen(new Page("screen"));
    window->setLandscape(true);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(667, 375); }));
    window->showMinimized();
    window->setLandscape(false);
    // The turn is put off, and until then the window goes on reporting the side it really has.
    EXPECT_TRUE(window->isLandscape());
    window->showNormal();
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(375, 667); }));
    EXPECT_FALSE(window->isLandscape());
}

// Counts how often a whole window is shown anew.
class Showings : public QObject
{
public:
    explicit Showings(QWindow *window) { window->installEventFilter(this); }
    bool eventFilter(QObject *window, QEvent *event) override
    {
        const QRect whole({}, static_cast<QWindow *>(window)->size());
        // Adds one for an expose event that covers the whole window. The type is tested first
        // because the cast holds for that type alone, and partial repaints do not count.
        count += event->type() == QEvent::Expose && static_cast<QExposeEvent *>(event)->region() == whole;
        return false;
    }

    int count = 0;
};

TEST(WindowTest, IsSeenWholeWhereItMayNotTurnAndTurnsAsSoonAsItMay)
{
    auto window = showScreen(new Page("screen"), {367, 869});
    window->windowHandle()->setWindowState(Qt::WindowMinimized); // takes no other size, like one in a tile
    Showings showings(window->windowHandle());
    window->setLandscape(true);
    EXPECT_TRUE(waitFor([&] { return showings.count > 0; }));
    // Time enough for a second attempt to show itself in the count.
    QTest::qWait(300);
    EXPECT_EQ(showings.count, 1) << "it does not ask again";
    EXPECT_EQ(window->size(), QSize(367, 869));
    EXPECT_GE(window->minimumHeight(), 320) << "whoever drags its corner meanwhile loses sight of the class";

    window->resize(375, 667); // as before it was tiled; the student still holds it
    QTest::qWait(50);
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(667, 375); }));
    window->resize(800, 500); // by the student
    window->setLandscape(false);
    // The size from before the turn comes back, not the 800 x 500 given on its side.
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(375, 667); }));

    window->windowHandle()->setWindowState(Qt::WindowMinimized);
    window->setLandscape(true);
    // Lets the first attempts run out, so the turn has to come from what happens to the window
    // afterwards.
    QTest::qWait(300);
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    window->move(50, 50);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(667, 375); }));
}

// A desktop gives one that is maximised upwards the width that it asks for, but not the height.
TEST(WindowTest, TurnsByItsWidthWhileItIsMaximisedUpwards)
{
    auto window = showScreen(new Page("screen"));
    window->setLandscape(true);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(667, 375); }));
    window->windowHandle()->setWindowState(Qt::WindowMinimized); // gives nothing by itself
    window->resize(667, 869);
    window->setLandscape(false);
    window->resize(600, 869);
    EXPECT_LE(window->minimumWidth(), 375) << "it can be made narrower by hand, too";
    window->resize(375, 869);
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    // The new width together with the height it had on its side, as when the desktop lets go of
    // the height. The window must put the height right by itself.
    window->resize(375, 375);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(375, 667); }));

    window->resize(375, 869);
    window->windowHandle()->setWindowState(Qt::WindowMinimized);
    window->setLandscape(true);
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    // Turned, 375 x 869 should be 869 x 375, but the desktop keeps the height.
    window->resize(869, 869);
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(375, 869); }));
    window->resize(375, 375); // it had this height when it was maximised
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(375, 869); }));
}

TEST(WindowTest, TakesItsSizeAgainWhenADesktopGivesItThatOfTheOtherWayOrOfAnotherScale)
{
    auto window = showScreen(new Page("screen"));
    for (const QSize phone : {QSize(667, 375), QSize(375, 667)}) {
        window->setLandscape(phone.width() > phone.height());
        EXPECT_TRUE(waitFor([&] { return window->size() == phone; }));
        // The size of the other way round first, then half the size in both directions.
        for (const QSize given : {phone.transposed(), phone / 2}) {
            window->windowHandle()->resize(given);
            // Lets the foreign size arrive first. Otherwise the wait below could end on the old
            // size before anything had happened.
            QTest::qWait(50);
            EXPECT_TRUE(waitFor([&] { return window->size() == phone; }));
        }
    }
}

TEST(WindowTest, TurnsBackAlsoWhenADesktopWasSlowToTurnIt)
{
    auto window = showScreen(new Page("screen"));
    window->windowHandle()->setWindowState(Qt::WindowMinimized); // gives nothing by itself
    window->setLandscape(true);
    QTest::qWait(300);
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    // The desktop carries out the turn late, and the way back is asked for just 10 ms afterwards.
    window->resize(667, 375);
    QTest::qWait(10);
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(375, 667); }));
}

TEST(WindowTest, KeepsTheSizeThatItGotAfterAClassForTheNextOne)
{
    auto window = showScreen(new Page("screen"));
    window->setLandscape(true);
    EXPECT_TRUE(waitFor([&] { return window->width() == 667; }));
    window->windowHandle()->setWindowState(Qt::WindowMinimized); // takes no other size, like a maximised one
    window->setLandscape(false);
    window->resize(437, 700); // by the student
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    window->setLandscape(true);
    // The sides of 437 x 700 swapped, so the later size has replaced the 375 x 667 from the start.
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(700, 437); }));
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(437, 700); }));
}

TEST(WindowTest, StaysAsWideAsADragLeavesItThatHasMadeItNarrowMeanwhile)
{
    auto window = showScreen(new Page("screen"), {750, 700});
    window->setLandscape(true);
    window->windowHandle()->setWindowState(Qt::WindowMinimized); // gives nothing by itself
    window->resize(450, 700);
    QTest::qWait(10);
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    window->resize(600, 700);
    window->setLandscape(false);
    QTest::qWait(50);
    // Neither the 750 from before the turn nor the 450 in between comes back: the last width by
    // hand counts.
    EXPECT_EQ(window->size(), QSize(600, 700));
}

// As GNOME does while the student holds its corner.
class Refusal : public QObject
{
public:
    Refusal(QWindow *window, QSize size) : held(size) { window->installEventFilter(this); }
    bool eventFilter(QObject *window, QEvent *event) override
    {
        // Puts each other size back to the held one. The resize this causes carries the held size
        // and passes, so it does not go round in circles.
        if (event->type() == QEvent::Resize && static_cast<QResizeEvent *>(event)->size() != held) {
            ++count;
            static_cast<QWindow *>(window)->resize(held);
        }
        return false;
    }

    int count = 0;

private:
    const QSize held;
};

TEST(WindowTest, DoesNotWrestleWithAStudentWhoHoldsItNarrowDuringAClass)
{
    auto window = showScreen(new Page("screen"), {750, 700});
    window->setLandscape(true);
    window->resize(450, 700);
    // Created after the resize, so that it holds 450 x 700 and counts just the attempts of the
    // window itself.
    Refusal refusal(window->windowHandle(), window->size());
    QTest::qWait(200);
    // One attempt is allowed. More would mean that the window and the hand on its corner keep
    // pulling against each other.
    EXPECT_EQ(refusal.count, 1);
    EXPECT_EQ(window->size(), QSize(450, 700));
}

TEST(WindowTest, TurnsBackOnAScreenThatIsTooNarrowForItsSide)
{
    auto window = showScreen(new Page("screen"), {375, 900});
    const int frame = window->frameGeometry().width() - window->width();
    window->windowHandle()->setWindowState(Qt::WindowMinimized); // gives nothing by itself
    window->setLandscape(true);
    window->windowHandle()->setWindowState(Qt::WindowNoState);
    // The widest the desktop can give, leaving room for the window's frame.
    window->resize(window->screen()->availableGeometry().width() - frame, 375);
    // The test needs a screen narrower than the 900 of a full turn, or it would not show what it
    // is meant to.
    ASSERT_LT(window->width(), 900);
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return window->size() == QSize(375, 900); }));
}

TEST(WindowTest, StandsAgainWhereItHadNoRoomOnItsSide)
{
    auto window = showScreen(new Page("screen"));
    const auto moveToTheEdge = [&] {
        // Measured to the frame and not to the content. It is negative when the window sticks out,
        // so the same step also pulls it back in.
        const int way = window->screen()->availableGeometry().right() - window->frameGeometry().right();
        window->move(window->pos() + QPoint(way, 0));
    };
    moveToTheEdge();
    const QPoint place = window->pos();
    window->setLandscape(true);
    EXPECT_TRUE(waitFor([&] { return window->width() == 667; }));
    moveToTheEdge(); // as desktops do
    EXPECT_NE(window->pos(), place);
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return window->width() == 375; }));
    // It was moved because its side had no room there, so it returns to its old place.
    EXPECT_EQ(window->pos(), place);

    window->move(10, 50);
    window->setLandscape(true);
    EXPECT_TRUE(waitFor([&] { return window->width() == 667; }));
    moveToTheEdge(); // the student does
    const QPoint own = window->pos();
    window->setLandscape(false);
    EXPECT_TRUE(waitFor([&] { return window->width() == 375; }));
    // At x = 10 there was room to turn, so the move was the student's own and is kept.
    EXPECT_EQ(window->pos(), own);
}

TEST(WindowTest, CandidatesAreShownAtTheFieldWhereverThePhoneStands)
{
    auto *screen = new Page("screen");
    auto window = showScreen(screen);
    auto *field = new QLineEdit(screen);
    field->setGeometry(20, 100, 200, 30);
    field->show();
    window->resize(1500, 877);
    field->setFocus();
    // The phone stands elsewhere in the window at each width, so a position remembered from the
    // first would be wrong at the second.
    for (const int width : {750, 1500}) {
        window->resize(width, 877);
        QTest::qWait(20);
        EXPECT_EQ(QGuiApplication::inputMethod()->inputItemTransform().map(QPoint()),
                  field->mapTo(window.get(), QPoint()));
    }
}

class Leaver : public ViewController
{
public:
    explicit Leaver(const QString &name) : name(name) {}
    // isRemoved() must already be right at this moment, so that a screen can tell a lasting
    // farewell from being covered.
    void viewWillDisappear() override { steps << name + (isRemoved() ? " goes" : " is covered"); }
    void viewRemoved() override { steps << name + " removed"; }

    QString name;
};

TEST_F(NavigationTest, AScreenKnowsWhetherItIsCoveredOrRemoved)
{
    stack->push(new Leaver("a"));
    heard();
    stack->push(new Leaver("b"));
    stack->pop();
    EXPECT_EQ(heard(), "a is covered, b goes, b removed");

    auto *inner = new NavigationController(new Leaver("c"));
    stack->top()->present(inner);
    inner->push(new Leaver("d"));
    inner->dismiss();
    // Just d is in sight and says that it goes. c was covered before and does not disappear again,
    // but both hear of their removal, from the bottom up.
    EXPECT_EQ(heard(), "a is covered, c is covered, d goes, c removed, d removed");
}

}
