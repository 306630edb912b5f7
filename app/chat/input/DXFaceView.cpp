/*
 * Lays the emoji out in a grid that follows the panel's size, with the send and delete buttons in
 * its last two cells. A click changes no text here: each one leaves as a signal, which the input
 * bar turns into an edit or a send.
 */
#include "app/chat/input/DXFaceView.h"

#include "app/chat/input/EmojiEmoticons.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int columns = 8, rows = 5, inset = 5;
// The grid has 40 cells, numbered from 0, so send takes 38 and delete 39. An emoji with index 38
// or more would lie on or beyond them.
constexpr int sendCell = columns * rows - 2, deleteCell = sendCell + 1;

}

DXFaceView::DXFaceView(QWidget *parent) : QWidget(parent)
{
    resize(parent->width(), 200);
    for (int index = 0; const QString &emoji : EmojiEmoticons::allEmoticons()) {
        auto *face = new Button(emoji, {.text = theme::title, .fill = theme::clear, .size = 25}, this);
        place(face, [this, index] { return cell(index); });
        connect(face, &Button::clicked, this, [this, emoji] { emit selectedFacialView(emoji); });
        ++index;
    }

    auto *send = new Button(text("send"), {.size = theme::detail}, this);
    place(send, [this] { return cell(sendCell).adjusted(-10, inset, 0, -inset); });
    connect(send, &Button::clicked, this, &DXFaceView::sendFace);

    auto *erase = new Button(this);
    erase->setPicture("faceDelete");
    erase->setAccessibleName(text("chatBar.delete"));
    erase->setAutoRepeat(true);
    place(erase, [this] { return cell(deleteCell); });
    connect(erase, &Button::clicked, this, &DXFaceView::deleteSelected);
}

QRect DXFaceView::cell(int index) const
{
    // At 330 by 200 a cell is 40 by 38, so index 9, in the second row and column, starts at (45,
    // 43).
    const QSizeF size((width() - 2.0 * inset) / columns, (height() - 2.0 * inset) / rows);
    const QPointF corner(inset + index % columns * size.width(), inset + index / columns * size.height());
    return QRectF(corner, size).toRect();
}
