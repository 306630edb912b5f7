#include "app/tutoring/room/OTORealTimeVC.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/AlertBalanceView.h"
#include "app/net/Confirmation.h"
#include "app/net/Farewell.h"
#include "app/net/SocketManager.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Application.h"
#include "app/session/Notifications.h"
#include "app/session/Undisturbed.h"
#include "app/tutoring/room/BillingInfoVC.h"
#include "app/tutoring/room/RoomChat.h"
#include "app/tutoring/room/StatusRunTimingView.h"
#include "app/tutoring/room/TeacherVideo.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/ui/documents/BKDocView.h"
#include "classroom/ui/facade/BKBroadcastManager.h"
#include "classroom/ui/media/LessonDevice.h"
#include "platform/base/Configuration.h"
#include "platform/base/NetworkState.h"
#include "platform/base/Texts.h"
#include "platform/device/StayAwake.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"

#include <QDesktopServices>
#include <QGuiApplication>

using namespace std::chrono_literals;

namespace {

using Room = BKBroadcastDelegate;
using Status = StatusRunTimingView;

constexpr int logErrors = 0, logInfo = 2;

BKBroadcastManager &manager() { return BKBroadcastManager::sharedBroadcastManager(); }

const char *reasonFor(BKConnectResult result)
{
    using enum BKConnectResult;
    switch (result) {
    case NetworkError: return "网络不稳定";
    case RoomNotFound: return "连接失败,没找到房间";
    case WrongRoomNumber: return "房间号错误";
    case LoginFailed: return "登陆失败";
    case WrongWatchword: return "登录口令错误";
    case WrongUser: return "用户名错误";
    case InitFailed: return "初始化失败";
    case ThirdTokenError: return "第三方token错误";
    default: return "连接失败";
    }
}

// The frames of the room, from a design of 568 x 320 points.
struct Plan {
    explicit Plan(QSize size)
        : document(10, 10, 400 * size.width() / 568, size.height() - 20),
          video(size.width() - 10 - 138 * size.width() / 568, 10, 138 * size.width() / 568, 99 * size.height() / 320),
          end(video.x(), video.bottom() + 1, video.width(), 30 * size.height() / 320),
          chat(QPoint(video.x(), end.bottom() + 11), QPoint(video.right(), document.bottom()))
    {
    }

    QRect document, video, end, chat;
};

}

OTORealTimeVC::OTORealTimeVC(const BKConnectInfo &connectInfo, const QString &room_id)
    : connectInfo(connectInfo), room_id(room_id), token(settings().text(keys::token))
{
    setBarHidden(true);
    setBackHidden(true);
    setHidesTabBar(true);
    setBackground(theme::background);
    timer.callOnTimeout(this, &OTORealTimeVC::timeAction);
    billIsLate.setSingleShot(true);
    billIsLate.callOnTimeout(this, &OTORealTimeVC::giveUpBill);
}

OTORealTimeVC::~OTORealTimeVC()
{
    if (stage && !isInitiative)
        manager().invalidate();
}

void OTORealTimeVC::viewDidLoad()
{
    settings().set(keys::picChange, true);  // the balance is about to change
    settings().remove(keys::socketContent); // an earlier lesson's
    setup();
    followRoom();
    followDocuments();
    followDevices();
    SocketManager::defaultSocketManager().socketCallBackAction = {this,
                                                                  std::bind_front(&OTORealTimeVC::received, this)};
    connect(&Notifications::instance(), &Notifications::EnterForegroundActivateSpeaker, stage, [this] {
        if (!isActivateSpeaker)
            activateSpeaker();
    });
    connect(qApp, &QGuiApplication::lastWindowClosed, this, &OTORealTimeVC::exitRoomMethod);
    initBroadCastManager();
}

void OTORealTimeVC::viewWillAppear() { Application::instance().setAllowRotation(!isInitiative); }

// A call, or the page of a push, lies upright over a lesson that goes on.
void OTORealTimeVC::viewWillDisappear() { Application::instance().setAllowRotation(false); }

void OTORealTimeVC::viewRemoved()
{
    billIsLate.stop();
    isBilled = true; // what comes now has no screen left to lead to
    if (stage && leaveRoom())
        api().showBillingInfoWithroom_id(room_id, farewell(), token);
}

void OTORealTimeVC::setup()
{
    stage = new PictureView("OTO_BK", this);
    place(stage, [this] { return rect(); });
    new StayAwake(stage);
    undisturbed::whileItLasts(stage);
    const auto put = [this](QWidget *view, QRect Plan::*frame) {
        place(view, [=, this] { return Plan(size()).*frame; });
    };
    put(new PictureView("OTO_loading", stage), &Plan::document);
    put(docView = new BKDocView(stage), &Plan::document);
    docView->setGlkBackgroundColor(255, 255, 255);
    docView->setZoomEnabled(true);
    docView->setFullMode(false);
    docView->hide();
    put(video = new TeacherVideo(stage), &Plan::video);
    put(bottomView = new RoomChat(stage), &Plan::chat);

    auto *end = new Button(
        "结束", {.text = Qt::red, .fill = {255, 255, 255, 160}, .border = {0xef, 0xef, 0xef}, .size = 13, .radius = 0},
        stage);
    put(end, &Plan::end);
    connect(end, &Button::clicked, this, &OTORealTimeVC::back);

    auto *banner = new Panel({.fill = {0, 0, 0, 128}}, stage);
    place(banner, [this] { return QRect(0, 0, width(), 22); });
    noticeLabel = new Label({}, {.size = 12, .colour = theme::white, .alignment = Qt::AlignCenter}, banner);
    place(noticeLabel, [banner] { return banner->rect(); });
    banner->hide();

    setupForDismissKeyboard();
    QTimer::singleShot(4s, docView, &QWidget::show); // whatever the room has reported by then
}

void OTORealTimeVC::followRoom()
{
    const Room *const room = &broadcastDelegate;
    connect(room, &Room::didReceiveBroadcastConnectResult, this, &OTORealTimeVC::didReceiveBroadcastConnectResult);
    connect(room, &Room::broadcastManagerWillStartReconnect, this, [this] {
        Status::showWithStatus(
            text("tutoring.reconnecting"), Status::Mask::None, [this] { back(); }, Status::untilDismissed);
        emit NetworkState::instance().pathLost(); // or the bill might never come
    });
    connect(room, &Room::didReceiveBroadcastJoinResult, this, [](int result) {
        if (result == 0)
            Status::dismiss();
        else
            Status::showErrorWithStatus("加入直播失败");
    });
    connect(room, &Room::didSetStatus, this, [](BKBroadcastStatus status) {
        if (status == BKBroadcastStatus::Stopped)
            Status::showErrorWithStatus("直播已停止");
        else if (status == BKBroadcastStatus::Running)
            Status::dismiss();
    });
    connect(room, &Room::didSelfLeaveBroadcastFor, this, &OTORealTimeVC::exitRoomMethod);
    connect(room, &Room::upgradedAppDownLoadUrl, this, &OTORealTimeVC::askForUpgrade);
}

// What is being loaded in the background, or closed there, changes nothing on the stage.
void OTORealTimeVC::followDocuments()
{
    using Document = BKBroadcastDocumentDelegate;
    connect(&documentDelegate, &Document::didCloseDocument, this, [this](quint32 docID) {
        if (docView->shownDocument().value_or(docID) == docID)
            docView->hide();
    });
    connect(&documentDelegate, &Document::didSlideToPage, this, [this](quint32, quint32 docID) {
        if (docView->shownDocument() == docID && docView->isPageLoaded())
            docView->show();
    });
    connect(&documentDelegate, &Document::didFinishLoadingPage, this, [this](const BKDocPagePtr &, quint32 docID) {
        if (docView->shownDocument() == docID)
            docView->show();
        manager().activateSpeaker();
    });
}

void OTORealTimeVC::followDevices()
{
    using Audio = BKBroadcastAudioDelegate;
    connect(&audioDelegate, &Audio::isSpeakerAvailable, this, [this](bool available) {
        if (!available)
            activateSpeaker();
    });
    connect(&broadcastDelegate, &Room::didLoseDevice, this, &OTORealTimeVC::didLoseDevice);
    connect(&audioDelegate, &Audio::broadcastManagerDidActivateMicrophone, this,
            [this] { lostDevices.remove(device::Kind::microphone); });
    connect(&audioDelegate, &Audio::broadcastManagerDidActivateSpeaker, this,
            [this] { lostDevices.remove(device::Kind::speaker); });
    connect(&DeviceNotices::shared(), &DeviceNotices::returned, this,
            [this](device::Kind kind) { lostDevices.remove(kind); });
}

// Each page, and each request of the teacher, tries the device again: the student hears of it once.
void OTORealTimeVC::didLoseDevice(device::Kind kind, const QString &reason)
{
    if (std::exchange(lostDevices[kind], reason) != reason)
        hints::showError(lostDevices.values().join('\n'));
}

void OTORealTimeVC::initBroadCastManager()
{
    const QString log = configuration::text("classroomLog");
    CLogWrapper::Instance().SetLogLevel(LogLevel::Error); // the first lines come before the log has its file
    if (log == "file")
        manager().redirectLogToFile(); // for a diagnosis that the room may ask for
    manager().setLogLevel(log.isEmpty() ? logErrors : logInfo);
    manager().setBroadcastDelegate(&broadcastDelegate);
    manager().setVideoDelegate(&video->videoDelegate);
    manager().setDesktopShareDelegate(&video->desktopShareDelegate);
    manager().setAudioDelegate(&audioDelegate);
    manager().setHardwareAccelerateDecodeSupport(true);
    manager().setDocumentView(docView);
    manager().setDocumentDelegate(&documentDelegate);
    manager().setChatDelegate(&bottomView->delegate);
    if (!manager().connectBroadcastWithConnectInfo(connectInfo))
        ShowAlertMessage("参数不正确");
}

void OTORealTimeVC::didReceiveBroadcastConnectResult(BKConnectResult result)
{
    if (result == BKConnectResult::NetworkError) // the teacher waits for a while
        QTimer::singleShot(2s, stage, [this] {
            if (!isInitiative)
                manager().connectBroadcastWithConnectInfo(connectInfo);
        });
    if (result != BKConnectResult::Success)
        Status::showErrorWithStatus(reasonFor(result));
    else if (!manager().join())
        Status::showErrorWithStatus("加入直播失败");
}

// The lesson cannot begin: the service takes only newer clients.
void OTORealTimeVC::askForUpgrade(const QString &address)
{
    Alert{.message = text("tutoring.outdated") + '\n' + address,
          .buttons = {text("cancel"), "立即升级"},
          .chosen =
              [address](int button, const QStringList &) {
                  if (const QUrl url(address); button == 1 && configuration::isWebAddress(url))
                      QDesktopServices::openUrl(url);
              },
          .isUnasked = true}
        .show(this);
}

void OTORealTimeVC::activateSpeaker() { isActivateSpeaker = manager().activateSpeaker(); }

void OTORealTimeVC::received(const QVariantMap &message)
{
    const QString type = message["type"].toString();
    if (type == "13" && !isInitiative) {
        countDown = integerForm(message["time"]);
        showTimeLeft();
        timer.start(1s);
    } else if (type == "8") {
        socketDict = message;
        settings().set(keys::socketContent, message);
        leaveRoom();
        if (!isBilled)
            showBill();
    }
}

void OTORealTimeVC::showTimeLeft()
{
    noticeLabel->setText(QString("您的辅导课时不足啦，辅导将在%1秒后自动结束！").arg(countDown));
    noticeLabel->parentWidget()->show();
}

void OTORealTimeVC::timeAction()
{
    if (countDown <= 0)
        return exitRoomMethod();
    --countDown;
    showTimeLeft();
}

void OTORealTimeVC::back()
{
    auto *alert = new AlertBalanceView(AlertBalanceView::Type::Confirmation, "是否确定要断开连线老师?");
    alert->confirmButtonTapAction = [this] { exitRoomMethod(); };
    alert->showInView(stage);
}

void OTORealTimeVC::exitRoomMethod()
{
    if (!leaveRoom())
        return;
    showHud(text("tutoring.settling"));
    api().showBillingInfoWithroom_id(room_id, farewell([screen = QPointer(this)](const Reply &reply) {
                                         if (screen && !screen->isRemoved())
                                             screen->billed(reply);
                                     }));
}

void OTORealTimeVC::billed(const Reply &reply)
{
    if (isBilled) // the bill came first
        return;
    if (saysSuccess(reply))
        showBill();
    else if (reply.isSuccess())
        giveUpBill();
    else
        billIsLate.start(3s); // only the reply may be lost: the bill itself comes over the channel
}

void OTORealTimeVC::showBill()
{
    isBilled = true;
    billIsLate.stop();
    hideHud();
    if (isOnScreen())
        letBeSeen(navigation()); // the teacher may have ended the lesson in the middle of a tap
    goOn(*this, new BillingInfoVC(socketDict), false);
}

void OTORealTimeVC::giveUpBill()
{
    isBilled = true;
    hideHud();
    hints::showError("计费信息异常");
    goBackTo(0, *this);
}

// False when it has been left before.
bool OTORealTimeVC::leaveRoom()
{
    if (std::exchange(isInitiative, true))
        return false;
    manager().invalidate();
    manager().setLogLevel(logErrors);
    manager().redirectLogToTerminal();
    timer.stop();
    Status::dismiss();
    stage->hide();
    stage->deleteLater(); // one of its delegates may be telling of the end
    Application::instance().setAllowRotation(false);
    return true;
}
