/*
 * Drops a notice card over the key window and slides it out below when it is tapped or closed. One
 * number, way, drives it all: 0 is above the window, 1 at rest, 2 below it. slideCard animates
 * that number, and arrange and paintEvent derive the card's place and the dimming from it. A
 * resize therefore only needs arrange.
 */
#include "app/home/NoticeView.h"

#include "app/common/TextForm.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

#include <QPainter>

namespace {

constexpr QSize design(240, 290); // on a window that is 320 points wide
constexpr int crossSide = 35;
constexpr int dropTime = 1000;
constexpr int leaveTime = 500;
constexpr int dimming = 110;

}

NoticeView::NoticeView(const QVariantMap &notice, std::function<void()> tapped)
    : card(new Panel({.fill = theme::accent, .radius = theme::radius}, this))
{
    auto *picture = new PictureView(card);
    picture->setFit(PictureView::Fit::Filling);
    picture->setRadius(theme::radius);
    pictures::load(*picture, textForm(notice["img"]), "Icon_Notice_background_Image");
    place(picture, [this] { return card->rect(); });
    // The card starts to leave before the action runs, so the notice is already on its way out if
    // the action opens something.
    onChoice(picture, [this, tapped = std::move(tapped)] {
        dismissFloatView();
        tapped();
    });
    auto *cross = new Button(card);
    cross->setPicture("Icon_Notice_close", {24, 24});
    place(cross, [this] { return QRect(card->width() - crossSide, 0, crossSide, crossSide); });
    connect(cross, &Button::clicked, this, &NoticeView::dismissFloatView);
    obeyKeys(this, cross, cross);
    connect(&movement, &QVariantAnimation::valueChanged, this, [this](const QVariant &to) {
        way = to.toDouble();
        arrange();
    });
}

void NoticeView::showInView(const QVariantMap &notice, QObject *owner, std::function<void()> tapped)
{
    auto *view = new NoticeView(notice, std::move(tapped));
    view->setObjectName("notice");
    Window::key()->addOverlay(view, owner);
    letBeSeen(view);
    view->slideCard(1, dropTime);
}

void NoticeView::dismissFloatView()
{
    // The card takes no more clicks while it leaves, so a second one cannot run the action again.
    // Closing is tied to the end of the movement only here; the end of the drop must not close the
    // view.
    setAttribute(Qt::WA_TransparentForMouseEvents);
    connect(&movement, &QVariantAnimation::finished, this, &QWidget::close);
    slideCard(2, leaveTime);
}

void NoticeView::slideCard(double to, int milliseconds)
{
    // The slide starts where the card is, so one dismissed during its drop does not jump. It slows
    // down on arrival and speeds up when leaving.
    const double from = way;
    movement.stop();
    movement.setStartValue(from);
    movement.setEndValue(to);
    movement.setEasingCurve(to == 1 ? QEasingCurve::OutCubic : QEasingCurve::InCubic);
    movement.setDuration(theme::isAnimated() ? milliseconds : 0);
    movement.start();
}

void NoticeView::arrange()
{
    // On a window of 320 by 568 the card is 240 by 290 and top is 278 * 46 / 100 = 127. Then y is
    // -290 for way 0, 127 for 1 and 568 for 2, just out of sight at both ends.
    const QSize extent = design * width() / 320.0;
    // A little above the middle, where the eye rests.
    const int top = (height() - extent.height()) * 46 / 100;
    const int y =
        way < 1 ? qRound(-extent.height() + way * (top + extent.height())) : qRound(top + (way - 1) * (height() - top));
    card->setGeometry(QRect(QPoint((width() - extent.width()) / 2, y), extent));
    update();
}

void NoticeView::resizeEvent(QResizeEvent *) { arrange(); }

void NoticeView::paintEvent(QPaintEvent *)
{
    // The dimming rises and falls with the card: 55 at way 0.5, 110 at 1, 55 again at 1.5 and none
    // at 2.
    QPainter(this).fillRect(rect(), QColor(0, 0, 0, int(dimming * std::min(way, 2 - way))));
}
