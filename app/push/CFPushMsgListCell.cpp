#include "app/push/CFPushMsgListCell.h"

#include "app/common/views/UnReadBubbleView.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int pictureSide = 40;
constexpr int textLeft = theme::margin + pictureSide + theme::gap;

}

CFPushMsgListCell::CFPushMsgListCell(QWidget *parent)
    : QWidget(parent), titleLabel(new Label(this)), dateLabel(new Label({}, {.size = 12, .colour = theme::faint}, this))
{
    const auto middle = [this] { return height() / 2; };
    auto *picture = new PictureView("pushMsg", this);
    place(picture, [=] { return QRect(theme::margin, middle() - pictureSide / 2, pictureSide, pictureSide); });
    unread = new UnReadBubbleView({.bubbleWidth = 9, .allowPan = false}, this);
    place(unread, [=] { return QRect(theme::margin + pictureSide - 9, middle() - pictureSide / 2, 9, 9); });
    const auto line = [=, this](int top, int tall) {
        return QRect(textLeft, middle() + top, width() - textLeft - theme::margin, tall);
    };
    place(titleLabel, [=] { return line(-22, 24); });
    place(dateLabel, [=] { return line(4, 18); });
}

void CFPushMsgListCell::show(const QVariantMap &message)
{
    titleLabel->setText(message["push_content"].toString());
    dateLabel->setText(message["push_create"].toString());
    unread->setVisible(message["isread"].isNull());
}
