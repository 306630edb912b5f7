/*
 * Builds a panel with a title and a list of options in the middle of a dimmed ground. A choice and
 * a cancel end alike: each starts the fade out and then emits its own signal. The list asks for
 * its rows through functions that hold their own copy of the options, since the caller's list may
 * be gone by then.
 */
#include "app/common/views/PopListView.h"

#include "app/common/utils/VUDAnimationHelper.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/lists/ListCell.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int margin = 40;
constexpr int listTop = 50;
constexpr int rowHeight = 44;
constexpr int fading = 350;

}

PopListView::PopListView(const QString &title, const QStringList &options) : Panel({.fill = {0, 0, 0, 100}}, nullptr)
{
    auto *panel = new Panel({.fill = theme::background, .radius = theme::radius}, this);
    place(panel, [this, rows = options.size()] {
        // Three options ask for 50 + 132 and the radius. In a view 568 high the panel stops at
        // 488, which leaves the margin of 40 above and below.
        const int tall = std::min(height() - 2 * margin, listTop + int(rows) * rowHeight + theme::radius);
        return QRect(margin, (height() - tall) / 2, width() - 2 * margin, tall);
    });
    place(new Label(title, {.size = 16}, panel), [panel] { return QRect(15, 0, panel->width() - 30, listTop - 2); });
    place(new Panel({.fill = theme::accent}, panel), [panel] { return QRect(0, listTop - 2, panel->width(), 2); });

    auto *list = new ListView(panel);
    list->setLook({.ground = theme::clear, .row = theme::clear});
    list->rowHeight = [](int) { return rowHeight; };
    list->rowCount = [options] { return int(options.size()); };
    list->showRows<ListCell>([options](int row, ListCell &cell) { cell.setTitle(options[row]); });
    list->tapped = [this](int row) {
        VUDAnimationHelper::fadeOut(this, fading);
        emit didSelectedIndex(row);
    };
    place(list, [panel] { return panel->rect().adjusted(0, listTop, 0, -theme::radius); });
    list->reload();

    // Takes the taps on the panel itself, so that one on the title does not count as a tap beside
    // it and cancel.
    onTap(panel, [] {});
    const auto cancel = [this] {
        VUDAnimationHelper::fadeOut(this, fading);
        emit didCancel();
    };
    onTap(this, cancel);
    onKey(this, Qt::Key_Escape, cancel);
    VUDAnimationHelper::fadeIn(this, fading);
}
