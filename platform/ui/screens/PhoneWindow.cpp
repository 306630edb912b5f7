#include "platform/ui/screens/PhoneWindow.h"

#include "platform/ui/Theme.h"

#include <QExposeEvent>
#include <QGuiApplication>
#include <QPainter>
#include <QScreen>
#include <QWindow>

#include <algorithm>

namespace {

constexpr QSize smallest(320, 400); // a small desktop that is scaled has no room for more
constexpr QSize smallestOnItsSide(568, 320);
constexpr QSize middling(375, 667);
constexpr auto answerTime = std::chrono::milliseconds(250);
constexpr int titleBar = 40; // the most that desktops add above a window

// Beyond these a layout that scales each axis by itself looks stretched.
constexpr QSize largest(480, 1040);
constexpr double flattest = 0.75; // the shorter side by the longer

QSize usualSizeOn(const QScreen *screen)
{
    const int height = std::min(middling.height(), screen->availableSize().height() - titleBar);
    return {std::max(smallest.width(), middling.width() * height / middling.height()), height};
}

bool holds(QSize size, QSize least) { return size == size.expandedTo(least); }

}

PhoneWindow::PhoneWindow(QSize size) : upright({}, size)
{
    answer.setSingleShot(true);
    answer.callOnTimeout(this, &PhoneWindow::lookAtAnswer);
    rest.setSingleShot(true);
    rest.callOnTimeout(this, &PhoneWindow::catchUp);
    resize(size);
    watchScreens();
}

QSize PhoneWindow::usualSize()
{
    const QScreen *opensHere = QGuiApplication::screenAt(QCursor::pos()); // as desktops do it
    return usualSizeOn(opensHere ? opensHere : QGuiApplication::primaryScreen());
}

QRect PhoneWindow::phone() const { return phoneFor(landscape); }

QRect PhoneWindow::phoneFor(bool onItsSide) const
{
    const QSize most = onItsSide
        ? QSize(width(), int(width() * flattest))
        : QSize(std::clamp(int(height() * flattest), smallest.width(), largest.width()), largest.height());
    QRect phone({}, size().boundedTo(most));
    phone.moveCenter(rect().center());
    return phone;
}

// As wide as an upright phone in it; a screen can be higher than any phone.
bool PhoneWindow::isUpright() const { return phoneFor(false).width() == width(); }

// One that an upright phone fills, and one that has turned with it, whatever became of its size since.
bool PhoneWindow::turnsAlong() const { return (hasTurned || isUpright()) && !isMaximized() && !isFullScreen(); }

void PhoneWindow::setLandscape(bool wanted)
{
    wantsLandscape = wanted;
    // Qt shows a minimised window that takes another size, and who has left a class so wants to see something else.
    if (wanted == landscape || (!wanted && isMinimized()))
        return;
    landscape = wanted;
    if (turnsAlong() || isLeftBehind())
        takeSize();
    arrange();
}

// That of a window which turns with the phone.
QSize PhoneWindow::sizeFor(bool onItsSide) const
{
    return onItsSide ? upright.size().transposed().expandedTo(smallestOnItsSide) : upright.size();
}

// What it wants is never too small.
QSize PhoneWindow::least() const
{
    return (landscape && hasTurned ? smallestOnItsSide : smallest).boundedTo(sizeFor(landscape));
}

// A desktop gives the window an old size back, or only the height, when it is tiled or maximised no longer, or when a
// screen comes or goes; the phone may have turned meanwhile.
bool PhoneWindow::isLeftBehind() const
{
    if (!holds(size(), least())) // it was tiled or maximised at another scale
        return true;
    if (landscape)
        return isUpright();
    const QSize onItsSide = sizeFor(true);
    const bool isAsLow = height() <= std::max(onItsSide.height(), smallest.height());
    return !isUpright() && isAsLow && (hasTurned || width() == onItsSide.width());
}

void PhoneWindow::catchUp()
{
    if (isLeftBehind())
        takeSize();
}

// Asks the desktop, which says nothing when it refuses, as for a window that is tiled to a side: a widget would take
// the size for granted.
void PhoneWindow::takeSize()
{
    if (isUpright() && holds(size(), smallest.boundedTo(upright.size())))
        upright = geometry();
    const QSize wanted = sizeFor(landscape);
    setMinimumSize(least().boundedTo(size()));
    if (!windowHandle())
        return resize(wanted);
    // At the right edge it had no room on its side, unless the student has moved it there.
    const int x = windowHandle()->x();
    if (!landscape && frameGeometry().right() == screen()->availableGeometry().right())
        windowHandle()->setX(std::max(x, std::min(upright.x(), x + width() - wanted.width())));
    windowHandle()->resize(wanted);
    answer.start(answerTime);
}

// Qt tells of no refusal, and has shown only what lies within the wanted size meanwhile. There is no answer while the
// student drags the window, as out of its tile: it can turn only when he lets go of it.
void PhoneWindow::lookAtAnswer()
{
    if (windowHandle()->size() != size())
        return takeSize();
    QExposeEvent whole(rect());
    QCoreApplication::sendEvent(windowHandle(), &whole);
}

// Also those that come later: the one that the window is on may be pulled out.
void PhoneWindow::watchScreens()
{
    const auto watch = [this](QScreen *screen) {
        // Queued, as the window's own screen may be the last to hear of another scale.
        connect(screen, &QScreen::geometryChanged, this, &PhoneWindow::followScale, Qt::QueuedConnection);
    };
    std::ranges::for_each(QGuiApplication::screens(), watch);
    connect(qGuiApp, &QGuiApplication::screenAdded, this, watch);
}

// At another scale a desktop leaves the window its pixels, and with them half or double its size. Qt doesn't tell.
void PhoneWindow::followScale()
{
    if (scale == devicePixelRatioF() || !windowHandle() || isMinimized())
        return;
    // A lower screen may have taken some of its height already: then its width tells that a phone filled it.
    const double widthBefore = windowHandle()->width() * devicePixelRatioF() / scale;
    const bool takesUsualSize = (hasTurned || widthBefore <= largest.width()) && !isMaximized() && !isFullScreen();
    scale = devicePixelRatioF();
    upright.setSize(usualSizeOn(screen()));
    QResizeEvent kept(windowHandle()->size(), size());
    QCoreApplication::sendEvent(windowHandle(), &kept);
    if (!takesUsualSize)
        return;
    answer.start(answerTime);
    resize(sizeFor(landscape)); // Qt takes it for the size before, by that count, and would not tell of it either
}

void PhoneWindow::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::WindowStateChange) {
        followScale();
        setLandscape(wantsLandscape);
    }
    QWidget::changeEvent(event);
}

// With each step of a drag the desktop repeats the old size, which looks like a refusal: it is asked anew.
void PhoneWindow::moveEvent(QMoveEvent *) { catchUp(); }

void PhoneWindow::resizeEvent(QResizeEvent *)
{
    // One that is maximised upwards turns by its width alone, and will have its height on its side again. A narrow
    // screen gives it no more than its own width.
    const QSize room = screen()->availableGeometry().size();
    const bool isWide = width() == sizeFor(true).width() || frameGeometry().width() == room.width();
    if (landscape)
        hasTurned = !isUpright() && (hasTurned || (answer.isActive() && isWide));
    else if (isUpright() && frameGeometry().height() < room.height())
        hasTurned = false;
    setMinimumSize(least().boundedTo(size()));
    arrange();
    // After it was painted as it is. While the student holds its border, GNOME answers each wish with yet another size.
    rest.start(answer.isActive() ? answerTime : std::chrono::milliseconds(0));
}

void PhoneWindow::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), theme::lightGrayCustom); }
