/*
 * Drives real screens with key presses, taps and touches, and checks who receives the keys:
 * buttons, fields, covers such as alerts and pickers, or the screen itself. The fixture shows a
 * navigation stack in a window; buttons made through it append their titles to one list, and
 * after() empties that list, sends keys and returns what they pressed. A single composer plays the
 * input method. It sends composition events to the focused object, and the two QInputMethod
 * functions defined here lead back to it, so the tests decide when composed text is handed over
 * and to which field.
 */
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/controls/SearchBar.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Sheet.h"
#include "platform/ui/scrolling/ScrollView.h"
#include "tests/support/Screen.h"

#include <gtest/gtest.h>

#include <QInputMethod>
#include <QTest>

namespace {

// Stands in for an input method, of which Debian has two kinds: one hands over what it composes when it is asked to
// commit, and forgets it when it is reset; the other when it is reset, or when its field has lost the keys.
struct Composer {
    // Sends the text as preedit with no commit string, so the field's text() stays as it was until
    // end() hands it over. The focused object is remembered here because the focus may have moved
    // on by then.
    void compose(const QString &text)
    {
        composed = text;
        field = QGuiApplication::focusObject();
        QInputMethodEvent shown(text, {});
        QCoreApplication::sendEvent(field, &shown);
    }

    // Closes the composition in the field where it began, wherever the focus is now. Without
    // handsOver the event is empty and merely wipes the preedit. With nothing composed it does
    // nothing, so commit(), reset() and a change of focus may follow each other and the text still
    // arrives once.
    void end(bool handsOver)
    {
        if (composed.isEmpty())
            return;
        QInputMethodEvent done;
        // The text is taken out before the event is sent: if handling the event leads back into
        // end(), that call finds nothing composed and returns.
        if (const QString text = std::exchange(composed, {}); handsOver)
            done.setCommitString(text);
        // Null once the field has been destroyed; the text is then dropped.
        if (field)
            QCoreApplication::sendEvent(field, &done);
    }

    // Picks the kind: false hands over at commit() and forgets at reset(), true ignores commit()
    // and hands over at reset().
    bool commitsAtReset = false;
    QString composed;
    QPointer<QObject> field;
} composer;

}

// In place of Qt's own, which find no input method here.
void QInputMethod::commit()
{
    // The kind that commits at reset keeps its composition here, so code that calls just commit()
    // leaves it open.
    if (!composer.commitsAtReset)
        composer.end(true);
}

// Ends the composition for both kinds; the flag decides whether its text is kept or lost.
void QInputMethod::reset() { composer.end(composer.commitsAtReset); }

namespace {

class KeyboardTest : public testing::Test
{
protected:
    // The setting is global, so a test that turns animation on would otherwise pass it to the next
    // one, also when it fails half way.
    ~KeyboardTest() override { theme::setAnimated(false); }

    Button *addButton(const QString &title, int y, QWidget *parent)
    {
        auto *button = new Button(title, filledButton, parent);
        button->setGeometry(10, y, 100, 40);
        button->show();
        // The title becomes one more entry of the list, so the list tells both which buttons were
        // pressed and in what order.
        QObject::connect(button, &Button::clicked, button, [=, this] { pressed += title; });
        return button;
    }

    TextField *addField(QWidget *parent)
    {
        auto *field = new TextField("name", parent);
        field->setGeometry(10, 10, 200, 40);
        field->show();
        return field;
    }

    // The default argument is evaluated at each call, so push() without one brings a new, empty
    // screen.
    ViewController *push(ViewController *screen = new ViewController)
    {
        stack->push(screen);
        return screen;
    }

    // What the keys press, one after the other.
    QStringList after(std::initializer_list<int> keys)
    {
        // Emptied first, so that the result holds just what these keys pressed.
        pressed.clear();
        for (const int key : keys)
            pressKey(key);
        return pressed;
    }

    QStringList pressed;
    NavigationController *stack = new NavigationController(new ViewController);
    // Declared after the stack it shows, as members are initialised in this order, and destroyed
    // before the list that the buttons write to.
    std::unique_ptr<Window> window = showScreen(stack);
};

TEST_F(KeyboardTest, OnlyTheTabKeyLeadsToAButton)
{
    // The lower button is made first, so an order of creation and an order of reading would give
    // different answers.
    addButton("second", 100, stack->top());
    addButton("first", 50, stack->top());
    EXPECT_EQ(after({Qt::Key_Space, Qt::Key_Return}), QStringList());
    EXPECT_EQ(after({Qt::Key_Tab, Qt::Key_Space}), QStringList("first")) << "in the order of reading";
    // The keys are on "first" from the line before: Tab leads to "second", Return presses it,
    // Backtab goes back and Space presses "first".
    EXPECT_EQ(after({Qt::Key_Tab, Qt::Key_Return, Qt::Key_Backtab, Qt::Key_Space}), (QStringList{"second", "first"}));

    addButton("on the next screen", 50, push());
    EXPECT_EQ(after({Qt::Key_Space, Qt::Key_Return}), QStringList());
}

TEST_F(KeyboardTest, ABUttonThatGoesLeavesTheKeysToNoOther)
{
    // The plus turns each lambda into a plain function pointer; without it the three would have
    // three types and could not share one braced list.
    for (void (*vanish)(QWidget &) :
         {+[](QWidget &view) { view.hide(); }, +[](QWidget &view) { view.setEnabled(false); },
          +[](QWidget &view) { delete &view; }}) {
        ViewController *screen = push();
        Button *leaving = addButton("leaving", 50, screen);
        addButton("other", 100, screen);
        pressKey(Qt::Key_Tab);
        // Tabs on until the button has the keys, so the test does not depend on what else comes
        // before it in the order.
        while (!leaving->hasFocus())
            pressKey(Qt::Key_Tab);
        vanish(*leaving);
        EXPECT_EQ(after({Qt::Key_Space}), QStringList());
    }
}

TEST_F(KeyboardTest, AFormMayGoWithTheKeysInIt)
{
    auto *form = new QWidget(stack->top());
    form->show();
    addButton("first", 50, form);
    addButton("second", 100, form);
    // Two Tabs put the keys on "second", a child of the form, which is destroyed together with the
    // form.
    after({Qt::Key_Tab, Qt::Key_Tab});
    delete form;
    EXPECT_EQ(after({Qt::Key_Space}), QStringList());
    EXPECT_TRUE(stack->top()->hasFocus());
}

TEST_F(KeyboardTest, AWindowThatComesBackChoosesNoButton)
{
    addButton("button", 50, stack->top());
    Alert{.message = "gone"}.show(stack);
    QWidget another;
    another.show();
    another.activateWindow();
    ASSERT_TRUE(waitFor([&] { return !window->isActiveWindow(); }));
    // Done while the window is inactive, so that on its return the widget that had the keys is
    // gone and the window has to settle for another. The button must not be the one.
    delete window->focusWidget();
    window->activateWindow();
    ASSERT_TRUE(waitFor([&] { return window->isActiveWindow(); }));
    EXPECT_EQ(after({Qt::Key_Space}), QStringList());
}

TEST_F(KeyboardTest, AScreenGetsItsCursorBack)
{
    auto *screen = push();
    TextField *first = addField(screen), *second = addField(screen);
    // Both fields were made at the same place; the second has to move out before it can be tapped
    // by itself.
    second->move(10, 60);
    tap(second);
    push();
    // Typed on the screen above, x must reach neither field; the a after the pop must land in the
    // second, which gives ",a".
    pressKey(Qt::Key_X);
    stack->pop();
    pressKey(Qt::Key_A);
    EXPECT_EQ(first->text() + "," + second->text(), ",a");
    // Once the field has given up the cursor by itself, the keys stay with the screen and b is
    // typed nowhere.
    second->clearFocus();
    pressKey(Qt::Key_B);
    EXPECT_EQ(second->text(), "a");
    EXPECT_TRUE(screen->hasFocus());
}

TEST_F(KeyboardTest, NothingUnderACoverHearsAKey)
{
    addButton("covered", 50, stack->top());
    // The button holds the keys before anything covers it, so a key that slips through a cover
    // would show up as "covered".
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(after({Qt::Key_Space}), QStringList("covered"));
    // Despite its name it is called for whichever button is chosen, and notes that button's index.
    const auto cancel = [this](int button, const QStringList &) { pressed += QString::number(button); };
    const auto showAlert = [&](const QStringList &buttons) {
        Alert{.message = "alert", .buttons = buttons, .chosen = cancel}.show(stack);
    };
    showAlert({"no", "yes"});
    EXPECT_EQ(after({Qt::Key_Space, Qt::Key_Escape}), QStringList("0"));
    // Escape answers 0 with two buttons but 2 here, the one titled 取消, so it does not simply take
    // the first.
    showAlert({"one", "another", "取消"});
    EXPECT_EQ(after({Qt::Key_Escape}), QStringList("2"));
    showAlert({"no", "yes"});
    // Three Tabs over two buttons go 0, 1 and back to 0, which Return then presses.
    EXPECT_EQ(after({Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return}), QStringList("0")) << "round within it";
    showAlert({"no", "yes"});
    // Without a Tab, Return takes the last button although no button was chosen with the keys.
    EXPECT_EQ(after({Qt::Key_Return}), QStringList("1"));
    for (const int key : {Qt::Key_Return, Qt::Key_Escape}) {
        Picker{.columns = {{"a"}}, .chosen = [&](const QList<int> &) { pressed += "picked"; }}.show(stack);
        // Space does nothing in a picker; Return reports the choice and Escape closes it without a
        // report. Either way no sheet may be left behind.
        EXPECT_EQ(after({Qt::Key_Space, key}), key == Qt::Key_Return ? QStringList("picked") : QStringList());
        EXPECT_FALSE(window->findChild<Sheet *>());
    }

    hints::showProgress("progress", stack);
    // The Tab between the two Spaces must not lead out from under the progress hint to the button.
    EXPECT_EQ(after({Qt::Key_Space, Qt::Key_Tab, Qt::Key_Space}), QStringList());
    hints::endProgress(stack);
    EXPECT_EQ(after({Qt::Key_Space}), QStringList("covered")) << "the student is where he was";
}

TEST_F(KeyboardTest, ATapOnAnAlertsTextLeavesTheCursorInItsField)
{
    QStringList typed;
    Alert{.message = "words", .chosen = [&](int, const QStringList &texts) { typed = texts; }, .fields = {{}}}.show(
        stack);
    // The tap lands beside the alert's one field; a must still be typed there, and Return must
    // then answer with its text.
    tapText("words");
    for (const int key : {Qt::Key_A, Qt::Key_Return})
        pressKey(key);
    EXPECT_EQ(typed, QStringList("a"));
}

TEST_F(KeyboardTest, WhatIsTypedWhileASheetLeavesIsForTheScreen)
{
    TextField *field = addField(push());
    tap(field);
    ActionSheet{.choices = {"a choice"}}.show(stack);
    // Turned on after the sheet is up, so that it is the leaving that takes time and a is typed
    // while it lasts.
    theme::setAnimated(true);
    pressKey(Qt::Key_Escape);
    pressKey(Qt::Key_A);
    EXPECT_EQ(field->text(), "a");
}

TEST_F(KeyboardTest, WhatCanBeTappedCanBeReached)
{
    auto *picture = new PictureView("person_tovani", stack->top());
    picture->setGeometry(10, 10, 80, 80);
    picture->show();
    // The ground can be tapped too, yet the Space before the Tab must not press it; the two
    // entries come from Space and Return on the picture.
    onTap(stack->top(), [this] { pressed += "ground"; });
    onChoice(picture, [this] { pressed += "picture"; });
    EXPECT_EQ(after({Qt::Key_Space, Qt::Key_Tab, Qt::Key_Space, Qt::Key_Return}), (QStringList{"picture", "picture"}));
    savePicture(*window, "ring-around-a-picture");
}

TEST_F(KeyboardTest, TheArrowsMoveWhatIsInFront)
{
    auto *scroll = new ScrollView(stack->top());
    scroll->setGeometry(0, 0, 300, 200);
    scroll->show();
    auto *tall = new Panel(scroll->content());
    tall->setGeometry(0, 0, 10, 2000);
    tall->show();
    scroll->measure();
    pressKey(Qt::Key_Down);
    const int moved = scroll->offset();
    EXPECT_GT(moved, 0);
    int chosen = -1;
    Picker{.columns = {{"a", "b", "c"}}, .chosen = [&](const QList<int> &rows) { chosen = rows.first(); }}.show(stack);
    // From row 0 three Downs go 1, 2 and stay at 2, the last; Up leads to 1. A picker that went
    // round at its end would give 2.
    after({Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Up, Qt::Key_Return});
    EXPECT_EQ(chosen, 1);
    EXPECT_EQ(scroll->offset(), moved);
}

TEST_F(KeyboardTest, TheTabKeyBringsWhatItLeadsToIntoSight)
{
    auto *scroll = new ScrollView(stack->top());
    scroll->setGeometry(0, 0, 300, 200);
    scroll->show();
    // At y 500 it lies well below a view 200 high, so it has to be scrolled to.
    Button *far = addButton("far", 500, scroll->content());
    scroll->measure();
    pressKey(Qt::Key_Tab);
    EXPECT_TRUE(far->hasFocus());
    // The button's place is taken in the view's coordinates, and the whole button must fit in, not
    // just its upper edge.
    EXPECT_TRUE(waitFor([&] { return scroll->rect().contains(QRect(far->mapTo(scroll, QPoint()), far->size())); }));
}

TEST_F(KeyboardTest, WhatIsBeingComposedStaysInItsFieldWhateverComes)
{
    TextField *field = addField(push()), *next = addField(stack->top());
    next->move(10, 60);
    QString read;
    // Reads the field at the moment of the click, so the composed text must have been handed over
    // before the button reports it.
    QObject::connect(addButton("reads", 120, stack->top()), &Button::clicked, [&] { read = field->text(); });
    const std::pair<const char *, std::function<void()>> ends[] = {
        {"a button", [] { tapText("reads"); }},
        {"another field", [=] { tap(next); }},
        {"an alert", [this] { Alert{.message = "comes", .fields = {{}}}.show(stack); }},
        {"another screen", [this] { push(); }},
    };
    // Plays the input method that commits when its field has lost the keys: the focus has already
    // changed, and the text must still go to the old field. The connection ends with the field.
    QObject::connect(qApp, &QGuiApplication::focusObjectChanged, field, [] { composer.end(true); });
    for (const bool atReset : {false, true}) {
        composer.commitsAtReset = atReset;
        for (const auto &[what, comes] : ends) {
            field->clear();
            tap(field);
            composer.compose("你好");
            // What is being composed is shown but is not yet part of the text.
            EXPECT_EQ(field->text(), "");
            comes();
            EXPECT_EQ(field->text(), "你好") << what << atReset;
            // Escape puts away the alert and popTo() the pushed screen, so the next round can tap
            // the field again. The cast holds because the field's parent is the screen that push()
            // returned.
            pressKey(Qt::Key_Escape);
            stack->popTo(static_cast<ViewController *>(field->parentWidget()));
        }
        EXPECT_EQ(std::exchange(read, {}), "你好");
    }
    EXPECT_EQ(next->text(), "");
}

TEST_F(KeyboardTest, AFingerEndsWhatIsBeingComposedAlsoWhileAnotherRests)
{
    TextField *field = addField(push());
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    // A touch sequence sends its points when the temporary is destroyed at the end of the
    // statement, so each statement below is one event.
    const auto touch = [&] { return QTest::touchEvent(window->windowHandle(), screen.get()); };
    tap(field);
    // The first finger goes down beside the field and before the composing starts, so that its
    // press cannot be what ends it.
    touch().press(0, {200, 400});
    composer.compose("你好");
    // Both points travel in one event, the second finger's press beside the resting first.
    touch().stationary(0).press(1, {200, 500});
    EXPECT_TRUE(waitFor([&] { return field->text() == "你好"; }));
    touch().release(0, {200, 400}).release(1, {200, 500});
}

TEST_F(KeyboardTest, ASearchGoesOnAfterTheReturnKey)
{
    auto *bar = new SearchBar("search", push());
    bar->setGeometry(0, 0, 300, 48);
    bar->show();
    QObject::connect(bar, &SearchBar::searched, [this](const QString &text) { pressed += text; });
    tap(bar->field());
    // The second search is for "ab": after Return the field has kept both its cursor and its text.
    EXPECT_EQ(after({Qt::Key_A, Qt::Key_Return, Qt::Key_B, Qt::Key_Return}), (QStringList{"a", "ab"}));
    QTest::sendKeyEvent(QTest::Press, bar->field(), Qt::Key_Return, '\r', {});
    // The last argument marks the key as repeating while it is held. The press before it makes the
    // third search; this one must not make a fourth.
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, "\r", true);
    QCoreApplication::sendEvent(bar->field(), &held);
    EXPECT_EQ(pressed.size(), 3) << "as often as the key was pressed";
}

TEST_F(KeyboardTest, ATapOnAMatchComesBeforeTheSearchForWhatItEnds)
{
    auto *bar = new SearchBar("search", push());
    bar->setGeometry(0, 0, 300, 48);
    bar->show();
    Button *match = addButton("match", 100, stack->top());
    // Hides the match as soon as the search text changes. If the composed text were announced
    // before the tap was done, the button would be gone from under the finger.
    QObject::connect(bar, &SearchBar::edited, match, [=, this](const QString &text) {
        match->hide();
        pressed += text;
    });
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    const auto touch = [&] {
        const QPoint place = match->mapTo(window.get(), match->rect().center());
        QTest::touchEvent(window->windowHandle(), screen.get()).press(0, place);
        QTest::touchEvent(window->windowHandle(), screen.get()).release(0, place);
    };
    // Once with raw touch events and once through tap(), as the two may take different ways to the
    // button.
    for (const std::function<void()> &taps : {std::function<void()>(touch), {[=] { tap(match); }}}) {
        pressed.clear();
        match->show();
        // Must not be announced as an edit: that would add an entry to the list and hide the match
        // again.
        bar->setText({});
        tap(bar->field());
        composer.compose("王");
        taps();
        EXPECT_TRUE(waitFor([&] { return pressed == QStringList{"match", "王"}; })) << qPrintable(pressed.join(' '));
    }
}

}
