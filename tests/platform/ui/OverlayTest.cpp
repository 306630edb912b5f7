#include "platform/ui/Drag.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Sheet.h"
#include "tests/support/Screen.h"

#include <gtest/gtest.h>

#include <QDialog>
#include <QTest>

namespace {

// Takes fingers itself, as a web page and the scratch paper do.
class Paper : public QWidget
{
public:
    Paper() { setAttribute(Qt::WA_AcceptTouchEvents); }

    bool event(QEvent *event) override
    {
        if (!event->isPointerEvent() || event->type() == QEvent::Enter)
            return QWidget::event(event);
        heard += event->type();
        return true;
    }

    QList<QEvent::Type> heard;
};

class OverlayTest : public testing::Test
{
protected:
    ~OverlayTest() override { theme::setAnimated(false); }

    ViewController *push()
    {
        auto *screen = new ViewController;
        stack->push(screen, false);
        return screen;
    }

    static void showAll(QObject *owner)
    {
        Alert{.message = "alert"}.show(owner);
        ActionSheet{.choices = {"sheet"}}.show(owner);
        Picker{.title = "picker", .columns = {{"a"}}}.show(owner);
        hints::showProgress("progress", owner);
    }

    static int shown()
    {
        return bool(findText("alert")) + bool(findText("sheet")) + bool(findText("picker"))
            + (hints::current() == "progress");
    }

    QTest::QTouchEventSequence touch() { return QTest::touchEvent(window->windowHandle(), screen.get()); }

    void doubleClick(QPoint at) { QTest::mouseDClick(window->windowHandle(), Qt::LeftButton, {}, at); }

    NavigationController *stack = new NavigationController(new ViewController);
    std::unique_ptr<Window> window = showScreen(stack);
    const std::unique_ptr<QPointingDevice> screen{QTest::createTouchDevice()};
};

TEST_F(OverlayTest, GoesWithItsOwner)
{
    auto owner = std::make_unique<QObject>();
    showAll(owner.get());
    EXPECT_EQ(shown(), 4);
    owner.reset();
    EXPECT_EQ(shown(), 0);

    showAll(new QObject(new QWidget(push())));
    push();
    EXPECT_EQ(shown(), 4) << "a screen that is only covered keeps them";
    Alert{.message = "notice"}.show();
    stack->popToRoot();
    EXPECT_EQ(shown(), 0);
    EXPECT_TRUE(findText("notice"));
}

TEST_F(OverlayTest, WaitsForItsScreenWhenANoticeLeadsAway)
{
    auto *chooser = new QWidget, *question = new QWidget, *news = new QWidget;
    const auto front = [this] { return window->childAt(5, 5); };
    window->addOverlay(chooser, push());
    window->addOverlay(question, chooser);
    push();
    window->leadElsewhere();
    // As around a call.
    stack->parentWidget()->raise();
    stack->parentWidget()->lower();
    EXPECT_TRUE(front() != chooser && front() != question);
    EXPECT_FALSE(chooser->isHidden()) << "it counts as closed, with what has been given to it";
    window->addOverlay(news, stack->top());
    window->leadElsewhere();
    EXPECT_EQ(front(), news) << "its screen is seen";
    stack->pop(false);
    EXPECT_TRUE(waitFor([&] { return front() == question; }));
    question->close();
    EXPECT_EQ(front(), chooser);
}

TEST_F(OverlayTest, WaitsForItsScreenAlsoWhenItComesOnceThatIsLeft)
{
    ViewController *asker = push();
    for (const bool isCalled : {true, false}) {
        auto *call = isCalled ? new ViewController : nullptr;
        if (call)
            window->present(call, false);
        else
            push();
        showAll(asker);
        QWidget *front = window->childAt(5, 5);
        EXPECT_TRUE(window->top()->isAncestorOf(front)) << isCalled;
        if (call)
            call->dismiss(false);
        else
            stack->pop(false);
        EXPECT_FALSE(window->top()->isAncestorOf(window->childAt(5, 5))) << isCalled;
        EXPECT_EQ(shown(), 4);
        hints::endProgress(asker);
        for (QWidget *view : window->findChildren<QWidget *>(Qt::FindDirectChildrenOnly))
            if (view->testAttribute(Qt::WA_DeleteOnClose))
                view->close();
    }
}

TEST_F(OverlayTest, WaitsBelowACallAlsoWhereItIsOfNoScreen)
{
    auto *field = new TextField("name", stack->top());
    field->show();
    field->setFocus();
    Alert{.message = "question"}.show(stack);
    auto *call = new ViewController;
    window->present(call, false);
    Alert{.message = "news", .fields = {{}}}.show();
    EXPECT_TRUE(call->isAncestorOf(window->childAt(5, 5)) || window->childAt(5, 5) == call);
    EXPECT_EQ(window->focusWidget(), call);
    call->dismiss(false);
    for (const char *told : {"news", "question"}) {
        EXPECT_TRUE(tapText("确定"));
        EXPECT_FALSE(findText(told));
    }
    EXPECT_EQ(window->focusWidget(), field);
}

TEST_F(OverlayTest, TheLatestAlertOfAScreenWaitsForIt)
{
    LatestAlert latest(push());
    push();
    latest.show({.message = "news"});
    EXPECT_TRUE(window->top()->isAncestorOf(window->childAt(5, 5)));
    stack->pop(false);
    EXPECT_FALSE(window->top()->isAncestorOf(window->childAt(5, 5)));
    EXPECT_TRUE(tapText("确定"));
}

TEST_F(OverlayTest, WhatIsOverWhileItWaitsStaysAway)
{
    ViewController *asker = push();
    push();
    auto *sheet = new QWidget;
    window->addOverlay(sheet, asker);
    sheet->close();
    stack->pop(false);
    EXPECT_TRUE(sheet->isHidden());
}

TEST_F(OverlayTest, OneHintIsSeenAtATimeAlsoWhenAnotherComesBack)
{
    const auto seen = [this] { return std::ranges::count_if(window->findChildren<Spinner *>(), &QWidget::isVisible); };
    ViewController *asker = push();
    push();
    hints::showProgress("waits", asker);
    hints::showProgress("goes on", stack);
    EXPECT_EQ(seen(), 1);
    stack->pop(false);
    EXPECT_EQ(seen(), 1);
    hints::endProgress(stack);
    EXPECT_EQ(seen(), 1);
}

TEST_F(OverlayTest, ANewRootStartsAfresh)
{
    QObject lasting;
    window->setLandscape(true);
    showAll(&lasting);
    window->setRoot(new ViewController);
    EXPECT_EQ(shown(), 0);
    EXPECT_FALSE(window->isLandscape());
}

TEST_F(OverlayTest, ASheetOnItsWayOutAnswersNoOwnerThatHasLeft)
{
    auto owner = std::make_unique<QObject>();
    bool isAnswered = false;
    ActionSheet{.choices = {"sheet"}, .chosen = [&](int) { isAnswered = true; }}.show(owner.get());
    theme::setAnimated(true);
    tapText("sheet");
    owner.reset();
    ASSERT_TRUE(waitFor([&] { return !window->findChild<Sheet *>(); }));
    EXPECT_FALSE(isAnswered);
}

TEST_F(OverlayTest, NothingComesBetweenAChoiceOnASheetAndItsEffect)
{
    QStringList events;
    auto *below = new Button("order", filledButton, stack->top());
    below->setGeometry(0, 0, 100, 44);
    below->show();
    below->setFocus();
    QObject::connect(below, &Button::clicked, below, [&] { events += "order"; });
    auto *sheet = new Sheet(100);
    QObject::connect(sheet, &Sheet::dismissed, sheet, [&] { events += "dismissed"; });
    sheet->open(stack);

    theme::setAnimated(true);
    sheet->leave([&] { events += "pay"; });
    // Sent directly, so that no time passes in which the sheet could arrive.
    EXPECT_EQ(window->childAt(below->mapTo(window.get(), QPoint(5, 5))), sheet);
    QTest::keyClick(below, Qt::Key_Space);
    QTest::mouseClick(sheet, Qt::LeftButton, {}, {5, 5});
    sheet->leave([&] { events += "cancel"; });
    ASSERT_TRUE(waitFor([&] { return !window->findChild<Sheet *>(); }));
    EXPECT_EQ(events, QStringList{"pay"});
}

TEST_F(OverlayTest, AfterAnAlertTheStudentTypesOn)
{
    auto *field = new TextField("name", stack->top());
    field->show();
    field->setFocus();
    Alert{.message = "first"}.show(window.get());
    Alert{.message = "second"}.show(window.get());
    for (const char *open : {"second", "first"}) {
        EXPECT_TRUE(findText(open));
        QTest::keyClick(window->focusWidget(), Qt::Key_Return);
        EXPECT_FALSE(findText(open));
    }
    EXPECT_EQ(window->focusWidget(), field);
}

TEST_F(OverlayTest, WhatComesByItselfTakesNoPressBeforeItCanHaveBeenSeen)
{
    int taps = 0;
    auto *card = new QWidget;
    auto *button = new Button("answer", filledButton, card);
    button->setAttribute(Qt::WA_OpaquePaintEvent); // it covers the card, which is not painted then
    place(button, [card] { return card->rect(); });
    onTap(button, [&] { ++taps; });
    const auto press = [this] { QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {100, 300}); };

    letBeSeen(card);
    QTest::qWait(1500); // nobody has seen anything yet
    window->addOverlay(card, stack);
    press();
    QTest::qWait(300);
    press();
    EXPECT_EQ(taps, 0);
    tap(button);
    press();
    EXPECT_EQ(taps, 2);
    letBeSeen(card);
    press();
    EXPECT_EQ(taps, 2);

    LatestAlert latest;
    const auto pressAll = [this] {
        for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Tab, Qt::Key_Space, Qt::Key_Return})
            QTest::keyClick(window->windowHandle(), key);
    };
    latest.show({.message = "unasked", .mayBeLeft = true});
    QWidget *stage = window->root()->parentWidget();
    stage->raise(); // as for a call
    QTest::qWait(1500);
    stage->lower();
    pressAll();
    ASSERT_TRUE(findText("unasked")) << "the keys were meant for a message";

    LatestAlert many;
    const auto closesOneOfMany = [&] {
        many.show({.message = "one of many"});
        pressAll();
        return !findText("one of many");
    };
    EXPECT_FALSE(closesOneOfMany() || closesOneOfMany());
    EXPECT_TRUE(waitFor(closesOneOfMany, 5000)) << "whoever causes enough of them holds the window";

    const auto still = showScreen(new ViewController);
    QTest::qWait(100);
    letBeSeen(still.get());
    EXPECT_TRUE(waitFor([&] { return canHaveBeenSeen(still.get()); }, 5000)) << "nothing in it moves";
}

TEST_F(OverlayTest, AFingerIsHeldBackFromItsBeginningToItsEndOrNotAtAllAndNeverWithAnother)
{
    auto *paper = new Paper;
    window->addOverlay(paper, stack);
    const auto goOn = [&] {
        touch().move(0, {100, 320});
        touch().stationary(0).press(1, {200, 300});
        touch().move(0, {100, 340}).stationary(1);
        touch().release(0, {100, 340}).stationary(1);
        touch().release(1, {200, 300});
        return std::exchange(paper->heard, {});
    };
    const QList whole{QEvent::TouchBegin,  QEvent::TouchUpdate, QEvent::TouchUpdate,
                      QEvent::TouchUpdate, QEvent::TouchUpdate, QEvent::TouchEnd};
    const auto comeDownTooEarly = [&] {
        letBeSeen(paper);
        touch().press(0, {100, 300});
        ASSERT_TRUE(waitFor([&] { return canHaveBeenSeen(paper); }));
    };

    comeDownTooEarly();
    EXPECT_EQ(goOn(), (QList{QEvent::TouchBegin, QEvent::TouchEnd})) << "the other one alone";
    touch().press(0, {100, 300});
    letBeSeen(paper);
    touch().stationary(0).press(1, {200, 300});
    touch().stationary(0).release(1, {200, 300});
    touch().release(0, {100, 300});
    EXPECT_EQ(std::exchange(paper->heard, {}), (QList{QEvent::TouchBegin, QEvent::TouchEnd})) << "the first one alone";

    comeDownTooEarly(); // and its release is missed
    touch().press(0, {100, 300});
    EXPECT_EQ(goOn(), whole);
}

TEST_F(OverlayTest, AFingerThatRestsBesideThePhoneIsInNobodysWay)
{
    auto *paper = new Paper;
    window->addOverlay(paper, stack);
    auto *cover = new Button("save", filledButton, nullptr);
    onTap(cover, [cover] { cover->close(); });
    window->addOverlay(cover, stack);
    window->resize(800, 667);
    const auto doubleTap = [&](QPoint at) {
        for (int tap = 0; tap < 2; ++tap) {
            touch().stationary(0).press(1, at);
            touch().stationary(0).release(1, at);
        }
        return std::exchange(paper->heard, {});
    };
    touch().press(0, {10, 300});
    EXPECT_TRUE(doubleTap({400, 300}).isEmpty()) << "the second tap was not meant for the paper";
    EXPECT_FALSE(findText("save"));
    EXPECT_EQ(doubleTap({400, 200}),
              (QList{QEvent::TouchBegin, QEvent::TouchEnd, QEvent::TouchBegin, QEvent::TouchEnd}));
}

TEST_F(OverlayTest, ADragEndsAlsoWhenAnotherButtonIsPressedBesideThePhone)
{
    const Drag drag(stack->top(), Drag::Axis::Any);
    int ended = 0;
    QObject::connect(&drag, &Drag::ended, [&] { ++ended; });
    window->resize(800, 667);
    QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {400, 300});
    QTest::mouseMove(window->windowHandle(), {10, 300});
    QTest::mouseClick(window->windowHandle(), Qt::RightButton, {}, {10, 300});
    QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, {10, 300});
    EXPECT_EQ(ended, 1);
}

TEST_F(OverlayTest, AFingerThatRestsOnAPageKeepsNoOtherFromTheButtons)
{
    int taps = 0;
    auto *paper = new Paper;
    paper->setParent(stack->top());
    auto *button = new Button("save", filledButton, stack->top());
    onTap(button, [&] { ++taps; });
    paper->setGeometry(0, 0, 200, 100);
    button->setGeometry(0, 200, 200, 100);
    paper->show();
    button->show();
    const auto middle = [this](const QWidget *view) { return view->mapTo(window.get(), view->rect().center()); };
    window->resize(800, 667);
    touch().press(0, middle(paper));
    for (const QPoint at : {QPoint(10, 300), middle(button)}) { // also when one was held back meanwhile
        touch().stationary(0).press(1, at);
        touch().stationary(0).release(1, at);
    }
    EXPECT_EQ(taps, 1);
}

TEST_F(OverlayTest, NoPressHitsWhatADialogHasUncoveredBeforeItCanHaveBeenSeen)
{
    int taps = 0;
    onTap(stack->top(), [&] { ++taps; });
    const auto press = [&] {
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {100, 300});
        return std::exchange(taps, 0);
    };
    auto dialog = std::make_unique<QDialog>(window.get());
    dialog->open();
    dialog->accept();
    EXPECT_EQ(press(), 0);
    EXPECT_TRUE(waitFor([&] { return press() == 1; }));
    dialog->open();
    dialog.reset(); // as one that goes with its owner
    EXPECT_EQ(press(), 0);
}

TEST_F(OverlayTest, NoPressForAnAlertThatIsOverByItselfHitsWhatLiesBelow)
{
    int taps = 0;
    onTap(stack->top(), [&] { ++taps; });
    LatestAlert latest;
    latest.show({.message = "offline"});
    QWidget *button = findText("确定");
    const QPoint there = button->mapTo(window.get(), button->rect().center());
    const auto press = [&](QPoint at) {
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, at);
        return std::exchange(taps, 0);
    };
    latest.close();
    EXPECT_FALSE(findText("offline"));
    EXPECT_EQ(press(there), 0);
    EXPECT_EQ(press({100, 500}), 1) << "that was not meant for the alert";
    EXPECT_TRUE(waitFor([&] { return press(there) == 1; }));
}

TEST_F(OverlayTest, ADoubleClickDoesNotReachWhatItUncovers)
{
    int taps = 0;
    auto *below = new Button("submit", filledButton, stack->top());
    place(below, [this] { return stack->top()->rect(); });
    below->show();
    onTap(below, [&] { ++taps; });
    doubleClick({100, 300});
    EXPECT_EQ(std::exchange(taps, 0), 2) << "two taps on one button are two taps";

    auto *cover = new Button("save", filledButton, nullptr);
    onTap(cover, [cover] { cover->close(); });
    window->addOverlay(cover, stack);
    doubleClick({100, 300});
    EXPECT_FALSE(findText("save"));
    EXPECT_EQ(taps, 0);

    ViewController *middle = push();
    push();
    doubleClick({20, 42}); // on the back button
    EXPECT_EQ(stack->top(), middle);
    stack->pop();
    tap(below);
    EXPECT_EQ(taps, 1);
}

// By itself, as the client does: the window comes before all drags.
TEST(StrayPresses, AFingerThatRestsBesideThePhoneEndsNoDragWhereTwoWouldPinch)
{
    auto *view = new ViewController;
    const auto window = showScreen(view);
    window->resize(800, 667);
    view->setAttribute(Qt::WA_AcceptTouchEvents);
    const Drag drag(view, Drag::Axis::Any);
    QPoint way;
    QObject::connect(&drag, &Drag::moved, [&](QPoint offset) { way = offset; });
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    const auto touch = [&] { return QTest::touchEvent(window->windowHandle(), screen.get()); };
    touch().press(0, {10, 300});
    touch().stationary(0).press(1, {400, 300});
    touch().stationary(0).move(1, {400, 400});
    EXPECT_EQ(way, QPoint(0, 100));
    touch().release(0, {10, 300}).release(1, {400, 400});
}

}
