#include "platform/ui/screens/Keyboard.h"

#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/screens/Slide.h"
#include "platform/ui/screens/ViewController.h"
#include "platform/ui/screens/Window.h"
#include "platform/ui/scrolling/Scroller.h"

#include <QApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QTimer>
#include <QWindow>

#include <algorithm>
#include <functional>

namespace {

constexpr int lineHeight = 16; // views whose middles are nearer than this stand in one line

bool isCover(const QObject *layer, const QRect &place)
{
    const auto *view = qobject_cast<const QWidget *>(layer);
    return view && !view->isHidden() && !view->isWindow() && !view->testAttribute(Qt::WA_TransparentForMouseEvents)
        && !qobject_cast<const Slide *>(view) // what it shows has changed already
        && view->geometry().contains(place);
}

bool isCovered(const QWidget *view)
{
    for (; !view->isWindow(); view = view->parentWidget()) {
        const QRect place = view->geometry() & view->parentWidget()->rect();
        const QObjectList &layers = view->parentWidget()->children(); // from the bottom to the top
        if (std::any_of(layers.begin() + layers.indexOf(view) + 1, layers.end(),
                        [&](const QObject *layer) { return isCover(layer, place); }))
            return true;
    }
    return false;
}

// Hidden, switched off, or on its way out.
bool isGone(const QWidget *view)
{
    bool isGone = !view->isEnabled();
    for (; !isGone && !view->isWindow(); view = view->parentWidget())
        isGone = view->isHidden() || view->testAttribute(Qt::WA_TransparentForMouseEvents);
    return isGone;
}

// On a page beside the one that is shown. What lies above or below is scrolled to.
bool isBeside(const QWidget &view, const Window &window)
{
    const int left = view.mapTo(&window, QPoint()).x();
    return left > window.phone().right() || left + view.width() <= window.phone().left();
}

bool isInReach(const QWidget &view, const Window &window)
{
    return !isGone(&view) && !isCovered(&view) && !isBeside(view, window);
}

// A list comes before what is in its marked row.
QPoint placeInReading(const QWidget &view)
{
    return qobject_cast<const Scroller *>(&view) ? view.inputMethodQuery(Qt::ImCursorRectangle).toRect().topLeft()
                                                 : view.rect().center();
}

// Where the Tab key stops, in the order of reading.
QList<QWidget *> stopsIn(const Window &window)
{
    QList<QWidget *> stops = window.findChildren<QWidget *>();
    stops.removeIf([&](const QWidget *view) {
        return !(view->focusPolicy() & Qt::TabFocus) || view->focusProxy() || !isInReach(*view, window);
    });
    std::ranges::stable_sort(stops, {}, [&](const QWidget *view) {
        const QPoint at = view->mapTo(&window, placeInReading(*view));
        return std::pair(at.y() / lineHeight, at.x());
    });
    return stops;
}

void lead(const Window &window, const QWidget *ended, bool next)
{
    const QList<QWidget *> stops = stopsIn(window);
    if (stops.isEmpty())
        return;
    const QWidget *from = window.focusWidget();
    const qsizetype now = stops.contains(from) ? stops.indexOf(from) : stops.indexOf(ended);
    // A screen that has the keys itself stands between the bar above it and what is in it.
    const auto within =
        std::ranges::find_if(stops, [from](const QWidget *view) { return from && from->isAncestorOf(view); });
    const qsizetype after = now < 0 ? within - stops.begin() : now + 1, before = now < 0 ? after - 1 : now - 1;
    QWidget *stop = stops[(next ? after : before + stops.size()) % stops.size()];
    stop->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    for (QWidget *around = stop->parentWidget(); around; around = around->parentWidget())
        if (auto *scroller = qobject_cast<Scroller *>(around))
            scroller->reveal(*stop);
}

}

Keyboard::Keyboard(Window *keyed) : QObject(keyed), window(keyed)
{
    qApp->installEventFilter(this);
    // A field that ends the typing leaves the keys to its screen; later, for it may be going with all that is around
    // it.
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget *before, const QWidget *now) {
        if (!before || now || !window->isActiveWindow())
            return;
        ended = before;
        QTimer::singleShot(0, this, [this] {
            if (window->isActiveWindow() && !QApplication::focusWidget())
                settle();
        });
    });
}

// A hint only holds the keys back: the cursor waits where it is.
QWidget *Keyboard::front() const
{
    const QObjectList &layers = window->children();
    const auto layer = std::find_if(layers.rbegin(), layers.rend(), [this](const QObject *view) {
        return isCover(view, window->phone()) && !qobject_cast<const HintPanel *>(view);
    });
    QWidget *front = layer == layers.rend() ? window : static_cast<QWidget *>(*layer);
    if (!front->isAncestorOf(window->top()))
        return front;
    front = window->top();
    for (ViewController *inner : front->findChildren<ViewController *>())
        if (inner->isOnScreen())
            front = inner;
    return front;
}

void Keyboard::settle()
{
    QWidget *view = front(), *last = view->focusWidget();
    (last && !isGone(last) ? last : view)->setFocus(Qt::ActiveWindowFocusReason);
}

void Keyboard::moveOn(bool next)
{
    if (const QWidget *now = window->focusWidget(); now && isGone(now))
        settle();
    else
        lead(*window, ended, next);
}

void Keyboard::scroll(QKeyEvent *event) const
{
    QList<Scroller *> scrollers = front()->findChildren<Scroller *>();
    scrollers.removeIf([this](const Scroller *view) { return !isInReach(*view, *window); });
    std::ranges::stable_sort(scrollers, std::greater(),
                             [](const Scroller *view) { return view->width() * view->height(); });
    event->setAccepted(
        std::ranges::any_of(scrollers, [event](Scroller *view) { return view->scrollByKey(event->key()); }));
}

bool Keyboard::areScreensCovered() const { return isCovered(window->top()) || QApplication::activeModalWidget(); }

bool Keyboard::eventFilter(QObject *receiver, QEvent *event)
{
    const QEvent::Type type = event->type();
    // Else Qt would choose a button when the view that had the keys has gone meanwhile.
    if (receiver == window && type == QEvent::WindowActivate)
        if (const QWidget *now = window->focusWidget(); !now || isGone(now))
            settle();
    if (receiver == window->windowHandle()) {
        if (type == QEvent::MouseButtonPress)
            endComposition();
        // Web pages and the scratch paper take a finger as such. Elsewhere Qt makes a press of the mouse of it before
        // the timer fires.
        if (const auto *touch = dynamic_cast<QTouchEvent *>(event);
            touch && touch->touchPointStates() & QEventPoint::Pressed)
            QTimer::singleShot(0, this, &Keyboard::endComposition);
    }
    if (type != QEvent::KeyPress && type != QEvent::KeyRelease && type != QEvent::InputMethod)
        return false;
    auto *view = qobject_cast<QWidget *>(receiver);
    if (!view || view->window() != window)
        return false;
    if (type == QEvent::InputMethod)
        return !mayCompose(*view, static_cast<QInputMethodEvent &>(*event));
    if (isGone(view)) {
        handOn(event);
        return true;
    }
    // The Tab key leads out from under a cover.
    const int key = static_cast<QKeyEvent *>(event)->key();
    return key != Qt::Key_Tab && key != Qt::Key_Backtab && isCovered(view);
}

// Some input methods hand over what they compose when they are asked to commit it, others when they are reset.
void Keyboard::endComposition()
{
    QGuiApplication::inputMethod()->commit();
    QGuiApplication::inputMethod()->reset();
}

// What has begun ends even when something has come between.
bool Keyboard::mayCompose(QWidget &view, const QInputMethodEvent &event)
{
    if (composing != &view && (isGone(&view) || isCovered(&view)))
        return false;
    composing = event.preeditString().isEmpty() ? nullptr : &view;
    return true;
}

// What the student types while something leaves is meant for what comes to the front.
void Keyboard::handOn(QEvent *event)
{
    settle();
    if (QWidget *now = window->focusWidget(); now && !isGone(now))
        QCoreApplication::sendEvent(now, event);
}
