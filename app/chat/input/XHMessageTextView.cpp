/*
 * Adapts a text area to the input bar. It sorts keys into those that send, those that write and
 * the rest, and reports a touch before a key or a composition changes the text, so the bar can
 * return to its text mode first.
 */
#include "app/chat/input/XHMessageTextView.h"

#include <QKeyEvent>
#include <QTextBlock>

namespace {

constexpr int highest = 200;

}

XHMessageTextView::XHMessageTextView(const QString &placeholder, QWidget *parent) : TextArea(placeholder, parent)
{
    setStyleSheet("QPlainTextEdit { border: 1px solid #cccccc; border-radius: 6px; padding: 2px; background: white }");
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

int XHMessageTextView::wantedHeight() const
{
    // With a line spacing of 20, three lines want 36 + 40 = 76, and ten want 216 but get 200.
    return std::min(lowest + (lineCount() - 1) * fontMetrics().lineSpacing(), highest);
}

void XHMessageTextView::keyPressEvent(QKeyEvent *event)
{
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Arrows and lone modifiers carry no text. Escape does carry some, but writes nothing.
    if (!event->text().isEmpty() && event->key() != Qt::Key_Escape)
        emit touched();
    if (!isReturn || event->modifiers().testFlag(Qt::ShiftModifier))
        TextArea::keyPressEvent(event);
    else if (textCursor().block().layout()->preeditAreaText().isEmpty())
        emit returnPressed();
}

void XHMessageTextView::inputMethodEvent(QInputMethodEvent *event)
{
    if (!event->preeditString().isEmpty())
        emit touched();
    TextArea::inputMethodEvent(event);
}

// Not at the press: what makes room for the keyboard would move the field away under the finger.
void XHMessageTextView::mouseReleaseEvent(QMouseEvent *event)
{
    TextArea::mouseReleaseEvent(event);
    if (rect().contains(event->position().toPoint())) // else a drag has taken the touch
        emit touched();
}
