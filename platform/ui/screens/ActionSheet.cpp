#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Sheet.h"
#include "platform/ui/scrolling/ScrollView.h"

namespace {

constexpr int rowHeight = 50;
constexpr int gap = 6;
constexpr int titleHeight = 44;
constexpr int above = 80; // what stays free over a long sheet

}

void ActionSheet::show(QObject *owner) const
{
    const int titled = title.isEmpty() ? 0 : titleHeight;
    const int rows = titled + int(choices.size()) * (rowHeight + 1);
    const int listed = std::min(rows, screenSize().height() - above - rowHeight - gap);
    auto *sheet = new Sheet(listed + gap + rowHeight);
    auto *list = new ScrollView(sheet->panel());
    place(list, [=] { return QRect(0, 0, sheet->panel()->width(), listed); });

    const auto addRow = [=](QWidget *view, int y, int height) {
        place(view, [=] { return QRect(0, y, list->width(), height); });
    };
    const TextStyle titleStyle{.size = theme::detail, .colour = theme::faint, .alignment = Qt::AlignCenter, .lines = 2};
    if (titled)
        addRow(new Label(title, titleStyle, list->content()), 0, titled);
    for (int choice = 0; choice < choices.size(); ++choice) {
        const QColor colour = choice == destructive ? theme::danger : theme::title;
        auto *button = new Button(choices[choice], {.text = colour, .fill = theme::white, .size = 16, .radius = 0},
                                  list->content());
        QObject::connect(button, &Button::clicked, sheet, [sheet, choice, done = chosen] {
            sheet->leave([=] {
                if (done)
                    done(choice);
            });
        });
        addRow(button, titled + choice * (rowHeight + 1), rowHeight);
    }
    auto *cancel = new Button(text("cancel"), {.text = theme::text, .fill = theme::white, .size = 16, .radius = 0},
                              sheet->panel());
    QObject::connect(cancel, &Button::clicked, sheet, [sheet] { sheet->leave(); });
    place(cancel, [=] { return QRect(0, listed + gap, sheet->panel()->width(), rowHeight); });
    sheet->open(owner);
}
