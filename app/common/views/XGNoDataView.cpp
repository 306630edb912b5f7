#include "app/common/views/XGNoDataView.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int iconSide = 92;
constexpr int textTop = 105;
constexpr int textWidth = 260;

struct Look {
    const char *icon;
    const char *message;
};

constexpr char noWrongQuestions[] = "您还没有任何错题记录，您可先去“练与测”刷题~";

// In the order of the kinds.
constexpr Look looks[] = {
    {"nodata_wenhao", "您还没有任何提问呢，有问题就大胆提出来吧~"},
    {"nodata_collection", "您还没有收藏过任何试题，您可先去“练与测”转转~"},
    {"nodata_wrong", noWrongQuestions},
    {"nodata_practice", "您还没有任何练习记录，刷题当学霸，快去“练与测”刷题吧~"},
    {"nodata_homework", "您当前还没有收到作业，请联系老师布置哦~"},
    {"nodata_answer", "老师们都很忙，暂时无人回答您的提问，请再等待一会儿~"},
    {"nodata_download", "您当前没有任何下载记录哦~"},
    {"nodata_smile", noWrongQuestions},
};

}

XGNoDataView::XGNoDataView(Kind kind) : XGNoDataView(looks[int(kind)].icon, looks[int(kind)].message) {}

XGNoDataView::XGNoDataView(const QString &icon_name, const QString &msg)
{
    theme::setGround(*this, theme::background); // whatever a list's rows would stand on
    place(new PictureView(icon_name, this),
          [this] { return QRect((width() - iconSide) / 2, height() / 4, iconSide, iconSide); });
    message = new Label(
        msg, {.size = theme::detail, .colour = theme::text, .alignment = Qt::AlignHCenter | Qt::AlignTop, .lines = 4},
        this);
    place(message, [this] {
        return QRect((width() - textWidth) / 2, height() / 4 + textTop, textWidth, message->heightForWidth(textWidth));
    });
}

XGNoDataView *XGNoDataView::retrying(std::function<void()> retry, const QString &reason)
{
    auto *view = new XGNoDataView("nodata_offline", reason.isEmpty() ? text("list.failed") : reason);
    auto *button = new Button(text("list.retry"), outlinedButton, view);
    place(button, [view] {
        const int textEnd = view->height() / 4 + textTop + view->message->heightForWidth(textWidth);
        return QRect(view->width() / 2 - 60, textEnd + theme::margin, 120, 36);
    });
    // Later: trying again may take this view away.
    connect(button, &Button::clicked, view, std::move(retry), Qt::QueuedConnection);
    return view;
}

void XGNoDataView::cover(QWidget *screen)
{
    setParent(screen);
    place(this, [screen] { return screen->rect(); });
    show();
}
