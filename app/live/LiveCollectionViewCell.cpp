#include "app/live/LiveCollectionViewCell.h"

#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int titleHeight = 30;

}

LiveCollectionViewCell::LiveCollectionViewCell(QWidget *parent)
    : QWidget(parent), card(new Panel({.radius = theme::radius}, this)), liveIcon(new PictureView(card)),
      imageMask(new Panel({.fill = {0, 0, 0, 100}, .radius = theme::radius}, liveIcon)),
      liveState(new PictureView(liveIcon)), band(new Panel({.fill = theme::title}, imageMask)),
      lblMsg(new Label({}, {.size = 12, .colour = theme::white, .alignment = Qt::AlignCenter}, band)),
      lblLiveTitle(new Label({}, {.size = 12}, card))
{
    liveIcon->setFit(PictureView::Fit::Filling);
    liveIcon->setRadius(theme::radius);
    liveState->setGeometry(6, 6, 47, 18);
}

int LiveCollectionViewCell::rowHeight() { return std::max(140, screenSize().height() * 140 / 568) + theme::gap; }

void LiveCollectionViewCell::show(const QVariantMap &item, LiveState state, bool isLeft)
{
    constexpr std::array badges{"living", "live_replay", "live_trailer"};
    pictures::load(*liveIcon, item["album_pic"].toString(), "live_default");
    liveState->setPicture(badges[std::size_t(state) - 1]);
    imageMask->setVisible(state == LiveState::announced);
    lblMsg->setText("开播:" + (item["future_stime"].isNull() ? "待定" : item["future_stime"].toString()));
    lblLiveTitle->setText(item["title"].toString());
    this->isLeft = isLeft;
    arrange();
}

void LiveCollectionViewCell::arrange()
{
    const int outer = theme::gap, inner = theme::gap / 2;
    card->setGeometry(rect().adjusted(isLeft ? outer : inner, 0, isLeft ? -inner : -outer, -theme::gap));
    liveIcon->setGeometry(card->rect().adjusted(0, 0, 0, -titleHeight));
    imageMask->setGeometry(liveIcon->rect());
    band->setGeometry(liveIcon->rect().adjusted(0, liveIcon->height() * 7 / 10, 0, 0));
    lblMsg->setGeometry(band->rect());
    lblLiveTitle->setGeometry(8, liveIcon->height(), card->width() - 16, titleHeight);
}
