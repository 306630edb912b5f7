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

#include <QExposeEvent>
#include <QGuiApplication>
#include <QIcon>
#include <QMoveEvent>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QTimer>
#include <QWindow>

#include <algorithm>

namespace {

constexpr int iconSide = 128;
constexpr QSize smallest(320, 400); // a small desktop that is scaled has no room for more
constexpr QSize smallestOnItsSide(568, 320);
constexpr QSize middling(375, 667);
constexpr auto answerTime = std::chrono::milliseconds(250);
constexpr int titleBar = 40; // the most that desktops add above a window

// Beyond these a layout that scales each axis by itself looks stretched.
constexpr QSize largest(480, 1040);
constexpr double flattest = 0.75; // the shorter side by the longer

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
    answer.setSingleShot(true);
    answer.callOnTimeout(this, &Window::lookAtAnswer);
    resize(size);
    stage->resize(size);
    followScale();
}

QSize Window::usualSize()
{
    const int height =
        std::min(middling.height(), QGuiApplication::primaryScreen()->availableSize().height() - titleBar);
    return {std::max(smallest.width(), middling.width() * height / middling.height()), height};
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
    cover(view);
    view->show();
    view->raise();
    keys->settle();
}

QRect Window::phone() const { return phoneFor(landscape); }

QRect Window::phoneFor(bool onItsSide) const
{
    const QSize most = onItsSide
        ? QSize(width(), int(width() * flattest))
        : QSize(std::clamp(int(height() * flattest), smallest.width(), largest.width()), largest.height());
    QRect phone({}, size().boundedTo(most));
    phone.moveCenter(rect().center());
    return phone;
}

// One that an upright phone fills, and one that has turned with it, whatever became of its size since.
bool Window::turnsAlong() const
{
    return (hasTurned || phoneFor(false) == rect()) && !isMaximized() && !isFullScreen();
}

void Window::setLandscape(bool wanted)
{
    if (wanted == landscape)
        return;
    landscape = wanted;
    if (turnsAlong())
        takeSize();
    arrange();
}

// That of a window which turns with the phone.
QSize Window::sizeFor(bool onItsSide) const
{
    return onItsSide ? portraitSize.transposed().expandedTo(smallestOnItsSide) : portraitSize;
}

// A desktop that has tiled or maximised the window gives it its old size back, or only the height; the phone may have
// turned meanwhile.
bool Window::isLeftBehind() const
{
    return landscape ? !hasTurned && size() == portraitSize : hasTurned && height() == sizeFor(true).height();
}

// Asks the desktop, which says nothing when it refuses, as for a window that is tiled to a side: a widget would take
// the size for granted.
void Window::takeSize()
{
    setMinimumSize(0, 0); // that of the other way round would squeeze it
    const QSize wanted = sizeFor(landscape);
    if (!windowHandle())
        return resize(wanted);
    // At the right edge it had no room on its side, unless the student has moved it there.
    const int x = windowHandle()->x();
    if (!hasTurned)
        portraitLeft = x;
    else if (frameGeometry().right() == screen()->availableGeometry().right())
        windowHandle()->setX(std::max(x, std::min(portraitLeft, x + width() - wanted.width())));
    windowHandle()->resize(wanted);
    answer.start(answerTime);
}

// Qt tells of no refusal, and has shown only what lies within the wanted size meanwhile. There is no answer while the
// student drags the window, as out of its tile: it can turn only when he lets go of it.
void Window::lookAtAnswer()
{
    if (windowHandle()->size() != size())
        return takeSize();
    QExposeEvent whole(rect());
    QCoreApplication::sendEvent(windowHandle(), &whole);
}

// At another scale a desktop leaves the window its pixels, and with them half or double its size.
void Window::followScale()
{
    connect(QGuiApplication::primaryScreen(), &QScreen::geometryChanged, this,
            [this, scale = devicePixelRatioF()]() mutable {
                if (scale == devicePixelRatioF())
                    return;
                scale = devicePixelRatioF();
                if (!turnsAlong())
                    return;
                resize(size() + QSize(0, 1)); // by its old count it may have the next one already, and do nothing
                portraitSize = usualSize();
                takeSize();
            });
}

void Window::keyPressEvent(QKeyEvent *event) { keys->scroll(event); }

bool Window::focusNextPrevChild(bool next)
{
    keys->moveOn(next);
    return true;
}

void Window::arrange()
{
    stage->setGeometry(phone());
    for (ViewController *screen : screens)
        screen->resize(stage->size());
    Placement::updateAll();
    // Else Qt tells input methods only of a field that has moved within its parent.
    if (QWidget *field = focusWidget()) {
        QMoveEvent moved(field->pos(), field->pos());
        QCoreApplication::sendEvent(field, &moved);
    }
    emit resized();
}

// With each step of a drag the desktop repeats the old size, which looks like a refusal: it is asked anew.
void Window::moveEvent(QMoveEvent *)
{
    if (isLeftBehind())
        takeSize();
}

void Window::resizeEvent(QResizeEvent *)
{
    // One that is maximised upwards keeps its height: it turns by its width alone, and wholly back only afterwards.
    // A narrow screen gives it no more than its own width.
    const bool isWide =
        width() == sizeFor(true).width() || frameGeometry().width() == screen()->availableGeometry().width();
    if (landscape ? answer.isActive() && isWide : size() == portraitSize)
        hasTurned = landscape;
    if (!hasTurned && turnsAlong())
        portraitSize = size();
    setMinimumSize((hasTurned ? smallestOnItsSide : smallest).boundedTo(size()).boundedTo(sizeFor(landscape)));
    arrange();
    if (isLeftBehind())
        QTimer::singleShot(0, this, &Window::takeSize); // after it was painted as it is
}

void Window::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), theme::lightGrayCustom); }
