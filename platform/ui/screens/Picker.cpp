#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Sheet.h"
#include "platform/ui/scrolling/Wheel.h"

namespace {

constexpr int headHeight = 44;
constexpr int wheelHeight = 5 * Wheel::rowHeight + 16;
constexpr int buttonWidth = 70;

}

void Picker::show(QObject *owner) const
{
    auto *sheet = new Sheet(headHeight + wheelHeight);
    QWidget *panel = sheet->panel();
    auto *ground = new Panel(panel);
    place(ground, [=] { return QRect(0, headHeight, panel->width(), wheelHeight); });
    auto *middle = new Panel({.fill = theme::background, .radius = theme::radius}, panel);
    place(middle, [=] {
        return QRect(theme::gap, headHeight + (wheelHeight - Wheel::rowHeight) / 2, panel->width() - 2 * theme::gap,
                     Wheel::rowHeight);
    });

    const int count = int(columns.size());
    QList<Wheel *> wheels;
    for (int column = 0; column < count; ++column) {
        auto *wheel = new Wheel(columns[column], panel);
        place(wheel, [=] {
            const int left = panel->width() * column / count;
            return QRect(left, headHeight, panel->width() * (column + 1) / count - left, wheelHeight);
        });
        wheel->select(selected.value(column));
        wheels.append(wheel);
    }

    auto *heading = new Label(title, {.alignment = Qt::AlignCenter}, panel);
    place(heading, [=] { return QRect(buttonWidth, 0, panel->width() - 2 * buttonWidth, headHeight); });
    auto *cancel = new Button(text("cancel"), {.text = theme::text, .fill = theme::clear}, panel);
    QObject::connect(cancel, &Button::clicked, sheet, [sheet] { sheet->leave(); });
    place(cancel, [] { return QRect(0, 0, buttonWidth, headHeight); });
    auto *confirm = new Button(text("ok"), plainButton, panel);
    QObject::connect(confirm, &Button::clicked, sheet, [sheet, wheels, done = chosen] {
        QList<int> rows;
        for (const Wheel *wheel : wheels)
            rows.append(wheel->selected());
        sheet->leave([=] {
            if (done)
                done(rows);
        });
    });
    place(confirm, [=] { return QRect(panel->width() - buttonWidth, 0, buttonWidth, headHeight); });
    onKey(sheet, Qt::Key_Return, [confirm] { confirm->click(); });
    sheet->open(owner);
}
