#include "app/account/MyViewController.h"

#include "app/account/MeHeader.h"
#include "app/account/profile/ZZMyAccountViewController.h"
#include "app/account/settings/MySettingViewController.h"
#include "app/account/settings/ZZAboutUsViewController.h"
#include "app/common/Today.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/MenuList.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/session/SchoolPrompt.h"
#include "app/session/Session.h"
#include "app/web/CnTopShareView.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int signedAlready = 4513;

sharing::Content recommendation()
{
    return {.title = "Tovani教育，智能教学系统",
            .text = "专业练与测，刷题神器；有问题随时问，专业老师即时回答...",
            .address = QUrl(configuration::text("website")).resolved({"/common/download_app_select"}).toString(),
            .picture = "icon_share"};
}

}

void MyViewController::viewDidLoad()
{
    setBarHidden(true);
    list = new MenuList(this, 37);
    list->pulled = [this] { createData(); };
    header = new MeHeader;
    connect(header, &MeHeader::tapped, this, &MyViewController::openProfile);
    connect(header, &MeHeader::signTapped, this, &MyViewController::sign);
    list->setHeader(header);
    startWith(settings().text(keys::uid));

    connect(&Today::instance(), &Today::changed, this, [this] { header->showSigned(session::hasSignedToday()); });
}

void MyViewController::viewWillAppear()
{
    if (const QString uid = settings().text(keys::uid); uid != student)
        startWith(uid);
    header->showSigned(session::hasSignedToday());
    if (session::isSignedIn() && settings().boolean(keys::picChange)) {
        settings().set(keys::picChange, 0);
        createData();
    }
    if (session::isSignedIn())
        SchoolPrompt::showWhenNeeded(*this);
    else if (!isPresenting())
        present(destinations::login());
}

void MyViewController::startWith(const QString &uid)
{
    student = uid;
    if (mySettingVC)
        std::exchange(mySettingVC, nullptr)->deleteLater();
    showStored();
}

// Until the service tells the rest.
void MyViewController::showStored()
{
    header->showProfile(settings().value(keys::myInfo).toMap());
    balance = "--"; // as in the wallet
    showRows("0.00");
    settings().set(keys::picChange, 1);
}

void MyViewController::createData()
{
    const auto answered = [this, uid = settings().text(keys::uid),
                           token = settings().text(keys::token)](const Reply &reply) {
        list->endRefresh();
        if (!session::isSignedIn() || uid != settings().text(keys::uid))
            return;
        if (reply.err_no() == session::notSignedIn && token != settings().text(keys::token))
            createData(); // the service has renewed the token meanwhile
        else
            takeProfile(reply);
    };
    api().myInfoDetailCompleteBlock({this, answered});
}

void MyViewController::takeProfile(const Reply &reply)
{
    if (reply.err_no() == session::notSignedIn) {
        settings().remove(keys::myInfo);
        showStored();
        if (isOnScreen())
            present(destinations::login());
        return;
    }
    const QVariantMap results = reply.results().toMap();
    if (!saysSuccess(reply) || results.isEmpty()) {
        settings().set(keys::picChange, 1); // the next visit tries again
        return showRows(balance);
    }
    QVariantMap myInfo;
    for (const char *key : {"full_name", "mobile", "pic"})
        if (results.contains(key))
            myInfo[key] = results[key].toString();
    if (!myInfo.isEmpty())
        settings().set(keys::myInfo, myInfo);
    header->showProfile(results);
    if (!results["balance"].isNull())
        balance = results["balance"].toString();
    showRows(balance);
}

void MyViewController::updateValueWithString(const QString &name)
{
    QVariantMap myInfo = settings().value(keys::myInfo).toMap();
    myInfo["full_name"] = name;
    settings().set(keys::myInfo, myInfo);
    header->showProfile(myInfo);
}

void MyViewController::showRows(const QString &amount)
{
    const auto opens = [this](ViewController *(*make)()) { return [=, this] { open(make()); }; };
    const QList<TextRun> money{{amount, theme::danger, 16}, {"元", theme::danger, 10, true}};
    list->setGroups({{{{"qianbao_icon", "我的钱包", opens(destinations::wallet), money}}},
                     {{{"person_coin", "我的Kubit", opens(destinations::points)},
                       {"person_problems", "我的提问", opens(destinations::ownQuestions)}}},
                     {{{"person_error", "我的错题", opens(destinations::wrongQuestions)},
                       {"person_collection", "我的收藏", opens(destinations::collection)},
                       {"person_historyTest", "我的下载", opens(destinations::downloads)}}},
                     {{{"scan2", "扫一扫", [this] { destinations::scan(*this); }},
                       {"person_recommend", "推荐好友下载", [this] { CnTopShareView::show(recommendation(), this); }},
                       {"person_about", "关于", [this] { open(new ZZAboutUsViewController); }}}},
                     {{{"person_setting", "设置", [this] { openSettings(); }}}}});
}

void MyViewController::sign()
{
    api().getMySignCompleteBlock(waiting(text("wait"), this, [this](const Reply &reply) {
        if (reply.err_no() == session::notSignedIn)
            return Alert{.title = text("prompt"),
                         .message = "您还没有登录",
                         .chosen = [this](int, const QStringList &) { createData(); }}
                .show(this);
        if (isConfirmed(reply))
            emit Notifications::instance().customAlertView();
        else if (reply.err_no() != signedAlready)
            return api().showProgressHUDWith(reply);
        session::keepSignStatus("1");
        header->showSigned(true);
    }));
}

void MyViewController::open(ViewController *screen)
{
    screen->setHidesTabBar(true);
    navigation()->push(screen);
}

void MyViewController::openSettings()
{
    if (!mySettingVC)
        mySettingVC = new MySettingViewController(this);
    open(mySettingVC);
}

void MyViewController::openProfile()
{
    auto *profile = new ZZMyAccountViewController;
    connect(profile, &ZZMyAccountViewController::nameSaved, this, &MyViewController::updateValueWithString);
    open(profile);
}
