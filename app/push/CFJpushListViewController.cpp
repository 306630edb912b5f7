#include "app/push/CFJpushListViewController.h"

#include "app/common/views/XGNoDataView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/push/CFPushMsgListCell.h"
#include "app/push/Push.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/DeviceFacts.h"
#include "platform/base/Texts.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int sizeNum = 10;

}

void CFJpushListViewController::viewDidLoad()
{
    setTitle("消息");
    list = new ListView(this);
    place(list, [this] { return rect(); });
    list->rowCount = [this] { return int(dataSource.size()); };
    list->rowHeight = [](int) { return screenSize().height() * 60 / 568; };
    list->showRows<CFPushMsgListCell>([this](int row, CFPushMsgListCell &cell) { cell.show(dataSource[row].toMap()); });
    list->tapped = [this](int row) { open(row); };
    list->pulled = [this] { load(1); };
    list->endReached = [this] { load(pageNum + 1); };
}

void CFJpushListViewController::viewWillAppear() { load(1); }

void CFJpushListViewController::load(int page)
{
    if (dataSource.isEmpty())
        showHud("加载中...");
    const auto answered = [=, this](const Reply &reply) {
        hideHud();
        list->endRefresh();
        takeUnreadPushes(reply);
        if (reply.isAccepted())
            return take(page, reply.results("results").toList());
        if (page > 1)
            list->failLoading();
        else if (dataSource.isEmpty())
            showEmpty(text("pushes.failed"));
        if (reply.isSuccess())
            api().showProgressHUDWith(reply);
    };
    api().getPushListWithdevice_token(device::identifier(), page, sizeNum, {this, answered});
}

void CFJpushListViewController::take(int page, const QVariantList &rows)
{
    if (page == 1)
        dataSource.clear();
    else if (page != pageNum + 1)
        return; // the list was loaded anew meanwhile
    if (page == 1 || !rows.isEmpty())
        pageNum = page;
    dataSource += rows;
    if (dataSource.isEmpty())
        showEmpty("暂时还没有通知哦~");
    list->reload();
    list->endLoading(rows.size() == sizeNum);
}

void CFJpushListViewController::showEmpty(const QString &reason)
{
    list->setEmptyView(new XGNoDataView("icon_smile", reason));
}

void CFJpushListViewController::open(int row)
{
    const QVariantMap message = dataSource[row].toMap();
    const Push push{message["id"].toLongLong(), message["push_content"].toString(), message["push_url"].toString()};
    showHud("加载中..."); // also keeps a second tap from opening a second page
    push.open(this, [this](CFWebViewController *page) {
        hideHud();
        if (page)
            navigation()->push(page);
    });
}
