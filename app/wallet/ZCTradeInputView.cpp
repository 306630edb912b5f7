#include "app/wallet/ZCTradeInputView.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Layout.h"

#include <QPainter>

#include <cstring>

namespace {

// The box is designed 302 points wide, and keeps its shape.
QRectF scaled(const QWidget &box, const QRectF &design)
{
    const double scale = box.width() / 302.0;
    return {design.topLeft() * scale, design.size() * scale};
}

}

ZCTradeInputView::ZCTradeInputView(const QString &mytitle, QWidget *parent)
    : Panel({.radius = 10}, parent), okBtn(new Button(text("ok"), filledButton, this))
{
    const auto put = [this](QWidget *view, const QRectF &design) {
        place(view, [=, this] { return scaled(*this, design).toRect(); });
    };
    auto *cancleBtn = new Button(text("cancel"), {.text = theme::text, .fill = theme::background}, this);
    put(new Label(mytitle, {.size = 17, .colour = theme::text, .alignment = Qt::AlignCenter}, this), {5, 10, 292, 45});
    put(cancleBtn, {16, 123, 131, 41});
    put(okBtn, {155, 123, 131, 41});
    connect(cancleBtn, &Button::clicked, this, &ZCTradeInputView::cancleClicked);
    connect(okBtn, &Button::clicked, this, &ZCTradeInputView::confirm);
    setCount(0);
}

void ZCTradeInputView::append(int digit)
{
    if (count == std::ssize(nums))
        return;
    nums[count] = char('0' + digit);
    setCount(count + 1);
}

void ZCTradeInputView::removeLast() { setCount(std::max(0, count - 1)); }

void ZCTradeInputView::confirm()
{
    if (count < std::ssize(nums))
        return;
    QString password = QString::fromLatin1(nums.data(), count);
    wipe();
    setCount(0);
    emit okClicked(password);
    password.fill('0');
}

void ZCTradeInputView::setCount(int digits)
{
    count = digits;
    okBtn->setEnabled(count == std::ssize(nums));
    update();
}

void ZCTradeInputView::wipe() { explicit_bzero(nums.data(), nums.size()); }

void ZCTradeInputView::paintEvent(QPaintEvent *event)
{
    Panel::paintEvent(event);
    const QRectF field = scaled(*this, {16, 65, 270, 39}).toRect().toRectF().translated(0.5, 0.5);
    const double cell = field.width() / double(nums.size()), dot = cell / 7;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(0xcc, 0xcc, 0xcc));
    painter.drawRoundedRect(field, theme::radius, theme::radius);
    for (int line = 1; line < std::ssize(nums); ++line) {
        const double x = field.left() + qRound(line * cell);
        painter.drawLine(QLineF(x, field.top(), x, field.bottom()));
    }
    painter.setPen(Qt::NoPen);
    painter.setBrush(theme::title);
    for (int digit = 0; digit < count; ++digit)
        painter.drawEllipse(QPointF(field.left() + (digit + 0.5) * cell, field.center().y()), dot, dot);
}
