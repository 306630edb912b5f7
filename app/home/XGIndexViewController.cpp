/*
 * Puts the home page together and decides where a tap, a push or a notice leads. viewDidLoad()
 * builds the bar and the turning menu, asks the service for notices and connects the app's
 * notifications to the page's own methods. The menu sends entries that need an account through
 * checkLogin() first. A notice goes from loadRollPicture() to offerNotice(), which waits until the
 * page lies free, then to showNotice() and, on a tap, to openNotice(). The flag showNoticeView,
 * read again in viewWillAppear(), has a say in whether one is shown.
 */
#include "app/home/XGIndexViewController.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/AlertBalanceView.h"
#include "app/home/ADRotateView.h"
#include "app/home/CustomizeCameraSinglenton.h"
#include "app/home/NoticeView.h"
#include "app/home/StartNotices.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/push/CFJpushListViewController.h"
#include "app/push/Push.h"
#include "app/session/Application.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/session/SchoolPrompt.h"
#include "app/session/ServiceManager.h"
#include "app/session/Session.h"
#include "app/web/CFShareWebView.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/Theme.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Keyboard.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"
#include "platform/ui/screens/Window.h"

#include <QDesktopServices>
#include <QGuiApplication>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds lookingRound = 2s;

struct Entry {
    const char *title;
    const char *picture;
    // A function instead of a screen, so that a screen is made only when its entry is chosen.
    ViewController *(*screen)();
    bool needsLogin = false;
};

// The order counts: the position of an entry is the number that select() receives for it, and the
// number after the last one, here 5, stands for tutoring.
constexpr Entry entries[] = {
    {"练与测", "lianyuce", &destinations::practice},
    {"听力突破", "tinglitupo", &destinations::listening},
    {"名著阅读", "mingzhudaodu", &destinations::classics},
    {"我的作业", "wodezhuoye", &destinations::homework, true},
    {"直播课", "ziboke", &destinations::lives},
};

void openOutside(const QString &address)
{
    if (const QUrl url(address); configuration::isWebAddress(url))
        QDesktopServices::openUrl(url);
}

void showWaitOTO(const QString &hours, QWidget *opener)
{
    (new AlertBalanceView(AlertBalanceView::Type::NotOpen, hours.isEmpty() ? text("tutoring.closed") : hours))
        ->showInView(opener);
}

void askForUpdate(QWidget *opener)
{
    auto *alert = new AlertBalanceView(AlertBalanceView::Type::Upgrade, {});
    alert->confirmButtonTapAction = [] { openOutside(configuration::text("storePage")); };
    alert->showInView(opener);
}

}

void XGIndexViewController::viewDidLoad()
{
    auto *title = new PictureView("nav_tovani", nullptr);
    title->setMaximumSize(92, 30);
    setTitleView(title);
    setBackground(theme::background);
    setLeftItem({.picture = "scan3", .tapped = [this] { destinations::scan(*this); }});
    showPushButton();
    TurntableView();
    loadRollPicture();

    const Notifications &notifications = Notifications::instance();
    connect(&notifications, &Notifications::notRead, this, &XGIndexViewController::showPushButton);
    connect(&notifications, &Notifications::read, this, &XGIndexViewController::showPushButton);
    connect(&notifications, &Notifications::PresentViewPaper, this, [this] { open(destinations::homework()); });
    connect(&notifications, &Notifications::PresentView, this, &XGIndexViewController::homeWorkList);
    connect(&notifications, &Notifications::jPushMsg, this, &XGIndexViewController::loadPush);
}

void XGIndexViewController::viewWillAppear()
{
    // For a stranger showNoticeView keeps the value it had, which is true at first.
    if (!session::isSignedIn())
        return;
    showNoticeView = settings().boolean(keys::school_s);
    SchoolPrompt::showWhenNeeded(*this);
}

// Sets the whole item anew, because its picture is chosen only here. That is why both the read and
// the unread notification lead to this method.
void XGIndexViewController::showPushButton()
{
    const bool unread = settings().boolean(keys::notRead);
    setRightItem(
        {.picture = unread ? "icon-PushMsg5" : "tongzhi", .tapped = [this] { open(new CFJpushListViewController); }});
}

void XGIndexViewController::TurntableView()
{
    place(new PictureView("index_background", this), [this] { return rect(); });
    // The sky and the hills keep their shape however long the window is.
    const auto strip = [this](int top) { return QRect(0, top, width(), width() * 2 / 5); };
    place(new PictureView("index_sky", this), [=] { return strip(0); });
    // In a window 320 wide each strip is 128 high, and this one begins 128 above the bottom edge.
    place(new PictureView("index_hills", this), [=, this] { return strip(height() - width() * 2 / 5); });

    // A square with a margin of 20 at either side: a width of 320 gives a side of 280. The picture
    // and the menu over it share this function, so they stay aligned when the page changes its
    // size.
    const auto middle = [this] {
        const int side = width() - 40;
        return QRect(20, (height() - side) / 2, side, side);
    };
    place(new PictureView("sehuan", this), middle);
    QList<ADRotateView::Item> items;
    for (const Entry &entry : entries)
        items.append(ADRotateView::Item{entry.title, entry.picture});
    auto *menu = new ADRotateView(items, "saoyisao", this);
    place(menu, middle);
    connect(menu, &ADRotateView::didSelectedItem, this, &XGIndexViewController::select);
}

void XGIndexViewController::select(int item)
{
    // Has to be asked first, since this number lies one past the end of entries.
    if (item == std::ssize(entries))
        startTutoring();
    else if (!entries[item].needsLogin || checkLogin())
        open(entries[item].screen());
}

void XGIndexViewController::homeWorkList()
{
    if (checkLogin())
        open(destinations::homework());
}

void XGIndexViewController::Questionandanswer()
{
    if (checkLogin())
        open(destinations::askQuestion());
}

bool XGIndexViewController::checkLogin()
{
    if (!session::isSignedIn())
        present(destinations::login());
    // The session is read again after present(), so callers go on only if the student is signed in
    // at that moment.
    return session::isSignedIn();
}

void XGIndexViewController::loadPush(const QVariantMap &payload)
{
    Push::fromPayload(payload).open(this, [this](CFWebViewController *page) {
        if (!page)
            return;
        page->setHidesTabBar(true);
        goOn(*this, page);
    });
}

void XGIndexViewController::open(ViewController *screen)
{
    screen->setHidesTabBar(true);
    navigation()->push(screen);
}

// Passes one gate after another: the login, a reply that arrives while this page is on screen, the
// service's own view of the login, its consent, the opening state and the version. Each gate that
// stays shut returns, so the list of ids is stored only when all are passed.
void XGIndexViewController::startTutoring()
{
    if (!checkLogin())
        return;
    showHud(text("wait"));
    api().getOTOVersionCompleteBlock({this, [this](const Reply &reply) {
                                          // Comes before all the checks, so that no early return
                                          // leaves the waiting sign standing.
                                          hideHud();
                                          if (!reply.isSuccess() || !isOnScreen())
                                              return;
                                          // Asked before isAccepted(), so that a login the service
                                          // no longer knows leads to the login screen and not to a
                                          // message about the refusal.
                                          if (reply.err_no() == session::notSignedIn)
                                              return present(destinations::login());
                                          if (!reply.isAccepted())
                                              return api().showProgressHUDWith(reply);
                                          const QVariantMap state = reply.results("ios").toMap();
                                          // A missing field reads as 0: without open_type tutoring
                                          // counts as closed, and without tutor_version an update
                                          // is asked for.
                                          if (state["open_type"].toInt() != 1)
                                              return showWaitOTO(reply.results("time").toString(), this);
                                          if (state["tutor_version"].toInt() != 1)
                                              return askForUpdate(this);
                                          ServiceManager::defaultServiceManager().banIDArray =
                                              reply.results("set").toStringList();
                                          CustomizeCameraSinglenton::ShowControllerWithViewController(*this);
                                      }});
}

void XGIndexViewController::loadRollPicture()
{
    api().rollPicWithCompleteBlock({this, [this](const Reply &reply) {
                                        const QVariantList notices = reply.results("jump_banner").toList();
                                        // With a refused reply or an empty list
                                        // startnotices::next() is not called, so the day is not
                                        // noted either.
                                        if (reply.isAccepted() && !notices.isEmpty())
                                            offerNotice(notices);
                                    }});
}

// Whatever is told or tapped comes before what is advertised: a notice waits until this page lies free before the
// student, and lets who has just arrived look round first.
void XGIndexViewController::offerNotice(const QVariantList &notices)
{
    const auto isFree = [this] {
        const bool isTouched = QGuiApplication::mouseButtons() != Qt::NoButton;
        return isOnScreen() && !isTouched && !hasHud() && !Window::key()->keyboard().areScreensCovered();
    };
    // The page is looked at twice: wasFree holds its state when the timer is set, and isFree() is
    // asked again when it fires. Unless both are true the wait starts over, so a finger that is
    // down at either moment costs another 2 seconds, or 10 milliseconds without animation. The
    // timer belongs to this page and does not fire once the page is gone.
    QTimer::singleShot(theme::isAnimated() ? lookingRound : 10ms, this, [=, this, wasFree = isFree()] {
        if (!wasFree || !isFree())
            return offerNotice(notices);
        // Who has come for a push is not held up.
        const bool mayShow = showNoticeView && !Application::instance().isPushView;
        // Called even when mayShow is false, because next() also takes note of a new day.
        if (const auto notice = startnotices::next(notices, mayShow))
            showNotice(*notice);
    });
}

void XGIndexViewController::showNotice(const QVariantMap &notice)
{
    NoticeView::showInView(notice, this, [=, this] { openNotice(notice); });
}

void XGIndexViewController::openNotice(const QVariantMap &notice)
{
    using startnotices::Mode;
    const QString address = notice["url"].toString();
    const Mode mode = startnotices::modeOf(notice);
    // Holds for both ways out below: without a web address a tap opens nothing.
    if (!configuration::isWebAddress(QUrl(address)))
        return;
    if (mode != Mode::Version)
        return open(new CFShareWebView(notice, mode == Mode::SharedPage));
    // A version notice that gets here has an address and a version_code. A code such as "1.2",
    // with three characters, opens the address outside the client, while "12" has two and opens
    // nothing.
    if (textForm(notice["version_code"]).size() > 2)
        openOutside(address);
}
