#include "app/live/PlayViewController.h"

#include "app/account/AlertLoginView.h"
#include "app/live/DefConfig.h"
#include "app/live/LiveShare.h"
#include "app/live/PlayerNotice.h"
#include "app/live/comments/BulletView.h"
#include "app/live/comments/InputFloatingView.h"
#include "app/live/comments/LiveChat.h"
#include "app/net/Farewell.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Session.h"
#include "app/web/CnTopShareView.h"
#include "platform/base/Texts.h"
#include "platform/device/Presence.h"
#include "platform/stream/LivePlayer.h"
#include "platform/ui/controls/TextArea.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>

namespace {

constexpr std::chrono::seconds longestSilence{15};

}

PlayViewController::PlayViewController(const QVariantMap &liveDict) : liveDict(liveDict)
{
    silence.setSingleShot(true);
    silence.setInterval(longestSilence);
    connect(&silence, &QTimer::timeout, this, &PlayViewController::loseSignal);
}

PlayViewController::~PlayViewController() = default;

void PlayViewController::viewDidLoad()
{
    StreamScreen::viewDidLoad();
    loadLivePlayer();
    uidStr = LiveChat::viewerId();
    connectDM();
    addChatToolBar();
    addCornerButton(1, "live_capture", text("live.capture"), [this] { capAction(); });
    bulletManager.generateBulletBlock = [this](BulletView *bullet) { addBulletView(bullet); };
    connect(&Presence::instance(), &Presence::seenChanged, this, [this](bool isSeen) {
        if (!isSeen)
            backBtnMethod();
    });
    connect(qApp, &QGuiApplication::lastWindowClosed, this, &PlayViewController::backBtnMethod);
}

void PlayViewController::viewRemoved()
{
    lp.reset();
    silence.stop();
    signalLost.close();
    client.reset();
    bulletManager.stop();
    if (loginView)
        loginView->dismissFloatView();
    if (session::isSignedIn() && !liveDict.isEmpty())
        api().userOutRoomWithID(liveDict["id"].toString(), uidStr, farewell());
    StreamScreen::viewRemoved();
}

void PlayViewController::loadLivePlayer()
{
    video->setBackground(theme::white);
    lp = std::make_unique<LivePlayer>(DefConfig::sharedInstance().getPlayUrl(),
                                      stream::Playback::Options{.bufferTime = 1000, .maxBufferTime = 2000},
                                      video->inlet());
    new PlayerNotice(*lp, text("live.waiting"), this);
    silence.start();
    connect(lp.get(), &LivePlayer::stateChanged, this, &PlayViewController::followPlayer);
}

void PlayViewController::followPlayer()
{
    using enum LivePlayer::State;
    const LivePlayer::State state = lp->state();
    const bool wasSilent = std::exchange(isSilent, state != ended && state != playing && state != pictureless);
    if (!isSilent) {
        silence.stop();
        signalLost.close();
    } else if (!wasSilent) { // a playlist that stands still is tried anew for ever, and its state goes to and fro
        silence.start();
    }
    const auto leave = [this](int, const QStringList &) { backBtnMethod(); };
    if (state == ended)
        signalLost.show({.title = text("prompt"), .message = "直播已结束", .chosen = leave});
}

// The stream of a class that is over never comes, and its server says nothing.
void PlayViewController::loseSignal()
{
    signalLost.show({.title = text("prompt"),
                     .message = text("live.noSignal"),
                     // The return key of who is writing a comment just then waits on.
                     .buttons = {text("live.leave"), text("live.waitOn")},
                     .chosen = [this](int button, const QStringList &) {
                         if (button == 0)
                             backBtnMethod();
                     }});
}

void PlayViewController::connectDM()
{
    if (liveDict.isEmpty())
        return;
    client = std::make_unique<LiveChat>(uidStr, liveDict["id"].toString());
    connect(client.get(), &LiveChat::disconnected, this, [] { hints::showError("断开连接"); });
    connect(client.get(), &LiveChat::received, this, [this](const QString &line, bool isOwn) {
        if (!isShowDM)
            return;
        bulletManager.add(line, isOwn);
        if (!shareSheet)
            bulletManager.start();
    });
}

void PlayViewController::addChatToolBar()
{
    chatToolBar = new InputFloatingView(this);
    chatToolBar->setMaxTextInputViewHeight(100);
    connect(chatToolBar, &InputFloatingView::inputTextViewWillBeginEditing, this, [this] {
        if (!session::isSignedIn())
            unLoadPromptMethod();
    });
    connect(chatToolBar, &InputFloatingView::didSendText, this, [this](const QString &comment) {
        if (!session::isSignedIn()) // a text can be dragged in without a tap into the field
            unLoadPromptMethod();
        else if (client)
            client->didSendText(comment);
    });
    connect(chatToolBar, &InputFloatingView::sharePressed, this, &PlayViewController::share);
    connect(chatToolBar, &InputFloatingView::didStyleChangeToRecord, this, [this](bool bulletsOff) {
        isShowDM = !bulletsOff;
        if (bulletsOff)
            bulletManager.stop();
    });
}

// Nobody could read the comments on the sheet's dark ground: they wait.
void PlayViewController::share()
{
    bulletManager.stop();
    shareSheet = CFShareView::show(liveShare::ofLive(liveDict), this);
    connect(shareSheet, &QObject::destroyed, this, [this] {
        if (!isRemoved())
            bulletManager.start();
    });
}

void PlayViewController::addBulletView(BulletView *bullet)
{
    bullet->setParent(this);
    bullet->move(width() + BulletView::lead, 100 + 34 * bullet->trajectory);
    bullet->startAnimation();
}

void PlayViewController::unLoadPromptMethod()
{
    chatToolBar->inputTextView->setReadOnly(true);
    chatToolBar->inputTextView->clearFocus();
    if (loginView)
        loginView->dismissFloatView();
    loginView = new AlertLoginView;
    connect(loginView, &AlertLoginView::isYesLogin, this, [this](bool login) {
        chatToolBar->inputTextView->setReadOnly(false);
        if (!login)
            return;
        backBtnMethod();
        emit loginMethod();
    });
    loginView->showInView(*Window::key());
}
