#pragma once

#include "app/chat/calls/CallDevices.h"
#include "app/chat/calls/CallKeepsakes.h"
#include "messaging/calls/CPCallManager.h"
#include "platform/ui/screens/ViewController.h"

class Button;
class CallCamera;
class Label;
class OpenGLView20;

/// One voice or video call, from its ringing to its end, which it records in the chat with the other party.
class CallViewController : public ViewController
{
    Q_OBJECT

public:
    CallViewController(const CPCallSession &session, bool isIncoming);

    /// "01:05", and with the hours from the first on.
    static QString callTime(Clock::Duration passed);
    /// Leaves the text of that key in the chat, for the student alone.
    static void insertMessageWithStr(const QString &chatter, const char *key);

    void viewDidLoad() override;
    void viewRemoved() override;

private:
    bool hasVideo() const { return session.type == CPCallType::Video; }
    void ring();
    void stopRinging();
    void initializeCamera();
    void setupTopView();
    void addWideButton(const char *title, double centre, double width, void (CallViewController::*action)());
    Button *addRoundButton(int slot, const char *caption, const QString &picture, const QString &selected = {});
    void addCallButtons();
    void addVideoButtons();

    void answerAction();
    void rejectAction();
    void hangupAction();
    void viewTapAction();
    void timeTimerAction();
    void followVideo();
    void showCondition();
    QString condition() const;

    void callSessionStatusChanged(const CPCallSession &changed, CPCallReason reason, const CPOutcome &error);
    void didAccept(CPCallConnectType connectType);
    bool isMissed(CPCallReason reason) const;
    void didEnd(CPCallReason reason);
    void didFail(const CPError &error);
    void finish(const char *status, const char *record);
    void abandon();
    void releaseDevices();
    void closeScreen();

    CPCallManager &manager;
    const CPCallSession session;
    const bool isIncoming;

    QWidget *topView = nullptr, *identityView = nullptr, *actionView = nullptr;
    Label *statusLabel = nullptr, *timeLabel = nullptr, *conditionLabel = nullptr, *figuresLabel = nullptr;
    OpenGLView20 *videoView = nullptr;
    QPointer<CallCamera> camera;

    std::shared_ptr<CallDevices> devices = std::make_shared<CallDevices>();
    CallSound::Device ringing;
    QPointer<QObject> notification; // of the ringing
    std::optional<CallKeepsakes> keepsakes;

    Alarm timeTimer;
    std::optional<Clock::Duration> acceptedAt;
    bool isOver = false;
    bool isLeft = false; // by the student
    /// Of the network, by its error's code; and of the other party.
    qint64 trouble = 0;
    bool isPeerMuted = false, isPeerPaused = false;
};
