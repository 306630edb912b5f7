#pragma once

#include "app/live/StreamScreen.h"
#include "app/live/comments/BulletManager.h"
#include "platform/ui/screens/Alert.h"

#include <QTimer>
#include <QVariantMap>

class AlertLoginView;
class InputFloatingView;
class LiveChat;
class LivePlayer;

/// One class on the air, from the address in DefConfig, with the viewers' comments flying over it.
class PlayViewController : public StreamScreen
{
    Q_OBJECT

public:
    /// The class as the list has it; empty for a stream that is in no list.
    explicit PlayViewController(const QVariantMap &liveDict = {});
    ~PlayViewController() override;

    void viewDidLoad() override;
    void viewRemoved() override;

    void capAction() { capture("play_cap"); }

signals:
    /// The screen has left, and the viewer wants to sign in.
    void loginMethod();

private:
    void loadLivePlayer();
    void followPlayer();
    void connectDM();
    void addChatToolBar();
    void share();
    void addBulletView(BulletView *bullet);
    void unLoadPromptMethod();

    void loseSignal();

    const QVariantMap liveDict;
    QString uidStr;
    std::unique_ptr<LivePlayer> lp;
    bool isSilent = true; // nothing is seen or heard
    QTimer silence;       // until the viewer is asked, once, whether to wait on
    LatestAlert signalLost{this};
    std::unique_ptr<LiveChat> client;
    bool isShowDM = true;
    BulletManager bulletManager;
    InputFloatingView *chatToolBar = nullptr;
    QPointer<AlertLoginView> loginView;
    QPointer<QObject> shareSheet;
};
