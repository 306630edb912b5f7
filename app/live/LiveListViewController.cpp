#include "app/live/LiveListViewController.h"

#include "app/basicdata/CFReadlocData.h"
#include "app/basicdata/XGDropListView.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/StripeTabs.h"
#include "app/common/views/XGNoDataView.h"
#include "app/live/DefConfig.h"
#include "app/live/PlayViewController.h"
#include "app/live/PublishViewController.h"
#include "app/live/ReplayViewController.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Destinations.h"
#include "platform/base/Configuration.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int sizeNum = 10;

/// The kinds of examination, under the names by which the drop-down list knows subjects.
QVariantList filterRows()
{
    QVariantList rows;
    for (const QVariant &kind : CFReadlocData::getArrayBasicDataWithFileName("ExaminationPaperType"))
        rows.append(QVariantMap{{"Subject", kind.toMap()["param_value"]}, {"ID", kind.toMap()["id"]}});
    return rows;
}

}

LiveListViewController::LiveListViewController() { setHidesTabBar(true); }

void LiveListViewController::viewDidLoad()
{
    setTitle("直播");
    setFilterTitle("筛选");
    setBackground(theme::background);
    auto *tabs = new StripeTabs({"正在直播", "直播回放", "直播预告"}, this);
    place(tabs, [this] { return QRect(0, 0, width(), StripeTabs::usualHeight); });
    connect(tabs, &StripeTabs::changed, this, [this](int tab) {
        selectTag = LiveState(tab + 1);
        loadAfresh();
    });
    addList();
    loadAfresh();
}

void LiveListViewController::addList()
{
    list = new ListView(this);
    place(list, [this] { return rect().adjusted(0, StripeTabs::usualHeight + theme::gap, 0, 0); });
    list->setLook({.ground = theme::background, .row = theme::background, .lines = false, .highlights = false});
    list->columns = 2;
    list->rowCount = [this] { return int(resultList.size()); };
    list->rowHeight = [](int) { return LiveCollectionViewCell::rowHeight(); };
    list->showRows<LiveCollectionViewCell>(
        [this](int row, LiveCollectionViewCell &cell) { cell.show(resultList[row].toMap(), selectTag, row % 2 == 0); });
    list->tapped = [this](int row) { open(resultList[row].toMap()); };
    list->pulled = [this] { load(1, true); };
    list->endReached = [this] { load(pageNum + 1, true); };

    noDataView = new XGNoDataView("weike_nodata", "敬请期待哦~");
    noDataView->setParent(this);
    place(noDataView, [this] { return list->geometry(); });
}

void LiveListViewController::setFilterTitle(const QString &title)
{
    setRightItem({.text = title, .tapped = [this] { navigtionBarRightDidTap(); }});
}

void LiveListViewController::navigtionBarRightDidTap()
{
    delete xgDropListView;
    xgDropListView = new XGDropListView(filterRows());
    connect(xgDropListView, &XGDropListView::chosen, this, [this](const QString &title, qint64 id) {
        setFilterTitle(title);
        selectSubjectID = QString::number(id);
        loadAfresh();
    });
    xgDropListView->showInView(this);
}

void LiveListViewController::loadAfresh()
{
    resultList.clear();
    pageNum = 0;
    noDataView->hide();
    list->show();
    list->reload();
    load(1, false);
}

void LiveListViewController::load(int page, bool isFreshing)
{
    hints::showProgress("正在加载中...", this);
    api().getLivePlayListWithState(QString::number(int(selectTag)), selectSubjectID, page, sizeNum,
                                   {this, [=, this, number = ++loads](const Reply &reply) {
                                        if (number == loads)
                                            take(reply, page, isFreshing);
                                    }});
}

void LiveListViewController::take(const Reply &reply, int page, bool isFreshing)
{
    hints::endProgress(this);
    list->endRefresh();
    if (!reply.isAccepted())
        return page == 1 ? list->endLoading(!resultList.isEmpty()) : list->failLoading();
    const QVariantList rooms = reply.results("roomArray").toList();
    pageNum = page;
    resultList = page == 1 ? rooms : resultList + rooms;
    list->endLoading(!rooms.isEmpty());
    list->reload();
    const bool isEmpty = resultList.isEmpty() && !isFreshing;
    list->setVisible(!isEmpty);
    noDataView->setVisible(isEmpty);
}

void LiveListViewController::open(const QVariantMap &item)
{
    if (selectTag == LiveState::replay) {
        present(new ReplayViewController(item), false);
    } else if (selectTag == LiveState::living) {
        api().userInRoomWithID(item["id"].toString(), VUDFileHelper::userDefaults().text(keys::uid), {});
        play(item["play_url"].toString(), item);
    }
}

void LiveListViewController::play(const QString &address, const QVariantMap &item)
{
    DefConfig::sharedInstance().putPlayUrl(address);
    auto *player = new PlayViewController(item);
    connect(player, &PlayViewController::loginMethod, this, [this] { present(destinations::login(true)); });
    navigation()->push(player, false);
}

void LiveListViewController::zhibo()
{
    setRightItem({.text = "发布直播", .tapped = [this] { publishLive(); }, .isMain = true});
    auto *header = new QWidget;
    header->setFixedHeight(50);
    auto *liveChinese = new Button("语文直播间", {.fill = theme::danger}, header);
    liveChinese->setGeometry(theme::gap, 0, 120, 40);
    connect(liveChinese, &Button::clicked, this, [this] { play(configuration::text("livePlayUrl"), {}); });
    list->setHeader(header);
}

void LiveListViewController::publishLive()
{
    DefConfig store = DefConfig::sharedInstance();
    store.putPublishUrl(store.getPublishUrl().isNull() ? configuration::text("livePublishUrl") : store.getPublishUrl());
    navigation()->push(new PublishViewController, false);
}
