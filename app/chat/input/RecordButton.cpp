/*
 * Turns mouse and key events into one kind of touch: press() begins it, moveTo() follows it and
 * release() ends it. The flag held tells whether a touch is open, and the button's down state
 * tells whether it is inside. Mouse events come in through event(), Space and Escape through the
 * key handlers.
 */
#include "app/chat/input/RecordButton.h"

#include "platform/base/Texts.h"
#include "platform/device/Presence.h"

#include <QKeyEvent>

RecordButton::RecordButton(QWidget *parent)
    : Button({}, {.text = theme::text, .fill = theme::white, .border = {0xcc, 0xcc, 0xcc}, .radius = 6}, parent)
{
    // A key that is held down repeats, and not every release that is part of that is told as such.
    keyUp.setSingleShot(true);
    // A release of Space counts only when no press follows within 100 ms; keyPressEvent() stops
    // the timer if one does.
    keyUp.setInterval(100);
    connect(&keyUp, &QTimer::timeout, this, [this] { release(true); });
    // A lock need not take the window's focus, nor tell it of the finger's release.
    connect(&Presence::instance(), &Presence::seenChanged, this, [this] { release(false); });
    letGo();
}

void RecordButton::letGo()
{
    held = false;
    setInside(false);
}

bool RecordButton::event(QEvent *event)
{
    const auto *mouse = dynamic_cast<QMouseEvent *>(event);
    // The finger may stray by theme::gap beyond each edge and still count as inside.
    const bool inside =
        mouse && rect().adjusted(-theme::gap, -theme::gap, theme::gap, theme::gap).contains(mouse->pos());
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        if (mouse->button() == Qt::LeftButton && isEnabled())
            press();
        return true;
    case QEvent::MouseMove: moveTo(inside); return true;
    case QEvent::MouseButtonRelease:
        if (mouse->button() == Qt::LeftButton)
            release(inside);
        return true;
    case QEvent::Hide:
    case QEvent::FocusOut:
    case QEvent::EnabledChange:
    // Without an open touch release() does nothing, so these events may come at any time and in
    // any number.
    case QEvent::WindowDeactivate: release(false); [[fallthrough]];
    default: return Button::event(event);
    }
}

void RecordButton::keyPressEvent(QKeyEvent *event)
{
    const bool isSpace = event->key() == Qt::Key_Space;
    if (isSpace && keyUp.isActive())
        keyUp.stop();
    else if (isSpace && !event->isAutoRepeat())
        press();
    else if (event->key() == Qt::Key_Escape && held)
        release(false);
    else
        event->setAccepted(isSpace);
}

void RecordButton::keyReleaseEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Space && !event->isAutoRepeat())
        keyUp.start();
}

void RecordButton::press()
{
    // A touch that is still open ends as outside first, so that each touchDown is matched before
    // the next one.
    release(false);
    held = true;
    setInside(true);
    emit touchDown();
}

void RecordButton::moveTo(bool inside)
{
    if (!held || inside == isDown())
        return;
    setInside(inside);
    emit dragged(inside);
}

void RecordButton::release(bool inside)
{
    if (!held)
        return;
    // The touch is closed before the signal, so a receiver that hides the button or calls letGo()
    // causes no second touchUp.
    letGo();
    emit touchUp(inside);
}

void RecordButton::setInside(bool inside)
{
    setDown(inside);
    setText(::text(inside ? "message.toolBar.record.send" : "message.toolBar.record.touch"));
}
