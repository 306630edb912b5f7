#include "app/common/views/UnReadBubbleView.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QTest>

namespace {

// A dot in the middle of a window.
class UnReadBubbleViewTest : public testing::Test
{
protected:
    UnReadBubbleView *dot(const Bubble &bubble)
    {
        auto *view = new UnReadBubbleView(bubble, window->root());
        view->move(150, 300);
        view->show();
        return view;
    }

    std::unique_ptr<Window> window = showScreen(new ViewController);
};

TEST_F(UnReadBubbleViewTest, ADotThatIsPulledFarEnoughComesOff)
{
    struct Case {
        Bubble bubble;
        int distance;
        bool stays;
    };
    for (const auto &[bubble, distance, stays] : {
             Case{{}, 60, true},
             {{}, 70, true},
             {{}, 100, false},
             {{.viscosity = 20}, 100, true},
             {{.bubbleWidth = 7}, 20, false},
             {{.allowPan = false}, 100, true},
         }) {
        UnReadBubbleView *view = dot(bubble);
        const QPoint start = view->rect().center();
        drag(view, start, start + QPoint(0, distance));
        EXPECT_EQ(view->isVisible(), stays) << bubble.bubbleWidth << ' ' << distance;
        view->show();
        EXPECT_EQ(view->pos(), QPoint(150, 300));
        delete view;
    }
}

TEST_F(UnReadBubbleViewTest, ADotThatIsBroughtBackStays)
{
    UnReadBubbleView *view = dot({});
    QWindow *surface = window->windowHandle();
    const QPoint home(162, 312);
    QTest::mousePress(surface, Qt::LeftButton, {}, home);
    for (const int away : {20, 50, 74, 120, 30})
        QTest::mouseMove(surface, home + QPoint(away, 0));
    QTest::mouseRelease(surface, Qt::LeftButton, {}, home + QPoint(30, 0));
    EXPECT_TRUE(view->isVisible());
}

TEST_F(UnReadBubbleViewTest, ABridgeHoldsIt)
{
    dot({.bubbleWidth = 40, .bubbleLabel = "12"});
    QWindow *surface = window->windowHandle();
    QTest::mousePress(surface, Qt::LeftButton, {}, {170, 320});
    for (int away = 10; away <= 80; away += 10)
        QTest::mouseMove(surface, QPoint(170 + away, 320 - away / 2));
    savePicture(*window, "home-bubble");
    const auto halfway = [this] { return window->grab().toImage().pixelColor(210, 300); };
    EXPECT_EQ(halfway(), Bubble().bubbleColor);
    QTest::mouseRelease(surface, Qt::LeftButton, {}, {250, 280});
    EXPECT_NE(halfway(), Bubble().bubbleColor);
}

}
