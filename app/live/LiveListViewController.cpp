#include "app/live/LiveListViewController.h"

#include "app/basicdata/CFReadlocData.h"
#include "app/basicdata/XGDropListView.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/StripeTabs.h"
#include "app/live/DefConfig.h"
#include "app/live/PlayViewController.h"
#include "app/live/PublishViewController.h"
#include "app/live/ReplayViewController.h"
#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Destinations.h"
#include "platform/base/Configuration.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int sizeNum = 10;

// The kinds of examination, under the names by which the drop-down list knows subjects.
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
        list->startOver();
    });
    addList();
}

// A class may have ended while the student was elsewhere.
void LiveListViewController::viewWillAppear()
{
    if (selectTag == LiveState::living)
        list->refresh();
}

void LiveListViewController::addList()
{
    const auto fetch = [this](int page, int size, const Completion &done) {
        api().getLivePlayListWithState(QString::number(int(selectTag)), selectSubjectID, page, size, done);
    };
    list = new PagedList(sizeNum, fetch, this);
    place(list, [this] { return rect().adjusted(0, StripeTabs::usualHeight + theme::gap, 0, 0); });
    list->setLook({.ground = theme::background, .row = theme::background, .lines = false, .highlights = false});
    list->setEmptyNote("weike_nodata", "敬请期待哦~");
    list->rowsOfReply = [](const Reply &reply) {
        return reply.isAccepted() ? std::optional(reply.results("roomArray").toList()) : std::nullopt;
    };
    list->columns = 2;
    list->rowHeight = [](int) { return LiveCollectionViewCell::rowHeight(); };
    list->showRows<LiveCollectionViewCell>(
        [this](int row, LiveCollectionViewCell &cell) { cell.show(list->entry(row), selectTag, row % 2 == 0); });
    list->tapped = [this](int row) { open(list->entry(row)); };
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
        list->startOver();
    });
    xgDropListView->showInView(this);
}

void LiveListViewController::open(const QVariantMap &item)
{
    if (selectTag == LiveState::replay) {
        navigation()->push(new ReplayViewController(item), false);
    } else if (selectTag == LiveState::living) {
        api().userInRoomWithID(item["id"].toString(), settings().text(keys::uid), {});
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
