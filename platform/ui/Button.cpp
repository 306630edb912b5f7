#include "platform/ui/Button.h"

#include "platform/ui/Pictures.h"

#include <QPainter>

namespace {

constexpr int textGap = 5;
constexpr double disabledOpacity = 0.4;
constexpr double pressedOpacity = 0.5;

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
    if (text().isEmpty())
        return size();
    const int side = pictureAbove ? height() - fontMetrics().height() - textGap : look.size + 4;
    return {side, side};
}

QSize Button::sizeHint() const
{
    const QSize words = fontMetrics().size(Qt::TextSingleLine, text());
    const QSize drawing = pictureSize.isValid() || !text().isEmpty() ? pictureExtent() : QSize(30, 30);
    return {words.width() + drawing.width() + (look.fill.alpha() ? 2 * theme::margin : 0) + textGap,
            std::max(words.height(), drawing.height())};
}

void Button::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const bool solid = look.fill.alpha() > 0;
    if (!isEnabled())
        painter.setOpacity(disabledOpacity);
    else if (isDown() && !solid)
        painter.setOpacity(pressedOpacity);

    if (solid || look.border.alpha() > 0) {
        painter.setBrush(isDown() && solid ? theme::pressed(look.fill) : look.fill);
        painter.setPen(look.border.alpha() > 0 ? QPen(look.border) : QPen(Qt::NoPen));
        const double inset = look.border.alpha() > 0 ? 0.5 : 0;
        painter.drawRoundedRect(QRectF(rect()).adjusted(inset, inset, -inset, -inset), look.radius, look.radius);
    }

    const QSize drawing = pictureExtent();
    const int gap = drawing.isEmpty() || text().isEmpty() ? 0 : textGap;
    const QSize words = text().isEmpty() ? QSize() : fontMetrics().size(Qt::TextSingleLine, text());
    const int textWidth = std::min(words.width(), width() - (pictureAbove ? 0 : drawing.width() + gap));
    QRect place({}, drawing);
    QRect textPlace(0, 0, textWidth, words.height());
    if (pictureAbove) {
        place.moveTopLeft({(width() - drawing.width()) / 2, (height() - drawing.height() - gap - words.height()) / 2});
        textPlace.moveTopLeft({(width() - textWidth) / 2, place.bottom() + 1 + gap});
    } else {
        place.moveTopLeft({(width() - drawing.width() - gap - textWidth) / 2, (height() - drawing.height()) / 2});
        textPlace.moveTopLeft({place.left() + drawing.width() + gap, (height() - words.height()) / 2});
    }
    if (!drawing.isEmpty())
        painter.drawPixmap(place.topLeft(), pictures::named(pictureName, drawing));
    painter.setPen(look.text);
    painter.drawText(textPlace, Qt::AlignCenter, fontMetrics().elidedText(text(), Qt::ElideRight, textWidth));
}
