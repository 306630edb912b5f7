/*
 * Sizes and paints a button that shows a picture, a text or both. The setters store what is wanted
 * and ask for a repaint; pictureExtent() then settles the picture's size for sizeHint() and for
 * painting alike. paintEvent() draws the ground, the content and the focus line in that order, and
 * changes the opacity between them.
 */
#include "platform/ui/controls/Button.h"

#include "platform/ui/pictures/Pictures.h"

#include <QKeyEvent>
#include <QPainter>

namespace {

constexpr int textGap = 5;
constexpr double disabledOpacity = 0.4;
constexpr double pressedOpacity = 0.5;

// Without a text no font is asked for: opening one takes long.
QSize textExtent(const QAbstractButton &button)
{
    return button.text().isEmpty() ? QSize(0, 0) : button.fontMetrics().size(Qt::TextSingleLine, button.text());
}

}

Button::Button(QWidget *parent) : Button({}, plainButton, parent) {}

Button::Button(const QString &text, const ButtonLook &wanted, QWidget *parent) : QAbstractButton(parent)
{
    setText(text);
    setLook(wanted);
    // A tap on a button leaves the typing where it is.
    setFocusPolicy(Qt::TabFocus);
}

void Button::setLook(const ButtonLook &wanted)
{
    look = wanted;
    setFont(theme::font(look.size));
    update();
}

void Button::setPicture(const QString &name, QSize size)
{
    // Compared before pictureName changes: only a name that still matches the old picture's words
    // is replaced.
    if (accessibleName() == pictures::words(pictureName)) // else the button has been given a better one
        setAccessibleName(pictures::words(name));
    pictureName = name;
    pictureSize = size;
    update();
}

void Button::setPictureAbove(bool above)
{
    pictureAbove = above;
    update();
}

QSize Button::pictureExtent() const
{
    if (pictureName.isEmpty())
        return {0, 0};
    if (pictureSize.isValid())
        return pictureSize;
    // A picture alone fills the button.
    if (text().isEmpty())
        return size();
    // Above a text it gets the height that is left: 60 high with a font of 20 leaves 60 - 20 - 5 =
    // 35. Beside a text of size 15 it is 19 square.
    const int side = pictureAbove ? height() - fontMetrics().height() - textGap : look.size + 4;
    return {side, side};
}

QSize Button::sizeHint() const
{
    const QSize words = textExtent(*this);
    // Without a size or a text, pictureExtent() would answer with the button's present size, and
    // the hint would depend on its own result; 30 by 30 is used instead.
    const QSize drawing = pictureSize.isValid() || !text().isEmpty() ? pictureExtent() : QSize(30, 30);
    // Only a filled button gets margins: a text 40 wide without a picture asks for 40 + 30 + 5 =
    // 75.
    return {words.width() + drawing.width() + (look.fill.alpha() ? 2 * theme::margin : 0) + textGap,
            std::max(words.height(), drawing.height())};
}

void Button::keyPressEvent(QKeyEvent *event)
{
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // A held Return clicks once, as its repeats go to the base class.
    if (isReturn && !event->isAutoRepeat())
        click();
    else
        QAbstractButton::keyPressEvent(event);
}

void Button::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // A pressed button with a fill is not faded here, since paintGround() darkens it.
    if (!isEnabled())
        painter.setOpacity(disabledOpacity);
    else if (isDown() && look.fill.alpha() == 0)
        painter.setOpacity(pressedOpacity);
    paintGround(painter);
    if (look.text == theme::white && look.fill.alpha() > 0) // faded like its ground, it could not be read
        painter.setOpacity(1);
    paintContent(painter);
    theme::paintFocus(painter, *this, look.radius);
}

void Button::paintGround(QPainter &painter) const
{
    // Half a point inwards, the border's line lies wholly within the button.
    const double inset = look.border.alpha() > 0 ? 0.5 : 0;
    painter.setBrush(isDown() && look.fill.alpha() > 0 ? theme::pressed(look.fill) : look.fill);
    painter.setPen(look.border.alpha() > 0 ? QPen(look.border) : QPen(Qt::NoPen));
    painter.drawRoundedRect(QRectF(rect()).adjusted(inset, inset, -inset, -inset), look.radius, look.radius);
}

// Picture and text stand together in the middle.
void Button::paintContent(QPainter &painter) const
{
    const QSize drawing = pictureExtent();
    const int gap = drawing.isEmpty() || text().isEmpty() ? 0 : textGap;
    const QSize words = textExtent(*this);
    // Beside a picture of 20, a button 100 wide leaves 75 for the text; a longer one is cut with
    // dots.
    const int room = pictureAbove ? width() : width() - drawing.width() - gap;
    const int textWidth = std::min(words.width(), room);

    QRect whole(QPoint(),
                pictureAbove ? QSize(std::max(drawing.width(), textWidth), drawing.height() + gap + words.height())
                             : QSize(drawing.width() + gap + textWidth, std::max(drawing.height(), words.height())));
    whole.moveCenter(rect().center());
    QRect place({}, drawing);
    QRect textPlace(0, 0, textWidth, words.height());
    // Both are centred first, then each is pushed to its end of the whole, so they stay centred
    // across the other direction.
    place.moveCenter(whole.center());
    textPlace.moveCenter(whole.center());
    if (pictureAbove) {
        place.moveTop(whole.top());
        textPlace.moveBottom(whole.bottom());
    } else {
        place.moveLeft(whole.left());
        textPlace.moveRight(whole.right());
    }
    // Also skips a picture for which a low button has left no height.
    if (!drawing.isEmpty())
        painter.drawPixmap(place.topLeft(), pictures::named(pictureName, drawing));
    if (text().isEmpty())
        return;
    painter.setPen(look.text);
    painter.drawText(textPlace, Qt::AlignCenter | Qt::TextDontClip,
                     fontMetrics().elidedText(text(), Qt::ElideRight, room));
}
