/*
 * Offers the installed programs in a sheet, of which the window has one at a time. The constructor
 * takes both the height and the columns from installedChannels(), so they agree. A tap on a
 * channel first lets the sheet leave and shares in the callback of that, while cancel leaves
 * without a callback.
 */
#include "app/web/CnTopShareView.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

namespace {

using sharing::Channel;

// The order here is the order of the columns. Two entries with the same app appear and vanish
// together, and the length of the table sets the width of a column.
constexpr Channel channels[] = {
    {sharing::App::WeChat, "朋友圈", "pengyouquan64"},
    {sharing::App::WeChat, "微信好友", "wenxin64"},
    {sharing::App::QQ, "QQ好友", "qq-64"},
    {sharing::App::QQ, "QQ空间", "qqkj"},
};

constexpr int channelsHeight = 110;
constexpr int cancelHeight = 44;
constexpr int pictureSide = 50;

constexpr ButtonLook cancelLook{.text = theme::text, .fill = theme::background, .size = 16, .radius = 0};
constexpr ButtonLook channelLook{.text = theme::text, .fill = theme::clear, .size = theme::detail};

QList<Channel> installedChannels()
{
    QList<Channel> installed;
    std::copy_if(std::begin(channels), std::end(channels), std::back_inserter(installed),
                 [](const Channel &channel) { return sharing::isInstalled(channel.app); });
    return installed;
}

}

Sheet *CnTopShareView::show(const sharing::Content &content, QObject *owner)
{
    // A second call while a sheet is open gets that one, which keeps its first content and owner.
    if (auto *open = Window::key()->findChild<CnTopShareView *>({}, Qt::FindDirectChildrenOnly))
        return open;
    auto *sheet = new CnTopShareView(content, owner);
    sheet->open(owner);
    return sheet;
}

// The height is 154 with any channel, and 44 for the cancel button alone without one.
CnTopShareView::CnTopShareView(const sharing::Content &shared, QObject *sharer)
    : Sheet(cancelHeight + (installedChannels().isEmpty() ? 0 : channelsHeight)), content(shared), owner(sharer)
{
    auto *ground = new Panel(panel());
    place(ground, [this] { return panel()->rect(); });
    int column = 0;
    for (const Channel &channel : installedChannels())
        addChannel(channel, column++);
    auto *cancel = new Button(text("cancel"), cancelLook, panel());
    place(cancel, [this] { return QRect(0, panel()->height() - cancelHeight, panel()->width(), cancelHeight); });
    connect(cancel, &Button::clicked, this, [this] { leave(); });
}

void CnTopShareView::addChannel(const sharing::Channel &channel, int column)
{
    auto *button = new Button(channel.name, channelLook, panel());
    button->setPicture(channel.picture, {pictureSide, pictureSide});
    button->setPictureAbove(true);
    place(button, [=, this] {
        // A column is a quarter of the width however many are shown: at 320, two channels stand at
        // 0 and 80 and the right half stays empty.
        const int width = panel()->width() / int(std::size(channels));
        return QRect(column * width, 0, width, channelsHeight);
    });
    connect(button, &Button::clicked, this,
            [=, this] { leave([=, this] { sharing::share(channel, content, owner); }); });
}
