#include "app/push/CFJpushListViewController.h"

#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/push/CFPushMsgListCell.h"
#include "app/push/Push.h"
#include "app/session/Notifications.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/DeviceFacts.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int sizeNum = 10;

}

void CFJpushListViewController::viewDidLoad()
{
    setTitle("消息");
    const auto fetch = [](int page, int size, const Completion &done) {
        api().getPushListWithdevice_token(device::identifier(), page, size, done);
    };
    list = new PagedList(sizeNum, fetch, this);
    place(list, [this] { return rect(); });
    list->setEmptyNote("icon_smile", "暂时还没有通知哦~");
    list->rowsOfReply = [this, usual = list->rowsOfReply](const Reply &reply) {
        if (std::exchange(hasNews, false))
            letBeSeen(list); // each row lies where another did
        takeUnreadPushes(reply);
        return usual(reply);
    };
    list->rowHeight = [](int) { return std::max(60, screenSize().height() * 60 / 568); };
    list->showRows<CFPushMsgListCell>([this](int row, CFPushMsgListCell &cell) { cell.show(list->entry(row)); });
    list->tapped = [this](int row) { open(row); };
    connect(&Notifications::instance(), &Notifications::pushReceived, this, [this] {
        if (!isOnScreen())
            return;
        hasNews = true;
        list->refresh();
    });
}

void CFJpushListViewController::viewWillAppear() { list->refresh(); }

void CFJpushListViewController::open(int row)
{
    const QVariantMap message = list->entry(row);
    const Push push{message["id"].toLongLong(), message["push_content"].toString(), message["push_url"].toString()};
    const auto opened = [this](CFWebViewController *page) {
        if (page)
            goOn(*this, page);
    };
    push.open(this, withHud("加载中...", opened)); // which also keeps a second tap from opening a second page
}
