#include "platform/ui/screens/NavigationController.h"

#include "platform/ui/Drag.h"
#include "platform/ui/screens/NavigationBar.h"
#include "platform/ui/screens/TabBarController.h"

namespace {

constexpr int backEdge = 24; // where a drag that goes back may start
constexpr double fling = 400;

}

NavigationController::NavigationController(ViewController *root, QWidget *parent)
    : ViewController(parent), bar(new NavigationBar(this))
{
    followBackDrag();
    replace({root});
}

// Screens with a maker of their own outlive the stack.
NavigationController::~NavigationController()
{
    for (ViewController *screen : std::exchange(stack, {}))
        screen->leave();
}

void NavigationController::push(ViewController *screen, bool animated)
{
    change(Slide::Way::Push, animated,
           [screen](const Stack &now) { return now.contains(screen) ? now : now + Stack{screen}; });
}

void NavigationController::pop(bool animated)
{
    change(Slide::Way::Pop, animated,
           [](const Stack &now) { return now.first(std::max<qsizetype>(1, now.size() - 1)); });
}

void NavigationController::popToRoot(bool animated) { popTo(stack.first(), animated); }

void NavigationController::popTo(ViewController *screen, bool animated)
{
    change(Slide::Way::Pop, animated,
           [screen](const Stack &now) { return now.contains(screen) ? now.first(now.indexOf(screen) + 1) : now; });
}

void NavigationController::setScreens(const QList<ViewController *> &screens, bool animated)
{
    const bool back = !screens.isEmpty() && stack.contains(screens.last());
    // A drag back that was about to settle takes its screen away before this can happen.
    const auto next = [screens, before = stack](const Stack &now) {
        Stack wanted = screens;
        wanted.removeIf([&](ViewController *screen) { return before.contains(screen) && !now.contains(screen); });
        return wanted.isEmpty() ? now : wanted;
    };
    change(back ? Slide::Way::Pop : Slide::Way::Push, animated, next);
}

void NavigationController::change(Slide::Way way, bool animated, const std::function<Stack(const Stack &)> &next)
{
    const bool moves = next(stack) != stack;
    // The slide plays on the tabs, which may outlive this stack.
    const QPointer self(this);
    Slide::play(
        stage(), way, animated && moves && isOnScreen(),
        [=, this] {
            if (self && next(stack) != stack)
                replace(next(stack));
        },
        [self] {
            if (self)
                self->top()->appeared();
        });
}

void NavigationController::replace(const Stack &screens)
{
    const Stack before = std::exchange(stack, screens);
    for (ViewController *screen : before) {
        if (screens.contains(screen))
            continue;
        disconnect(screen, &ViewController::barChanged, this, nullptr);
        screen->leave();
    }
    if (!before.isEmpty() && before.last() != top())
        before.last()->disappear();
    for (ViewController *screen : screens) {
        if (before.contains(screen))
            continue;
        screen->enter(this);
        screen->hide();
        connect(screen, &ViewController::barChanged, this, [=, this] {
            if (screen == top())
                arrange(screen);
        });
    }
    arrange(top());
    if (isOnScreen())
        top()->appear();
}

void NavigationController::arrange(ViewController *screen)
{
    const NavigationItem &item = screen->navigationItem();
    if (TabBarController *tabs = this->tabs())
        tabs->arrange();
    bar->showItem(item, {.picture = "nav_back", .tapped = [this] { pop(); }}, canGoBack(screen));
    bar->setVisible(!item.barHidden);
    const int top = item.barHidden ? 0 : NavigationBar::barHeight;
    bar->setGeometry(0, 0, width(), NavigationBar::barHeight);
    screen->setGeometry(0, top, width(), height() - top);
    for (ViewController *other : stack)
        if (other != screen)
            other->hide();
}

bool NavigationController::canGoBack(const ViewController *screen) const { return screen != stack.first(); }

bool NavigationController::hidesTabBar() const
{
    return std::any_of(stack.begin(), stack.end(),
                       [](const auto *screen) { return screen->navigationItem().hidesTabBar; });
}

QWidget &NavigationController::stage()
{
    TabBarController *tabs = this->tabs();
    return tabs ? *static_cast<QWidget *>(tabs) : *this;
}

void NavigationController::followBackDrag()
{
    auto *drag = new Drag(this, Drag::Axis::Horizontal);
    drag->mayBegin = [this](QPoint start, QPoint offset) {
        const NavigationItem &item = top()->navigationItem();
        return start.x() < backEdge && offset.x() > 0 && canGoBack(top()) && !item.left && !item.backHidden;
    };
    connect(drag, &Drag::began, this, [this] {
        // The screen below is only looked at: nothing tells it that it appears before the finger has decided. The one
        // that may leave steps aside for it; hidden, it would lose the keys.
        const QPixmap now = stage().grab();
        ViewController *current = stack.takeLast();
        current->move(width(), 0);
        arrange(top());
        top()->show();
        const QPixmap below = stage().grab();
        stack.append(current);
        arrange(current);
        backDrag = new Slide(stage(), Slide::Way::Pop, now, below);
    });
    connect(drag, &Drag::moved, this, [this](QPoint offset) {
        if (backDrag)
            backDrag->advance(std::clamp(double(offset.x()) / width(), 0.0, 1.0));
    });
    connect(drag, &Drag::ended, this, [this](QPointF velocity) {
        if (!backDrag)
            return;
        const bool leaves = velocity.x() > fling || (velocity.x() > -fling && backDrag->position() > 0.5);
        backDrag->settle(leaves ? 1 : 0, [leaves, screen = QPointer(top())] {
            if (leaves && screen && screen->isOnScreen())
                screen->navigation()->pop(false);
        });
    });
}

void NavigationController::viewWillAppear()
{
    arrange(top());
    top()->appear();
}

void NavigationController::viewDidAppear() { top()->appeared(); }

void NavigationController::viewWillDisappear() { top()->disappear(); }

void NavigationController::resizeEvent(QResizeEvent *) { arrange(top()); }
