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

#include <QApplication>
#include <QIcon>
#include <QMoveEvent>
#include <QPointer>

#include <algorithm>

namespace {

constexpr int iconSide = 128;

QPointer<Window> keyWindow;

}

Window::Window(QSize size) : PhoneWindow(size), stage(nullptr), keys(nullptr)
{
    theme::apply();
    keyWindow = this;
    stage = new QWidget(this);
    stage->setAutoFillBackground(true); // what a call lays behind it is not painted, and so not taken for seen
    keys = new Keyboard(this);
    new StrayPresses(this);
    setWindowTitle("Tovani");
    setWindowIcon(pictures::named("app_icon", {iconSide, iconSide}));
    stage->resize(size);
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
            stage->lower();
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
    if (!screen->presenter()) // over everything, as a call
        closeDialogs();
    Slide::play(
        *stage, Slide::Way::Rise, animated,
        [=, this] {
            ViewController *below = top();
            screens.append(screen);
            if (isHeld())
                stage->raise(); // above the overlays that are open, which wait until the call is over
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
            if (!isHeld())
                stage->lower();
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

void Window::closeDialogs()
{
    QWidget *dialog = QApplication::activeModalWidget();
    if (!dialog)
        return;
    if (QWidget *menu = QApplication::activePopupWidget()) {
        menu->close();
        QMetaObject::invokeMethod(qApp, closeDialogs, Qt::QueuedConnection);
        return;
    }
    connect(dialog, &QObject::destroyed, qApp, closeDialogs, Qt::QueuedConnection);
    dialog->close();
}

void Window::leadElsewhere()
{
    closeDialogs();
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
    const auto waitWithItsScreen = [=, this, owner = QPointer(owner)] {
        ViewController *screen = screenOf(owner);
        if (!screen || !screen->isLeftBehind() || view->isHidden() || view->parentWidget() != this)
            return;
        putOverlay(view, screen);
        const auto comeBack = [=, this] {
            if (!view->isHidden()) // closed meanwhile
                putOverlay(view, this);
        };
        connect(screen, &ViewController::seen, view, comeBack, Qt::SingleShotConnection);
    };
    connect(this, &Window::ledElsewhere, view, waitWithItsScreen);
    putOverlay(view, this);
    // It may come late, when a notice has led away, or a call covers everything, also what no screen tells.
    waitWithItsScreen();
    if (isHeld() && view->parentWidget() == this && placeOf(screenOf(owner), {top()}) < 0) {
        view->stackUnder(stage);
        keys->settle();
    }
}

void Window::putOverlay(QWidget *view, QWidget *place)
{
    view->setParent(place);
    cover(view);
    view->show();
    view->raise();
    keys->settle();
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
