#include "app/tutoring/question/FindTeacherVC.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/AlertBalanceView.h"
#include "app/net/Farewell.h"
#include "app/net/SocketManager.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Application.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "app/session/Undisturbed.h"
#include "app/tutoring/room/OTORealTimeVC.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/device/StayAwake.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"
#include "platform/ui/screens/Window.h"

#include <QGuiApplication>

using namespace std::chrono_literals;

namespace {

constexpr int firstOrder = 7000, balanceTooLow = 8000;
constexpr std::array frameOrder{1, 2, 3, 4, 3, 2, 1};

// A question that was taken back would end the lesson of the next one, should it arrive later, and its own lesson would
// be taken for that one's. So the next one waits until the service has answered, but not long: the line may be dead.
QPointer<QObject> request;

QPointer<QObject> holdUpTheNext()
{
    if (!request) {
        request = new QObject(qApp);
        QTimer::singleShot(api().timeout / 3, request, &QObject::deleteLater);
    }
    return request;
}

}

FindTeacherVC::FindTeacherVC(const Question &question) : question(question)
{
    setBarHidden(true);
    setHidesTabBar(true);
    setBackground(theme::background);
    timer.setSingleShot(true);
    timer.callOnTimeout(this, &FindTeacherVC::notFindTeaMethod);
}

void FindTeacherVC::viewDidLoad()
{
    createUI();
    new StayAwake(this);
    const Notifications *const notifications = &Notifications::instance();
    connect(notifications, &Notifications::weiXinNotification1, this, &FindTeacherVC::RechargeSuccessMethod);
    connect(notifications, &Notifications::zhiFuBaoNotification, this, &FindTeacherVC::RechargeSuccessMethod);
    connect(qApp, &QGuiApplication::lastWindowClosed, this, &FindTeacherVC::cancleSubmitQuestion);
    SocketManager::defaultSocketManager().socketCallBackAction = {this,
                                                                  std::bind_front(&FindTeacherVC::received, this)};
    updataMethod("1");
}

void FindTeacherVC::createUI()
{
    const auto top = [this] { return height() * 130 / 568; };
    gifImageView = new PictureView(this);
    place(gifImageView, [=, this] { return QRect(width() / 2 - 75, top(), 150, 150); });
    contentLabel = new Label(contentStr, {.alignment = Qt::AlignCenter, .lines = 3}, this);
    place(contentLabel, [=, this] { return QRect(width() / 2 - 85, top() + 160, 170, 70); });
    cancleBtn = new Button(
        text("cancel"), {.text = theme::text, .fill = theme::white, .border = {0xef, 0xef, 0xef}, .radius = 22}, this);
    place(cancleBtn, [this] { return QRect(width() / 2 - 40, height() - 88, 80, 44); });
    connect(cancleBtn, &Button::clicked, this, &FindTeacherVC::backBtnMethod);
    animate("OTO_gif_lx_");
}

void FindTeacherVC::updataMethod(const QString &type)
{
    if (request) {
        turn = std::make_unique<QObject>();
        connect(request, &QObject::destroyed, turn.get(), [=, this] { updataMethod(type); });
        return;
    }
    offer = std::make_shared<Offer>(Offer{.token = settings().text(keys::token)});
    undisturbed::whileItLasts(offer->search.get()); // the lesson may begin at any moment
    const auto answered = [offer = offer, screen = QPointer(this), request = holdUpTheNext()](const Reply &reply) {
        if (reply.isAccepted())
            offer->questionID = textForm(reply.results("question_id"));
        if (offer->search && screen)
            screen->submitted(reply);
        else if (reply.isAccepted())
            return offer->withdraw();
        delete request;
    };
    api().sendImageToTeacherWithSubject(question.subjectID, question.gradeStr, question.picUrl, type,
                                        farewell(answered));
}

void FindTeacherVC::submitted(const Reply &reply)
{
    if (reply.isAccepted() || hasTeacher) // the channel may be quicker than a reply that gets lost
        return;
    if (!reply.isLost)
        return refused(reply);
    // Else the channel tells what becomes of the question, if it stands.
    QTimer::singleShot(api().timeout / 2, offer->search.get(), [=, this] {
        if (!offer->isHeardOf)
            refused(reply);
    });
}

void FindTeacherVC::refused(const Reply &reply)
{
    offer.reset();
    if (!reply.isSuccess()) {
        api().showProgressHUDWith(reply);
        return backBtnMethod();
    }
    switch (reply.err_no()) {
    case firstOrder: return showAlertWithFirstOrder();
    case balanceTooLow: return notEnoughBalance(reply.err_msg());
    case session::notSignedIn:
        hints::showError("用户已离线，请重新登录!");
        SocketManager::closeSocket();
        return goBackTo(0, *this);
    default: hints::showError("问题提交失败!"); backBtnMethod();
    }
}

void FindTeacherVC::showAlertWithFirstOrder()
{
    auto *alert = new AlertBalanceView(AlertBalanceView::Type::FirstOrder, "您是首次使用Tovani辅导系统");
    alert->confirmButtonTapAction = [this] { updataMethod("2"); };
    alert->cancleButtonTapAction = [this] { backBtnMethod(); };
    alert->showInView(this);
}

void FindTeacherVC::notEnoughBalance(const QString &reason)
{
    auto *alert = new AlertBalanceView(AlertBalanceView::Type::BalanceTooLow, reason);
    alert->confirmButtonTapAction = [this] { navigation()->push(destinations::topUp(true)); };
    alert->cancleButtonTapAction = [this] { backBtnMethod(); };
    alert->showInView(this);
}

void FindTeacherVC::RechargeSuccessMethod()
{
    if (!offer && !hasTeacher && !isRemoved())
        updataMethod("1");
}

void FindTeacherVC::received(const QVariantMap &message)
{
    if (isRemoved()) // and the channel is closed
        return;
    const QString type = message["type"].toString();
    SocketManager::defaultSocketManager().callBackArray.clear();
    if (!offer) // the message has crossed the withdrawal
        return;
    if (type == "11")
        return openRoom(message);
    if (type != "10" && type != "12")
        return;
    offer->isHeardOf = true;
    contentStr = textForm(message["content"]);
    if (type == "10")
        return timer.start(3s);
    contentLabel->setText(contentStr);
    animate("OTO_gif_wait_");
}

void FindTeacherVC::animate(const QString &frames)
{
    auto next = [=, this, frame = std::size_t(0)]() mutable {
        gifImageView->setPicture(frames + QString::number(frameOrder[frame++ % frameOrder.size()]));
    };
    next();
    animation.disconnect(this);
    animation.callOnTimeout(this, next);
    animation.start(1400ms / frameOrder.size());
}

void FindTeacherVC::notFindTeaMethod()
{
    if (offer)
        offer->search.reset();
    animation.stop();
    gifImageView->setPicture("OTO_gif_noTea");
    contentLabel->setText(contentStr);
    cancleBtn->setText("我知道了");
    place(cancleBtn, [this] { return QRect(width() / 2 - 65, height() - 88, 130, 44); });
}

void FindTeacherVC::openRoom(const QVariantMap &message)
{
    hasTeacher = true;
    const QString room_id = textForm(message["room_id"]), token = std::exchange(offer, nullptr)->token;
    if (Window::key()->isHeld()) { // by a call, and the lesson is paid
        api().showBillingInfoWithroom_id(room_id, farewell(), token);
        contentStr = text("tutoring.inCall");
        return notFindTeaMethod();
    }
    animation.stop();
    SocketManager::defaultSocketManager().socketCallBackAction = {};
    const BKConnectInfo room{.domain = textForm(message["url"]),
                             .roomNumber = textForm(message["number"]),
                             .serviceType = BKConnectInfo::Training,
                             .nickName = settings().text(keys::nick),
                             .watchPassword = textForm(message["token"]),
                             .loginName = "ios",
                             .loginPassword = configuration::text("tutoringRoomPassword"),
                             .oldVersion = true};
    Application::instance().showHome(); // a notice may have led him elsewhere
    // The turning of the window is all the movement that it needs.
    navigation()->push(new OTORealTimeVC(room, room_id), false);
    Window::key()->leadElsewhere();
}

void FindTeacherVC::Offer::withdraw() const
{
    const auto answered = [request = holdUpTheNext()](const Reply &) { delete request; };
    api().stopFindTeacherWithQuestionID(questionID, farewell(answered), token);
}

void FindTeacherVC::cancleSubmitQuestion()
{
    timer.stop();
    turn.reset();
    if (const auto made = std::exchange(offer, nullptr)) {
        made->search.reset();
        if (!made->questionID.isEmpty())
            made->withdraw();
    }
}

void FindTeacherVC::backBtnMethod() { goBack(*this); }
