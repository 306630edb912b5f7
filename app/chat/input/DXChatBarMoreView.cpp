/*
 * Builds a row of captioned picture buttons from one table, each connected to the member that its
 * entry names. A group chat gets a lower panel without the table's last entries.
 */
#include "app/chat/input/DXChatBarMoreView.h"

#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int side = 50, buttonHeight = 74;

struct Offer {
    const char *caption;
    const char *picture;
    void (DXChatBarMoreView::*action)();
};

constexpr Offer offers[] = {
    {"图片", "chatBar_colorMore_photo", &DXChatBarMoreView::moreViewPhotoAction},
    {"位置", "chatBar_colorMore_location", &DXChatBarMoreView::moreViewLocationAction},
    {"拍照", "chatBar_colorMore_camera", &DXChatBarMoreView::moreViewTakePicAction},
    {"语音", "chatBar_colorMore_audioCall", &DXChatBarMoreView::moreViewAudioCallAction},
    {"视频", "chatBar_colorMore_videoCall", &DXChatBarMoreView::moreViewVideoCallAction},
};
// Counted from the end of the table, so the two calls must stay last there.
constexpr int callOffers = 2;

}

DXChatBarMoreView::DXChatBarMoreView(bool isChatGroup, QWidget *parent) : QWidget(parent)
{
    resize(parent->width(), isChatGroup ? 80 : 150);
    const int count = int(std::size(offers)) - (isChatGroup ? callOffers : 0);
    for (int index = 0; index < count; ++index) {
        const Offer &offer = offers[index];
        auto *button =
            new Button(offer.caption, {.text = theme::title, .fill = theme::clear, .size = theme::detail}, this);
        button->setPicture(offer.picture, {side, side});
        button->setPictureAbove(true);
        // Computed from the current width, with equal gaps between and beside the buttons: five on
        // 320 leave (320 - 250) / 6 = 11.67, so the second starts at 73.
        place(button, [this, index, count] {
            const double gap = double(width() - count * side) / (count + 1);
            return QRect(qRound(gap + index * (gap + side)), (height() - buttonHeight) / 2, side, buttonHeight);
        });
        connect(button, &Button::clicked, this, offer.action);
    }
}
