/*
 * Puts a gate before the text of a plain editor and lets a finger scroll it. Keys, input methods
 * and pasted text arrive by three separate handlers, and each asks accepts, if one is set, before
 * the base class or the document gets the text. What does get in comes back as edited(), except
 * while setText() is at work. Scrolling counts in broken lines, which lineCount() adds up.
 */
#include "platform/ui/controls/TextArea.h"

#include "platform/ui/Drag.h"
#include "platform/ui/Theme.h"

#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QTextBlock>

TextArea::TextArea(QWidget *parent) : TextArea({}, parent) {}

TextArea::TextArea(const QString &placeholder, QWidget *parent) : QPlainTextEdit(parent)
{
    setPlaceholderText(placeholder);
    setFont(theme::font(theme::body));
    setTabChangesFocus(true);
    setContextMenuPolicy(Qt::NoContextMenu);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    setStyleSheet(QString("QPlainTextEdit { border: 1px solid %1; border-radius: %2px; background: white; "
                          "padding: 4px; } QPlainTextEdit:focus { border-color: %3; }")
                      .arg(theme::line.name())
                      .arg(theme::radius)
                      .arg(theme::accent.name()));
    connect(this, &QPlainTextEdit::textChanged, this, [this] {
        // setPlainText() emits textChanged before it returns, so the flag tells the program's
        // changes from those of the user.
        if (!settingText)
            emit edited(text());
    });
    followFinger();
}

// By whole lines, as Qt does, which would go on until the last one has left.
void TextArea::followFinger()
{
    viewport()->ungrabGesture(Qt::PanGesture); // by which two fingers would scroll too
    viewport()->setAttribute(Qt::WA_AcceptTouchEvents, false);
    auto *finger = new Drag(viewport(), Drag::Axis::Vertical);
    QScrollBar *top = verticalScrollBar();
    // The highest first line that still fills the view: 20 lines in a viewport 100 high, at 20 a
    // line, give 20 - 5 = 15.
    const auto last = [this] { return lineCount() - viewport()->height() / fontMetrics().lineSpacing(); };
    // A finger moving down needs lines above the view, one moving up needs lines below it;
    // otherwise the drag may not begin.
    finger->mayBegin = [=](QPoint, QPoint offset) { return offset.y() > 0 ? top->value() > 0 : top->value() < last(); };
    connect(finger, &Drag::began, this, [=, this] { grabbed = top->value(); });
    connect(finger, &Drag::moved, this, [=, this](QPoint offset) {
        // Counted from the line grabbed at the start, so rounding does not add up: 45 upwards at
        // 20 a line is two lines on.
        top->setValue(std::min(grabbed - offset.y() / fontMetrics().lineSpacing(), last()));
    });
}

void TextArea::setText(const QString &text)
{
    settingText = true;
    setPlainText(text);
    settingText = false;
}

int TextArea::lineCount() const
{
    int lines = 0;
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        blockBoundingRect(block); // Qt breaks a paragraph into lines only when it is asked about it
        lines += std::max(1, block.layout()->lineCount());
    }
    return lines;
}

void TextArea::keyPressEvent(QKeyEvent *event)
{
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // The Return key's own text is a carriage return, but accepts is to see the line break that
    // will be inserted.
    const QString typed = isReturn ? "\n" : event->text();
    // Arrows, Backspace and shortcuts type nothing printable and go through unasked; a paste by
    // keyboard is asked about in insertFromMimeData().
    const bool types = !typed.isEmpty() && (isReturn || typed[0].isPrint());
    if (!types || !accepts || accepts(typed))
        QPlainTextEdit::keyPressEvent(event);
}

void TextArea::inputMethodEvent(QInputMethodEvent *event)
{
    // Text still being composed is not asked about. A refused commit is emptied but the event goes
    // on, so that the base class can end the composition.
    if (!event->commitString().isEmpty() && accepts && !accepts(event->commitString()))
        event->setCommitString({});
    QPlainTextEdit::inputMethodEvent(event);
}

// Qt would begin to drag what is marked under the pointer, and so move it elsewhere.
void TextArea::mousePressEvent(QMouseEvent *event)
{
    const bool extends = event->modifiers() == Qt::ShiftModifier;
    if (event->button() == Qt::LeftButton && !extends && textCursor().hasSelection()) {
        const int top = verticalScrollBar()->value();
        setTextCursor(cursorForPosition(event->position().toPoint()));
        // setTextCursor() may scroll to show the cursor, which would move the text under the
        // pointer before the base class handles the press.
        verticalScrollBar()->setValue(top);
    }
    QPlainTextEdit::mousePressEvent(event);
}

void TextArea::insertFromMimeData(const QMimeData *source)
{
    // Taken or refused as a whole, and as plain text without its formats.
    if (source->hasText() && (!accepts || accepts(source->text())))
        insertPlainText(source->text());
}
