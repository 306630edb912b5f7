#include "platform/ui/screens/Window.h"

#include "platform/ui/Placement.h"
#include "platform/ui/Theme.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Keyboard.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Owner.h"
#include "platform/ui/screens/Slide.h"
#include "platform/ui/screens/StrayPresses.h"
#include "platform/ui/screens/ViewController.h"

#include <QGuiApplication>
#include <QIcon>
#include <QPointer>
#include <QScreen>
#include <QTimer>

#include <algorithm>

namespace {

constexpr int iconSide = 128;
constexpr QSize smallest(320, 400); // a small desktop that is scaled has no room for more
constexpr QSize smallestOnItsSide(568, 320);
constexpr QSize phone(375, 667);
constexpr int titleBar = 40;             // the most that desktops add above a window
constexpr QSize largestPhone(480, 1040); // beyond this a layout that scales each axis by itself looks stretched

QPointer<Window> keyWindow;

// Where the screen is, or the one that it stands in; -1 when that is elsewhere.
qsizetype placeOf(const ViewController *screen, const QList<ViewController *> &screens)
{
    const auto own = std::ranges::find_if(
        screens, [screen](const ViewController *each) { return each == screen || each->isAncestorOf(screen); });
    return own == screens.end() ? -1 : own - screens.begin();
}

}

Window::Window(QSize size) : stage(nullptr), keys(nullptr), portraitSize(size)
{
    theme::apply();
    keyWindow = this;
    stage = new QWidget(this);
    stage->setAutoFillBackground(true); // what a call lays behind it is not painted, and so not taken for seen
    keys = new Keyboard(this);
    new StrayPresses(this);
    setWindowTitle("Tovani");
    setWindowIcon(pictures::named("app_icon", {iconSide, iconSide}));
    limitSize();
    resize(size);
    stage->resize(size);
    followScale();
}

QSize Window::usualSize()
{
    const int height = std::min(phone.height(), QGuiApplication::primaryScreen()->availableSize().height() - titleBar);
    return {std::max(smallest.width(), phone.width() * height / phone.height()), height};
}

Window *Window::key() { return keyWindow; }

ViewController *Window::root() const { return screens.value(0); }

ViewController *Window::top() const { return screens.isEmpty() ? nullptr : screens.last(); }

void Window::setRoot(ViewController *screen)
{
    emit rootLeaving();
    setLandscape(false);
    Slide::play(
        *stage, Slide::Way::Rise, false,
        [=, this] {
            for (ViewController *old : std::exchange(screens, {screen}))
                old->leave();
            screen->enter(stage);
            screen->setGeometry(stage->rect());
            screen->appear();
        },
        [screen = QPointer(screen)] {
            if (screen)
                screen->appeared();
        });
}

void Window::present(ViewController *screen, bool animated)
{
    // As a photo that was chosen, and is read only after a call has come.
    if (screen->presenter() && !screen->presenter()->isOnScreen())
        return letWait(screen);
    Slide::play(
        *stage, Slide::Way::Rise, animated,
        [=, this] {
            ViewController *below = top();
            screens.append(screen);
            screen->enter(stage);
            screen->setGeometry(stage->rect());
            if (below)
                below->disappear();
            screen->appear();
            screen->raise();
            if (below)
                below->hide();
        },
        [screen = QPointer(screen)] {
            if (screen)
                screen->appeared();
        });
}

void Window::dismiss(ViewController *screen, bool animated, std::function<void()> done)
{
    if (const qsizetype own = placeOf(screen, *waiting); own >= 0) {
        waiting->takeAt(own)->leave();
        if (done)
            done();
        return;
    }
    Slide::play(
        *stage, Slide::Way::Sink, animated && leavingFor(screen).contains(top()),
        [=, this] {
            const QList<ViewController *> leaving = leavingFor(screen);
            if (leaving.isEmpty())
                return;
            screens.removeIf([&](ViewController *each) { return leaving.contains(each); });
            for (ViewController *old : leaving)
                old->leave();
            top()->appear();
        },
        [this, done] {
            if (top())
                top()->appeared();
            if (done)
                done();
        });
}

// What was presented over the screen, else the presented screen that it is or stands in; nothing when that is the root.
// A call that lies over them all was presented over none.
QList<ViewController *> Window::leavingFor(const ViewController *screen) const
{
    const qsizetype own = placeOf(screen, screens);
    QList<ViewController *> family = screens.mid(own, own < 0 ? 0 : 1);
    for (ViewController *each : screens.mid(own + 1))
        if (each->presenter() && placeOf(each->presenter(), family) >= 0)
            family.append(each);
    if (family.size() > 1 || own == 0)
        family.removeFirst();
    return family;
}

bool Window::isHeld() const { return screens.size() > 1 && !top()->presenter(); }

void Window::leadElsewhere()
{
    // Also below a call, after which the student sees what he was led to.
    const ViewController *presenter = screens.size() > 1 ? screens[1]->presenter() : nullptr;
    QList<ViewController *> leaving;
    if (presenter && !presenter->isVisibleTo(root()))
        std::ranges::copy_if(screens, std::back_inserter(leaving), &ViewController::presenter);
    screens.removeIf([&](ViewController *screen) { return leaving.contains(screen); });
    if (!leaving.isEmpty())
        Slide::play(
            *stage, Slide::Way::Sink, false,
            [=, this] {
                for (ViewController *screen : leaving) {
                    screen->disappear();
                    screen->hide();
                }
                top()->appear();
            },
            [this] { top()->appeared(); });
    for (ViewController *screen : leaving)
        letWait(screen);
    emit ledElsewhere();
}

void Window::letWait(ViewController *screen)
{
    waiting->append(screen);
    const auto comeBack = [=, this] {
        if (waiting->removeOne(screen))
            present(screen, false);
    };
    connect(screen->presenter(), &ViewController::seen, screen, comeBack, Qt::SingleShotConnection);
    // Not dismiss(): the presenter may be going because the whole window is.
    whenOwnerLeaves(screen->presenter(), screen, [screen, waiting = waiting] {
        if (waiting->removeOne(screen))
            screen->leave();
    });
}

void Window::addOverlay(QWidget *view, QObject *owner)
{
    view->setParent(this);
    view->setAttribute(Qt::WA_DeleteOnClose);
    place(view, [this] { return rect(); });
    // Not close(): the owner may be going because the whole window is.
    whenOwnerLeaves(owner, view, [view] {
        view->hide();
        view->deleteLater();
    });
    connect(this, &Window::ledElsewhere, view, [=, this, owner = QPointer(owner)] {
        ViewController *screen = screenOf(owner);
        if (!screen || screen->isOnScreen() || view->isHidden() || view->parentWidget() != this)
            return;
        putOverlay(view, screen);
        const auto comeBack = [=, this] { putOverlay(view, this); };
        connect(screen, &ViewController::seen, view, comeBack, Qt::SingleShotConnection);
    });
    putOverlay(view, this);
}

void Window::putOverlay(QWidget *view, QWidget *place)
{
    view->setParent(place);
    view->show();
    view->raise();
    keys->settle();
}

void Window::setLandscape(bool wanted)
{
    if (wanted == landscape)
        return;
    landscape = wanted;
    if (landscape)
        portraitSize = size();
    takeSize();
    mayComeBackWide = !landscape;
}

// Without limits on the way, as those of one way round would squeeze the size of the other.
void Window::takeSize()
{
    setMinimumSize(0, 0);
    setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    resize(landscape ? portraitSize.transposed() : portraitSize);
    limitSize();
}

void Window::limitSize()
{
    setMinimumSize(landscape ? smallestOnItsSide : smallest);
    setMaximumSize(landscape ? QSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX) : largestPhone);
}

// At another scale a desktop leaves the window its pixels, and with them half or double its size.
void Window::followScale()
{
    connect(QGuiApplication::primaryScreen(), &QScreen::geometryChanged, this,
            [this, scale = devicePixelRatioF()]() mutable {
                if (scale == devicePixelRatioF())
                    return;
                scale = devicePixelRatioF();
                portraitSize = usualSize();
                resize(size() + QSize(0, 1)); // by its old count it may have the next one already, and do nothing
                takeSize();
            });
}

void Window::keyPressEvent(QKeyEvent *event) { keys->scroll(event); }

bool Window::focusNextPrevChild(bool next)
{
    keys->moveOn(next);
    return true;
}

void Window::resizeEvent(QResizeEvent *)
{
    stage->resize(size());
    for (ViewController *screen : screens)
        screen->resize(size());
    Placement::updateAll();
    emit resized();
    if (landscape)
        return;
    if (isMaximized() && size().boundedTo(largestPhone) != size())
        QTimer::singleShot(0, this, &Window::keepShape);
    // A window that was tiled on its side gets the size back that it had there, once it is tiled no longer.
    else if (width() > height() && std::exchange(mayComeBackWide, false))
        QTimer::singleShot(0, this, &Window::takeSize);
}

// Some desktops maximise a window in spite of its largest size. It gets that in their middle, and the next time the
// usual one, as there is nothing left to restore.
void Window::keepShape()
{
    if (landscape || !isMaximized())
        return;
    const QSize whole = size().boundedTo(largestPhone);
    QRect phone({}, normalGeometry().size() == whole ? usualSize() : whole);
    phone.moveCenter(geometry().center());
    setWindowState(windowState() & ~Qt::WindowMaximized);
    setGeometry(phone);
}
