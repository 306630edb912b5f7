#include "app/account/settings/MySettingViewController.h"

#include "app/account/settings/PasswordCheckViewController.h"
#include "app/account/settings/ZZFeedbackViewController.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/MenuList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Destinations.h"
#include "app/session/Session.h"
#include "platform/base/Background.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/NavigationController.h"

#include <QDirIterator>

namespace {

// The folders stay: the caches that are at work would not make them again. Links are removed, not followed.
bool removeFilesBelow(const QString &folder)
{
    QDirIterator files(folder, QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
    while (files.hasNext())
        QFile::remove(files.next());
    return true;
}

}

void MySettingViewController::viewDidLoad()
{
    setTitle("设置");
    feedbackVC = new ZZFeedbackViewController(this);
    myTableView = new MenuList(this);
    myTableView->setButton("退出", {.fill = theme::danger, .size = 16}, session::signOut);
    showRows();
}

void MySettingViewController::viewWillAppear()
{
    api().getuserrMobileCompleteBlock({this, [this](const Reply &reply) {
                                           if (!reply.isSuccess())
                                               api().showProgressHUDWith(reply);
                                           if (!reply.isAccepted() || !session::isSignedIn())
                                               return;
                                           if (!reply.results("email").isNull())
                                               settings().set(keys::email, reply.results("email"));
                                           mobile = reply.results("mobile").toString();
                                           if (!mobile.isEmpty())
                                               settings().set(keys::StuMobile, mobile);
                                           showRows();
                                       }});
}

void MySettingViewController::showRows()
{
    myTableView->setGroups(
        {{{{{}, "更换账号", [this] { navigation()->push(new ExchangeMobileVC); }, {{mobile}}},
           {{}, "修改密码", [this] { navigation()->push(new SettingPwdVC); }},
           {{}, "绑定邮箱", [this] { navigation()->push(new WithEmailVC); }, {{settings().text(keys::email)}}}}},
         {{{{}, "消息设置", [this] { navigation()->push(destinations::messagingSettings()); }},
           {{}, "黑名单", [this] { navigation()->push(destinations::blockList()); }}}},
         {{{{}, "意见反馈", [this] { navigation()->push(feedbackVC); }}, {{}, "清除缓存", [this] { clearCache(); }}}}});
}

void MySettingViewController::clearCache()
{
    showHud(text("wait"));
    inBackground([caches = folders::caches()] { return removeFilesBelow(caches); }, this,
                 [this](bool) {
                     hideHud();
                     showHint("清除成功");
                 });
}
