#include "app/session/Destinations.h"

#include "app/account/HYLoginViewController.h"
#include "app/account/MyViewController.h"
#include "app/home/StartPageViewController.h"
#include "app/home/XGIndexViewController.h"
#include "app/homework/classics/XGFamousListVC.h"
#include "app/homework/list/HomeWorkListViewController.h"
#include "app/homework/papers/XGDownLoadListViewController.h"
#include "app/shell/ComingSoonViewController.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/ui/NavigationController.h"

namespace destinations {
namespace {

ViewController *comingSoon(const QString &title, const QString &state = {})
{
    return new ComingSoonViewController(title, state);
}

}

ViewController *home() { return new XGIndexViewController; }

ViewController *messages()
{
    return comingSoon("消息",
                      Chirpa::sharedInstance().chatManager.isConnected() ? QString() : text("messages.notConnected"));
}

ViewController *me() { return new MyViewController; }

ViewController *practice() { return comingSoon("练与测"); }
ViewController *listening() { return comingSoon("听力突破"); }
ViewController *classics() { return new XGFamousListVC; }
ViewController *homework() { return new HomeWorkListViewController; }
ViewController *lives() { return comingSoon("直播课"); }
ViewController *tutoringCamera() { return comingSoon("拍照答疑"); }
ViewController *askQuestion() { return comingSoon("提问"); }
ViewController *scan() { return comingSoon("扫一扫"); }

ViewController *downloads() { return new XGDownLoadListViewController; }

ViewController *login(bool backView)
{
    auto *screen = new HYLoginViewController;
    screen->backView = backView;
    return new NavigationController(screen);
}

ViewController *registration() { return comingSoon("注册"); }
ViewController *schoolPicker() { return comingSoon("学校选择"); }

ViewController *guide() { return new StartPageViewController; }
ViewController *call(const CPCallSession &, bool, const QString &, const QString &) { return comingSoon("通话"); }

}
