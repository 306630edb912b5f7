/*
 * Darkens what lies behind with half-transparent black and sets a box with the points earned upon
 * it; the button closes the whole panel.
 */
#include "app/shell/SignedInToday.h"

#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

SignedInToday::SignedInToday() : Panel({.fill = {0, 0, 0, 128}}, nullptr)
{
    auto *confirmView = new Panel({.radius = theme::radius}, this);
    // On a width of 320, 50 + 220 + 50 centres the box. Frames inside count from its own corner,
    // so 85 + 50 + 85 = 220 centres the picture.
    place(confirmView, {50, 200, 220, 150});
    place(new PictureView("person_confirm", confirmView), {85, 10, 50, 50});
    const auto addLine = [=](const QString &text, const QColor &colour, const QRectF &frame) {
        place(new Label(text, {.size = theme::detail, .colour = colour, .alignment = Qt::AlignCenter}, confirmView),
              frame);
    };
    addLine("签到成功", theme::text, {20, 62, 180, 20});
    addLine("+30Kubit", theme::accent, {20, 82, 180, 20});
    auto *confirm = new Button(text("ok"), {.text = theme::text, .fill = theme::clear, .size = 14}, confirmView);
    place(confirm, {0, 110, 220, 40});
    connect(confirm, &Button::clicked, this, &QWidget::close);
    obeyKeys(this, confirm, confirm);
    // Follows the button's upper edge, and is made after the button so that it lies above it.
    place(new Panel({.fill = theme::line}, confirmView),
          [=] { return QRect(0, confirm->y(), confirmView->width(), 1); });
}
