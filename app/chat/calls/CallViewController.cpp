/*
 * Shows one call and steers it through the call manager. viewDidLoad() builds the views and offers
 * either answering and rejecting or hanging up; these buttons ask the manager, and what comes of
 * it arrives in callSessionStatusChanged(), which hands it to didAccept(), didEnd() or didFail().
 * didAccept() sets acceptedAt, which the clock counts from and which later decides the words left
 * in the chat. isOver marks the end: finish() or abandon() sets it and writes the record, and
 * later status changes are dropped. Devices are released in finish() and again in viewRemoved().
 */
#include "app/chat/calls/CallViewController.h"

#include "app/chat/calls/CallButton.h"
#include "app/chat/calls/CallCamera.h"
#include "app/chat/calls/OpenGLView20.h"
#include "app/session/Application.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/device/Notification.h"
#include "platform/device/StayAwake.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"

#include <QGuiApplication>
#include <QPainter>

using namespace std::chrono_literals;

namespace {

// Frames on this screen are written for a page of 320 by 568 units; actionHeight is the strip at
// its bottom that holds the buttons.
constexpr double designWidth = 320, designHeight = 568, actionHeight = 180;
constexpr QColor wideButtonColour{191, 48, 49};

Label *addLabel(QWidget *parent, int size, const QRectF &frame, const QString &text = {})
{
    auto *label = new Label(text, {.size = size, .colour = theme::white, .alignment = Qt::AlignCenter}, parent);
    place(label, frame);
    return label;
}

// Keeps white letters readable on whatever the video shows: it darkens towards an edge of the screen.
class Shade : public QWidget
{
public:
    Shade(Qt::Edge edge, const QRectF &frame, QWidget *parent) : QWidget(parent), edge(edge)
    {
        place(this, frame);
        // Lowered beneath the labels and buttons that its parent already has, which would be
        // darkened otherwise. It needs its own show(), as a child added to a visible widget stays
        // hidden.
        lower();
        show();
    }

private:
    void paintEvent(QPaintEvent *) override
    {
        // The gradient starts at the chosen edge, where it is darkest, and is clear at the
        // opposite side: for the bottom edge it runs from height() up to 0.
        QLinearGradient shade(0, edge == Qt::TopEdge ? 0 : height(), 0, edge == Qt::TopEdge ? height() : 0);
        shade.setStops({{0, QColor(0, 0, 0, 150)}, {0.5, QColor(0, 0, 0, 110)}, {1, theme::clear}});
        QPainter(this).fillRect(rect(), shade);
    }

    const Qt::Edge edge;
};

// Of a call that was never accepted: its record in the chat, and what the student is told.
std::pair<const char *, const char *> wordsFor(CPCallReason reason)
{
    switch (reason) {
    case CPCallReason::Busy: return {"call.in", "call.in"};
    case CPCallReason::Reject: return {"call.rejected", "call.rejected"};
    case CPCallReason::Hangup: return {"call.cancel", "call.cancel"};
    case CPCallReason::Timeout: return {"call.over", "call.noAnswer"};
    case CPCallReason::Failure: return {"call.over", "call.connectFailed"};
    default: return {"call.over", "call.over"};
    }
}

}

CallViewController::CallViewController(const CPCallSession &session, bool isIncoming)
    : manager(Chirpa::sharedInstance().callManager), session(session), isIncoming(isIncoming)
{
    manager.setSound(devices);
    connect(&manager, &CPCallManager::callSessionStatusChanged, this, &CallViewController::callSessionStatusChanged);
    connect(&manager, &CPCallManager::callSessionNetWorkStatusChanged, this,
            [this](const CPCallSession &, int, const CPOutcome &error) {
                trouble = error ? error->errorCode : 0;
                showCondition();
            });
    connect(&manager, &CPCallManager::callSessionDataStatusChanged, this,
            [this](const CPCallSession &, CPCallDataStatus status) {
                using enum CPCallDataStatus;
                // One signal carries two independent facts. Mute and Unmute leave the pause alone,
                // and a status other than these two leaves the muting alone, so a party can be
                // both muted and paused.
                if (status == Mute || status == Unmute)
                    isPeerMuted = status == Mute;
                else
                    isPeerPaused = status == VideoPause;
                showCondition();
            });
}

QString CallViewController::callTime(Clock::Duration passed)
{
    // 3725 seconds give 62 % 60 = 2 minutes and 5 seconds, "02:05", and as an hour has passed,
    // "01:" goes in front: "01:02:05".
    const QString time = QString::asprintf("%02d:%02d", int(passed / 1min % 60), int(passed / 1s % 60));
    return passed < 1h ? time : QString::asprintf("%02d:", int(passed / 1h)) + time;
}

void CallViewController::viewDidLoad()
{
    // Siblings stack in the order in which they are made: the background lies lowest, the video
    // over it, then the panels with the labels and the buttons.
    auto *background = new PictureView("callBg", this);
    background->setFit(PictureView::Fit::Stretched);
    place(background, {0, 0, designWidth, designHeight});
    if (hasVideo()) {
        videoView = new OpenGLView20(this);
        place(videoView, {0, 0, designWidth, designHeight});
    }
    setupTopView();
    actionView = new QWidget(this);
    place(actionView, {0, designHeight - actionHeight, designWidth, actionHeight});
    if (hasVideo())
        initializeCamera();

    statusLabel->setText(text(isIncoming ? "call.waiting" : "call.connecting"));
    if (isIncoming) {
        addWideButton("call.reject", designWidth / 4, 100, &CallViewController::rejectAction);
        addWideButton("call.answer", designWidth * 3 / 4, 100, &CallViewController::answerAction);
        ring();
    } else {
        addWideButton("call.hangup", designWidth / 2, 200, &CallViewController::hangupAction);
    }
    new StayAwake(this);
    const auto leaveCall = [this] {
        abandon(); // now, as the account's store is about to close
        closeScreen();
    };
    connect(&Notifications::instance(), &Notifications::studentChanged, this, leaveCall);
    connect(qApp, &QGuiApplication::lastWindowClosed, this, leaveCall); // the client may stay for what was handed in
    connect(qApp, &QCoreApplication::aboutToQuit, this, &CallViewController::abandon); // no event comes any more
}

void CallViewController::ring()
{
    letBeSeen(this); // it comes in the middle of anything
    ringing = CallDevices::ring();
    // The name may come only after the student has answered or the caller has given up. The check
    // of ringing then keeps a late notification from appearing, which nothing would take away
    // again.
    const auto notify = [this](const QString &name) {
        if (ringing)
            notification = showNotification(name + ' ' + text("call.waiting"), [] {}, {.isUrgent = true});
    };
    if (!Application::instance().isActive())
        People::shared().withNameOf(session.sessionChatter, {this, notify});
}

// The notification may lie over the window, where the state of the call is told.
void CallViewController::stopRinging()
{
    // Letting go of the device ends the sound. The notification may be gone already or never have
    // been shown; its QPointer is null then, and deleting null does nothing.
    ringing.reset();
    delete notification;
}

// The student has signed out or closed the window, or the screen is taken away from under its call.
void CallViewController::abandon()
{
    // Leaving by sign-out is followed by viewRemoved(), which comes here again, and a call that
    // finish() has closed comes here too; the exchange keeps both from ending the call and writing
    // its record twice. As isOver is set before the manager is told, a status change that this
    // brings about is ignored.
    if (std::exchange(isOver, true))
        return;
    manager.asyncEndCall(session.sessionId, CPCallReason::Hangup);
    insertMessageWithStr(session.sessionChatter, acceptedAt ? "call.over" : isIncoming ? "call.missed" : "call.cancel");
}

void CallViewController::viewRemoved()
{
    abandon();
    releaseDevices();
    // Calls clears its isShown on this signal. Until then it places no call and refuses those that
    // come in, so the signal must follow on each way out.
    emit Notifications::instance().callControllerClose();
}

void CallViewController::initializeCamera()
{
    // The preset has to be chosen before displayView() and outputSettings() are read, since both
    // derive their size from it, here 288 by 352.
    videoView->sessionPreset = OpenGLView20::Preset::Size352x288;
    manager.setDisplayView(session.sessionId, videoView->displayView());
    manager.setVideoAdaptive(true);
    camera = new CallCamera(manager, videoView->outputSettings(), this);
    // The height keeps the proportions of the page: 80 * 568 / 320 = 142 units, with a margin of
    // 10 at the right edge.
    place(camera, {designWidth - 90, 40, 80, 80 * designHeight / designWidth});
    // Made for video calls only, which is why finish() asks whether there are keepsakes; the two
    // buttons that use them are added for video calls alone.
    keepsakes.emplace(manager);
    onTap(this, [this] { viewTapAction(); });
}

void CallViewController::setupTopView()
{
    topView = new QWidget(this);
    place(topView, {0, 0, designWidth, 230});
    statusLabel = addLabel(topView, theme::body, {10, 18, designWidth - 20, 24});
    timeLabel = addLabel(topView, 12, {0, 44, designWidth, 20});
    conditionLabel = addLabel(topView, 12, {95, 64, designWidth - 190, 20});
    identityView = new QWidget(topView);
    place(identityView, {0, 0, designWidth, 230});
    auto *head = new PictureView(identityView);
    // The scaled frame need not be square, but the round picture must be. Its width serves as both
    // sides, and it is set against the bottom of the frame, so that it keeps its distance from the
    // name below.
    place(head, [head] {
        const QRectF frame = AdapterModel::myRectWithX(135, 155, 50, 50);
        const int side = int(frame.width());
        head->setRadius(side / 2);
        return QRect(int(frame.x()), int(frame.bottom()) - side, side, side);
    });
    head->setFit(PictureView::Fit::Filling);
    Label *name = addLabel(identityView, 14, {10, 207, designWidth - 20, 23});
    const auto identify = [=, chatter = session.sessionChatter] {
        pictures::load(*head, People::shared().pictureOf(chatter), "defaultPhtoto_gray");
        name->setText(People::shared().nameOf(chatter));
    };
    // The label is the context of the connection, so no update reaches it once it has been
    // destroyed. identify() also runs once below, to show what is known before an answer comes.
    connect(&People::shared(), &People::changed, name, identify);
    People::shared().want({session.sessionChatter});
    identify();
}

void CallViewController::addWideButton(const char *title, double centre, double width,
                                       void (CallViewController::*action)())
{
    auto *button = new Button(text(title), {.fill = wideButtonColour}, actionView);
    // The centre is turned into a left edge: "call.reject" at 80 with a width of 100 spans 30 to
    // 130, and "call.answer" at 240 spans 190 to 290.
    place(button, {centre - width / 2, 115, width, 40});
    connect(button, &Button::clicked, this, action);
    button->show();
}

// A voice call has two slots, a video call five.
Button *CallViewController::addRoundButton(int slot, const char *caption, const QString &picture,
                                           const QString &selected)
{
    // With video a slot is 320 / 5 = 64 wide, exactly a button, so slot 1 starts at 64 * 1.5 - 32
    // = 64. Without it a slot is 160 wide, and the two buttons start at 48 and 208.
    const double width = designWidth / (hasVideo() ? 5 : 2);
    auto *button = new CallButton(text(caption), picture, selected, actionView);
    place(button, {width * (slot + 0.5) - 32, 20, 64, 62});
    button->show();
    return button;
}

void CallViewController::addCallButtons()
{
    // Clears away the buttons of the ringing or the connecting. It takes each Button in the panel,
    // so the video buttons may only be added after this.
    qDeleteAll(actionView->findChildren<Button *>());
    addWideButton("call.hangup", designWidth / 2, 200, &CallViewController::hangupAction);
    connect(addRoundButton(0, "call.silence", "call_silence", "call_silence_h"), &Button::toggled, this,
            [this](bool on) { manager.markCallSession(session.sessionId, on); });
    // The switch goes straight to the devices object that the constructor gave to the manager as
    // its sound; the manager itself is not asked.
    connect(addRoundButton(1, "call.speaker", "call_out", "call_out_h"), &Button::toggled, this,
            [this](bool on) { devices->isLoudspeaker = on; });
}

void CallViewController::addVideoButtons()
{
    connect(addRoundButton(2, "call.switchCamera", "call_camera"), &Button::clicked, camera, &CallCamera::switchCamera);
    connect(addRoundButton(3, "call.snapshot", "call_snapshot"), &Button::clicked, this,
            [this] { keepsakes->takeSnapshot(); });
    Button *record = addRoundButton(4, "call.record", "call_record", "call_record_h");
    // This listens to clicked and not to toggled, because setChecked() emits only the latter. When
    // recording does not begin, the button can thus be set back without running the branch that
    // stops it.
    connect(record, &Button::clicked, this, [=, this](bool on) {
        if (on)
            record->setChecked(keepsakes->startRecording());
        else
            keepsakes->stopRecording();
    });
    figuresLabel = addLabel(actionView, theme::small, {5, 88, designWidth - 10, 20});
    figuresLabel->show();
}

void CallViewController::answerAction()
{
    // Answering is only a request. The buttons and the clock change when the manager reports
    // Accepted, and until then the call counts as not accepted.
    stopRinging();
    parentWidget()->raise(); // what has been told meanwhile waits, too
    showHint(text("call.init"));
    manager.asyncAnswerCall(session.sessionId);
}

void CallViewController::rejectAction()
{
    // Set before the manager is asked, as the end that it reports reads this flag: isMissed()
    // would otherwise record a rejected call as missed.
    isLeft = true;
    showHint(text("call.rejected"));
    stopRinging();
    if (manager.asyncEndCall(session.sessionId, CPCallReason::Reject))
        closeScreen();
}

void CallViewController::hangupAction()
{
    isLeft = true;
    showHint(text("call.dealloc"));
    // Where the manager's result does not close the screen here, it stays until the end is
    // reported and didEnd() closes it.
    if (manager.asyncEndCall(session.sessionId, CPCallReason::Hangup))
        closeScreen();
}

void CallViewController::viewTapAction()
{
    // Both panels follow the state of the top one, so they cannot drift apart.
    const bool isShown = topView->isHidden();
    topView->setVisible(isShown);
    actionView->setVisible(isShown);
}

void CallViewController::timeTimerAction()
{
    // Needs acceptedAt, which didAccept() sets before the first run; releaseDevices() cancels the
    // later ones.
    const Clock::Duration passed = Clock::now() - *acceptedAt;
    timeLabel->setText(callTime(passed));
    if (manager.getVideoWidth() > 0)
        followVideo();
    // Waits for the next full second instead of a whole one, so that delays do not add up: after
    // 3.02 seconds the next run is due in 0.98.
    timeTimer.set(1s - passed % 1s, [this] { timeTimerAction(); });
}

// Once the other party's pictures come, its face takes the place of its head picture.
void CallViewController::followVideo()
{
    // Done once, as the hidden identityView remembers it; otherwise each second would lay another
    // pair of shades. isHidden() tells of the view's own state, so panels that were tapped away do
    // not disturb this.
    if (!identityView->isHidden()) {
        identityView->hide();
        new Shade(Qt::TopEdge, {0, 0, designWidth, 120}, topView);
        new Shade(Qt::BottomEdge, {0, 0, designWidth, actionHeight}, actionView);
    }
    QString figures = text("call.figures");
    // Each arg() fills the lowest-numbered marker left in the text, so the order here must match
    // the numbering there.
    for (const int figure : {manager.getVideoFramerate(), manager.getVideoTimedelay(), manager.getVideoLostcnt(),
                             manager.getVideoLocalBitrate(), manager.getVideoRemoteBitrate()})
        figures = figures.arg(figure);
    figuresLabel->setText(figures);
    // The frame rate has a part in the condition but no signal of its own, so the line is renewed
    // with each tick.
    showCondition();
}

void CallViewController::showCondition() { conditionLabel->setText(isOver ? QString() : condition()); }

QString CallViewController::condition() const
{
    // A scene that stands still needs few bits too, but loses no pictures.
    constexpr int fluent = 10;
    // Only one thing is told, the gravest first. The pause comes before the bad network because a
    // paused video also has a low frame rate. A bad network is told at 9 pictures a second but not
    // at 10, and muting only when nothing else is wrong.
    if (trouble == CPCallManager::networkUnavailable)
        return text("call.networkUnavailable");
    if (isPeerPaused)
        return text("call.peerPaused");
    if (trouble == CPCallManager::networkBad && manager.getVideoFramerate() < fluent)
        return text("call.networkBad");
    return isPeerMuted ? text("call.peerMuted") : QString();
}

void CallViewController::callSessionStatusChanged(const CPCallSession &changed, CPCallReason reason,
                                                  const CPOutcome &error)
{
    // The manager reports on other calls too. After the end nothing more may be handled, or a
    // second record would be written and the screen closed under an alert.
    if (changed.sessionId != session.sessionId || isOver)
        return;
    if (error)
        didFail(*error);
    else if (changed.status == CPCallStatus::Idle)
        didEnd(reason);
    else if (changed.status == CPCallStatus::Accepted)
        didAccept(changed.connectType);
}

void CallViewController::didAccept(CPCallConnectType connectType)
{
    // The connection type is the index, so these must stay in the order of its values, with one
    // text for each.
    constexpr std::array statuses{"call.speak", "call.speak.direct", "call.speak.relay"};
    hints::hide();
    statusLabel->setText(text(statuses[std::size_t(connectType)]));
    addCallButtons();
    if (isIncoming)
        letBeSeen(actionView); // where there was a button to answer, there is one to hang up
    if (camera) {
        addVideoButtons();
        camera->isSending = true;
    }
    // Set before timeTimerAction(), which reads it. That in turn may reach followVideo() at once,
    // so the figures label of addVideoButtons() has to exist by now.
    acceptedAt = Clock::now();
    timeTimerAction();
}

// However the caller gave up.
bool CallViewController::isMissed(CPCallReason reason) const
{
    // A failure is left out, and so is a call that the student rejected: both take their words
    // from wordsFor().
    return isIncoming && !acceptedAt && !isLeft && reason != CPCallReason::Failure;
}

void CallViewController::didEnd(CPCallReason reason)
{
    const char *ending = reason == CPCallReason::Failure ? "call.lost" : "call.over";
    // The chat's record and the hint can differ. An accepted call that breaks off is recorded as
    // "call.over" and told as "call.lost"; an outgoing one that times out is recorded as
    // "call.over" and told as "call.noAnswer". An incoming call given up before it was answered is
    // "call.missed" in both.
    const auto [record, told] = acceptedAt ? std::pair("call.over", ending)
        : isMissed(reason)                 ? std::pair("call.missed", "call.missed")
                                           : wordsFor(reason);
    showHint(text(told));
    finish("call.suspended", record);
    if (!isLeft && !window()->isMinimized())
        letBeSeen(window()); // the student may be about to press one of the call's buttons
    closeScreen();
}

// The call ends at once, so that the other party does not wait for the student to read.
void CallViewController::didFail(const CPError &error)
{
    hints::hide();
    // This goes before asyncEndCall(): with isOver set, the status change of that ending is
    // ignored. Otherwise didEnd() would close the screen before the error has been read.
    finish("call.connectFailed", "call.failed");
    manager.asyncEndCall(session.sessionId, CPCallReason::None);
    const auto close = [this](int, const QStringList &) { closeScreen(); };
    // To a call the server says no more than that nobody is there.
    const bool isBlocked = error.errorCode == errors::CallRemoteOffline.code
        && Chirpa::sharedInstance().contacts.blockedList().contains(session.sessionChatter);
    Alert{.title = text("error"),
          .message = isBlocked ? text("call.toBlocked") : error.description,
          .chosen = close,
          .isUnasked = true}
        .show(this);
}

void CallViewController::finish(const char *status, const char *record)
{
    // Set first, because showCondition() empties its line only when the call is over.
    isOver = true;
    statusLabel->setText(text(status));
    showCondition();
    releaseDevices();
    // Stopping here, and not in the destructor, lets the student learn where the video went or
    // that it was lost.
    if (keepsakes)
        keepsakes->stopRecording();
    insertMessageWithStr(session.sessionChatter, record);
}

void CallViewController::insertMessageWithStr(const QString &chatter, const char *key)
{
    // Nothing is sent: the message goes only to those who listen for insertCallMessage, already
    // marked as read and delivered. Calls uses this too, for calls that it refuses without a
    // screen.
    const auto message = std::make_shared<CPMessage>(chatter, CPMessageBodies{CPTextMessageBody(text(key))});
    message->isRead = true;
    message->deliveryState = CPMessageDeliveryState::Delivered;
    emit Notifications::instance().insertCallMessage(message);
}

void CallViewController::releaseDevices()
{
    // Runs twice when a call ends before its screen goes, so each step must bear repeating: camera
    // is a QPointer and null after the first time, and the views are checked because they exist
    // only once loaded.
    timeTimer.cancel();
    stopRinging();
    delete camera;
    if (actionView)
        actionView->setEnabled(false);
    if (videoView)
        videoView->hide();
}

// Whatever has been presented over this screen meanwhile leaves first.
void CallViewController::closeScreen()
{
    if (!isOnScreen())
        dismiss(false);
    dismiss();
}
