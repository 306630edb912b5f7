/*
 * Lays out the comment row at the bottom of its parent and passes on what the viewer does there as
 * signals. arrange() is the one place that computes geometry; it runs after changes of the text,
 * the keyboard or the parent's size, and when bullets are switched. Text leaves through send(),
 * from the button or the Return key, and hiding the bullets also hides the field and discards its
 * draft.
 */
#include "app/live/comments/InputFloatingView.h"

#include "app/common/Emoji.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/TextArea.h"

#include <QGuiApplication>

namespace {

constexpr int edge = 5;
constexpr QSize pictureSize(20, 20);

// The bar lies on whatever the stream shows, so each control brings its own light ground.
constexpr ButtonLook roundLook{.fill = {255, 255, 255, 215}, .radius = 18};

}

InputFloatingView::InputFloatingView(QWidget *parent)
    : QWidget(parent), inputTextView(new TextArea("说点什么...", this)),
      styleChangeButton(new Button({}, roundLook, this)), sendButton(new Button("发送", {.size = 12}, this)),
      shareButton(new Button({}, roundLook, this))
{
    setupField();
    styleChangeButton->setPicture("Icon_DM_open", pictureSize);
    styleChangeButton->setAccessibleName(text("live.bullets"));
    shareButton->setPicture("Icon_live_share", pictureSize);
    shareButton->setAccessibleName("分享");
    connect(styleChangeButton, &Button::clicked, this, &InputFloatingView::toggleBullets);
    connect(sendButton, &Button::clicked, this, &InputFloatingView::send);
    connect(shareButton, &Button::clicked, this, [this] {
        inputTextView->clearFocus();
        emit sharePressed();
    });
    connect(QGuiApplication::inputMethod(), &QInputMethod::keyboardRectangleChanged, this, &InputFloatingView::arrange);
    // The row is not in a layout, so it learns of the parent's new size by watching its events.
    parent->installEventFilter(this);
    arrange();
}

void InputFloatingView::setupField()
{
    inputTextView->setStyleSheet("QPlainTextEdit { border: 1px solid #cccccc; border-radius: 6px; padding: 2px;"
                                 " background: rgba(255, 255, 255, 215) }");
    inputTextView->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    inputTextView->installEventFilter(this);
    // Return sends and is then refused as text, so no line break is typed. Input that contains an
    // emoji is refused whole.
    inputTextView->accepts = [this](const QString &typed) {
        if (typed == "\n")
            send();
        return typed != "\n" && emoji::removed(typed) == typed;
    };
    connect(inputTextView, &TextArea::edited, this, &InputFloatingView::textViewDidChange);
}

bool InputFloatingView::eventFilter(QObject *object, QEvent *event)
{
    // Queued, so that listeners run after the field has finished taking the focus.
    if (object == inputTextView && event->type() == QEvent::FocusIn)
        QMetaObject::invokeMethod(this, &InputFloatingView::inputTextViewWillBeginEditing, Qt::QueuedConnection);
    else if (object == parent() && event->type() == QEvent::Resize)
        arrange();
    // The events are only watched; returning true would keep them from the field and the parent.
    return false;
}

void InputFloatingView::toggleBullets()
{
    bulletsOff = !bulletsOff;
    inputTextView->clearFocus();
    inputTextView->setText({});
    styleChangeButton->setPicture(bulletsOff ? "Icon_DM_close" : "Icon_DM_open", pictureSize);
    for (QWidget *control : std::initializer_list<QWidget *>{inputTextView, sendButton, shareButton})
        control->setVisible(!bulletsOff);
    arrange();
    emit didStyleChangeToRecord(bulletsOff);
}

void InputFloatingView::send()
{
    const QString comment = inputTextView->text();
    if (comment.isEmpty())
        return;
    // The text is already copied, and the field is empty and low again before any listener runs.
    inputTextView->setText({});
    arrange();
    emit didSendText(comment);
}

// An emoji can still come about in two steps, each of which is none.
void InputFloatingView::textViewDidChange()
{
    emoji::keep(emoji::removed(inputTextView->text()), *inputTextView);
    arrange();
}

void InputFloatingView::arrange()
{
    const QSize room = parentWidget()->size();
    const int lines = inputTextView->lineCount();
    // One line gives 36 pixels, and each further one adds the line spacing: three lines at 17 give
    // 70. The upper bound is raised to at least lowestField, because std::clamp needs its bounds
    // in order and the maximum can be set lower.
    const int field = std::clamp(lowestField + (lines - 1) * inputTextView->fontMetrics().lineSpacing(), lowestField,
                                 std::max(maxTextInputViewHeight, lowestField));
    const QRect keyboard = QGuiApplication::inputMethod()->keyboardRectangle().toRect(); // on the window
    const int covered = parentWidget()->mapFrom(window(), keyboard.topLeft()).y();
    // With a parent 400 high and a keyboard from 250 down, the bottom is 250 and a one-line row
    // begins at 204. A keyboard that begins below the parent covers nothing of it.
    const int bottom = keyboard.isEmpty() ? room.height() : std::min(room.height(), covered);
    setGeometry(0, bottom - field - 2 * edge, room.width(), field + 2 * edge);

    // Measured from the lower edge, so the buttons stay beside the last line while the field grows
    // upwards.
    const int top = height() - edge - lowestField;
    styleChangeButton->setGeometry(8, top, lowestField, lowestField);
    // At a width of 400 the field spans 52 to 292, send begins at 300 and share at 356.
    inputTextView->setGeometry(52, edge, width() - 160, field);
    sendButton->setGeometry(width() - 100, top, 46, lowestField);
    shareButton->setGeometry(width() - 44, top, lowestField, lowestField);
}
