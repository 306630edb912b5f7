#include "app/chat/tab/ChatListCell.h"

#include "app/chat/tab/ConversationSummary.h"
#include "platform/ui/controls/Badge.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

int ChatListCell::rowHeight() { return std::max(60, screenSize().height() * 60 / 568); }

ChatListCell::ChatListCell(QWidget *parent)
    : QWidget(parent), picture(new PictureView(this)), name(new Label({}, {.size = 16}, this)),
      detailMsg(new Label({}, {.size = theme::detail, .colour = theme::faint}, this)),
      time(new Label({}, {.size = 12, .colour = theme::faint, .alignment = Qt::AlignRight | Qt::AlignVCenter}, this)),
      unreadCount(new Badge(this))
{
    picture->setFit(PictureView::Fit::Filling);
}

void ChatListCell::fill(const ConversationSummary &summary)
{
    pictures::load(*picture, summary.picture, summary.placeholder());
    name->setText(summary.name);
    detailMsg->setText(summary.preview());
    time->setText(summary.time());
    unreadCount->setCount(summary.unreadCount);
    arrange();
}

void ChatListCell::arrange()
{
    constexpr int line = 22;
    const int side = std::min(screenSize().width() * 45 / 320, height() * 45 / 60), middle = height() / 2;
    const int left = side + 2 * theme::gap + 2, right = width() - theme::gap, stamp = time->sizeHint().width() + 2;
    picture->setGeometry(theme::gap, middle - side / 2, side, side);
    picture->setRadius(side / 2);
    unreadCount->moveCentre(picture->geometry().topRight() + QPoint(-5, 6));
    name->setGeometry(left, middle - line - 1, right - left - stamp - theme::gap, line);
    time->setGeometry(right - stamp, middle - line - 1, stamp, line);
    detailMsg->setGeometry(left, middle + 1, right - left, line);
}
