#include "platform/ui/Touch.h"
#include "platform/ui/Drag.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/TextArea.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QScrollBar>
#include <QTest>

namespace {

// A button on a panel that can be dragged, and a second one beside it.
class TouchTest : public testing::Test
{
protected:
    void SetUp() override
    {
        panel->setGeometry(0, 0, 320, 300);
        button->setGeometry(0, 0, 100, 100);
        other->setGeometry(200, 0, 100, 100);
        panel->show();
        QObject::connect(drag, &Drag::touched, panel, [this] { heard << "touched"; });
        QObject::connect(drag, &Drag::began, panel, [this] { heard << "began"; });
        QObject::connect(drag, &Drag::ended, panel, [this] { heard << "ended"; });
        QObject::connect(drag, &Drag::released, panel, [this] { heard << "released"; });
        QObject::connect(button, &Button::clicked, panel, [this] { heard << "tap"; });
        QObject::connect(other, &Button::clicked, panel, [this] { heard << "other tap"; });
    }

    void press(QPoint at) { QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, at); }
    void move(QPoint to) { QTest::mouseMove(window->windowHandle(), to, 10); }
    void release(QPoint at) { QTest::mouseRelease(window->windowHandle(), Qt::LeftButton, {}, at); }

    // A movement of the mouse whose button was let go elsewhere.
    void hover(QPoint to)
    {
        QMouseEvent event(QEvent::MouseMove, to, window->mapToGlobal(QPointF(to)), Qt::NoButton, Qt::NoButton, {});
        QCoreApplication::sendEvent(window->windowHandle(), &event);
    }

    QStringList heard;
    ViewController *screen = new ViewController;
    std::unique_ptr<Window> window = showScreen(screen, {320, 568});
    QWidget *panel = new QWidget(screen);
    Button *button = new Button("go", filledButton, panel);
    Button *other = new Button("other", filledButton, panel);
    Drag *drag = new Drag(panel, Drag::Axis::Any);
};

TEST_F(TouchTest, EndsOnceWhateverBecomesOfThePressedView)
{
    const std::function<void()> ends[] = {[this] { button->hide(); }, [this] { delete button; }};
    for (const auto &end : ends) {
        press({50, 50});
        move({50, 90});
        end();
        move({50, 120});
        release({50, 120});
        tap(other);
        EXPECT_EQ(std::exchange(heard, {}),
                  (QStringList{"touched", "began", "ended", "touched", "released", "other tap"}));
    }
}

TEST_F(TouchTest, EndsWhenTheReleaseWasMissed)
{
    press({50, 50});
    move({50, 90});
    hover({50, 120});
    hover({50, 150});
    EXPECT_EQ(std::exchange(heard, {}), (QStringList{"touched", "began", "ended"}));

    press({50, 50});
    hover({50, 52});
    EXPECT_FALSE(button->isDown());
    EXPECT_EQ(heard, (QStringList{"touched", "released"}));
}

TEST_F(TouchTest, EndsWhenTheWindowLosesTheMouse)
{
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    QEvent blocked(QEvent::WindowBlocked);
    QFocusEvent left(QEvent::FocusOut);
    QTouchEvent cancelled(QEvent::TouchCancel, screen.get()); // a release follows all the same
    for (QEvent *loss : std::initializer_list<QEvent *>{&blocked, &left, &cancelled}) {
        press({50, 50});
        QCoreApplication::sendEvent(window->windowHandle(), loss);
        EXPECT_FALSE(button->isDown());
        release({50, 50});
        EXPECT_EQ(std::exchange(heard, {}), (QStringList{"touched", "released"}));
    }
}

TEST_F(TouchTest, EndsWhenAnotherButtonComes)
{
    press({50, 50});
    move({50, 90});
    QTest::mousePress(window->windowHandle(), Qt::RightButton, {}, {50, 90});
    QTest::mouseRelease(window->windowHandle(), Qt::RightButton, {}, {50, 90});
    release({50, 120});
    EXPECT_EQ(heard, (QStringList{"touched", "began", "ended"}));
}

TEST_F(TouchTest, IsTheFirstFingersAloneUnlessAViewTakesTouches)
{
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    const auto heardOfFingers = [&] {
        auto fingers = QTest::touchEvent(window.get(), screen.get(), false);
        fingers.press(0, {50, 50}).commit();
        fingers.stationary(0).press(1, {250, 50}).commit();
        fingers.stationary(0).move(1, {250, 90}).commit();
        fingers.stationary(0).release(1, {250, 90}).commit();
        fingers.stationary(0).press(2, {250, 50}).commit();
        fingers.release(0, {50, 50}).stationary(2).commit();
        fingers.move(2, {250, 60}).commit();
        fingers.release(2, {250, 60}).commit();
        return std::exchange(heard, {});
    };
    EXPECT_EQ(heardOfFingers(), (QStringList{"touched", "released", "tap"}));
    panel->setAttribute(Qt::WA_AcceptTouchEvents);
    EXPECT_EQ(heardOfFingers(), (QStringList{"touched", "released"}));
}

TEST_F(TouchTest, AViewThatWasHiddenIsNeitherTappedNorLeftPressed)
{
    int rests = 0;
    onLongPress(
        panel, [&](QPoint) { return [&] { ++rests; }; }, 200);
    for (QWidget *hidden : {static_cast<QWidget *>(button), panel}) {
        press({50, 50});
        hidden->hide();
        hidden->show();
        EXPECT_FALSE(waitFor([&] { return rests > 0; }, 300));
        release({50, 50});
        EXPECT_FALSE(button->isDown());
        EXPECT_FALSE(heard.contains("tap"));
    }
}

TEST_F(TouchTest, AFingerRestsOnWhatItCameDownOnWhereverThatGoes)
{
    QPoint rested;
    onLongPress(
        panel, [&](QPoint at) { return [&, at] { rested = at; }; }, 50);
    press({50, 50});
    button->move(0, 100);
    EXPECT_TRUE(waitFor([&] { return !rested.isNull(); }, 1000));
    EXPECT_EQ(rested, QPoint(50, 150));
    release({50, 50});
}

TEST_F(TouchTest, ARestThatDoesNothingThereEndsAsATap)
{
    int asked = 0;
    onLongPress(
        panel,
        [&](QPoint) {
            ++asked;
            return std::function<void()>();
        },
        50);
    press({50, 50});
    EXPECT_TRUE(waitFor([&] { return asked > 0; }, 1000));
    release({50, 50});
    EXPECT_EQ(heard, (QStringList{"touched", "released", "tap"}));
}

TEST_F(TouchTest, AQuickTapIsNoRestAfterTheClientHasHung)
{
    onLongPress(
        panel, [&](QPoint) { return [&] { heard << "rested"; }; }, 500);
    press({50, 50});
    QThread::msleep(600);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents); // hears of the time first
    release({50, 50});
    EXPECT_EQ(heard, (QStringList{"touched", "released", "tap"}));
}

TEST_F(TouchTest, ADragThatBeginsInATextMarksIt)
{
    auto *field = new TextField(panel);
    auto *area = new TextArea(panel);
    field->setGeometry(0, 100, 200, 40);
    area->setGeometry(0, 150, 200, 100);
    field->setText("a name");
    area->setText("one\ntwo\nthree");
    field->show();
    area->show();
    const QStringList left{"touched", "released"}, taken{"touched", "began", "ended"};

    ::drag(field, {10, 20}, {100, 40});
    EXPECT_EQ(field->selectedText(), "a name");
    EXPECT_EQ(std::exchange(heard, {}), left);
    ::drag(field, {10, 20}, {12, 100});
    EXPECT_EQ(std::exchange(heard, {}), taken) << "a line has nothing to mark below it";
    ::drag(area, {8, 15}, {12, 90});
    EXPECT_TRUE(area->textCursor().selectedText().contains("two"));
    EXPECT_EQ(std::exchange(heard, {}), left);
    ::drag(area, {2, 15}, {100, 20});
    EXPECT_EQ(std::exchange(heard, {}), left) << "just before the first letter";
    area->selectAll();
    press({50, 170});
    EXPECT_FALSE(area->textCursor().hasSelection()) << "what is marked would be dragged elsewhere";
    release({50, 170});
}

TEST_F(TouchTest, AFingerScrollsATextAndMarksNothing)
{
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    const auto swipe = [&](QPoint from, QPoint to) {
        auto finger = QTest::touchEvent(window.get(), screen.get(), false);
        finger.press(0, from).commit();
        finger.stationary(0).press(1, from).commit();
        finger.move(0, (from + to) / 2).stationary(1).commit();
        finger.move(0, to).stationary(1).commit();
        finger.release(0, to).release(1, from).commit();
        return std::exchange(heard, {});
    };
    auto *area = new TextArea(panel);
    area->setGeometry(0, 100, 200, 100);
    area->setText(QString("some words\n").repeated(20));
    area->show();
    const QStringList left{"touched", "released"}, taken{"touched", "began", "ended"};

    EXPECT_EQ(swipe({50, 190}, {60, 110}), left);
    EXPECT_GT(area->verticalScrollBar()->value(), 1);
    EXPECT_EQ(swipe({50, 110}, {60, 290}), left);
    EXPECT_EQ(area->verticalScrollBar()->value(), 0);
    EXPECT_EQ(swipe({50, 110}, {60, 190}), taken) << "there is nothing more to scroll";
    EXPECT_EQ(area->textCursor().position(), 0);
    swipe({50, 150}, {50, 150});
    EXPECT_GT(area->textCursor().position(), 0);
    EXPECT_FALSE(area->textCursor().hasSelection());

    auto *field = new TextField(panel);
    field->setGeometry(0, 200, 100, 40);
    field->show();
    field->setText("a name");
    EXPECT_EQ(swipe({20, 220}, {80, 225}), taken);
    EXPECT_FALSE(field->hasSelectedText());
    field->setText("a name that is too long to be seen whole");
    EXPECT_EQ(swipe({20, 220}, {80, 225}), taken);
    EXPECT_EQ(field->cursorPosition(), field->text().size()) << "where the keys go on";
    delete drag;
    swipe({20, 220}, {25, 290});
    EXPECT_FALSE(field->hasFocus()) << "a swipe is no tap either where nobody wants it";
}

TEST_F(TouchTest, WhoTakesATouchKeepsItFromAllAroundIt)
{
    Drag inner(button, Drag::Axis::Any);
    QObject::connect(&inner, &Drag::touched, panel, [&] { inner.claim(); });
    tap(button);
    EXPECT_TRUE(heard.isEmpty()) << heard.join(' ').toStdString();
}

}
