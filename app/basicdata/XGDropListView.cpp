#include "app/basicdata/XGDropListView.h"

#include "app/common/utils/VUDAnimationHelper.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int listHeight = 300;
constexpr int rowHeight = 30;
constexpr int arrowHeight = 5;
constexpr int fading = 500;

// A subject's name; the ground is the panel's.
class SubjectCell : public Label
{
public:
    explicit SubjectCell(QWidget *parent) : Label({}, {.size = 12, .colour = theme::text}, parent)
    {
        setContentsMargins(theme::margin, 0, theme::radius, 0);
    }
};

}

XGDropListView::XGDropListView(const QVariantList &subjects) : Panel({.fill = {0, 0, 0, 51}}, nullptr)
{
    const QVariantList arrayList = QVariantList{QVariantMap{{"Subject", "全部"}, {"ID", 0}}} + subjects;
    auto *arrow = new PictureView("sanjiaoBackground", this);
    arrow->setFit(PictureView::Fit::Stretched);
    place(arrow, [this] { return QRect(width() - 37, 0, 12, arrowHeight); });
    auto *childView = new Panel({.fill = theme::background, .radius = theme::radius}, this);
    place(childView, [this, rows = int(arrayList.size())] {
        const int tall = std::min({rows * rowHeight + 2 * theme::radius, listHeight, height() - 2 * arrowHeight});
        return QRect(width() - width() / 3 - 5, arrowHeight, width() / 3, tall);
    });

    auto *tableList = new ListView(childView);
    tableList->setLook({.ground = theme::background, .row = theme::background});
    place(tableList, [childView] { return childView->rect().adjusted(0, theme::radius, 0, -theme::radius); });
    tableList->rowCount = [arrayList] { return int(arrayList.size()); };
    tableList->rowHeight = [](int) { return rowHeight; };
    tableList->showRows<SubjectCell>(
        [arrayList](int row, SubjectCell &cell) { cell.setText(arrayList[row].toMap()["Subject"].toString()); });
    tableList->tapped = [=, this](int row) {
        const QVariantMap subject = arrayList[row].toMap();
        emit chosen(subject["Subject"].toString(), subject["ID"].toLongLong());
        dismissFloatView();
    };
    tableList->reload();
    onTap(this, [this] { dismissFloatView(); });
    onKey(this, Qt::Key_Escape, [this] { dismissFloatView(); });
    onTap(childView, [] {});
}

void XGDropListView::showInView(QWidget *view)
{
    setParent(view);
    place(this, [view] { return view->rect(); });
    show();
    raise();
    setFocus();
    VUDAnimationHelper::fadeIn(this, fading);
}

void XGDropListView::dismissFloatView() { VUDAnimationHelper::fadeOut(this, fading); }
