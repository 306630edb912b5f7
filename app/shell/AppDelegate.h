#pragma once

#include "app/shell/ChatEvents.h"
#include "app/shell/PushHandler.h"

#include <QVariantMap>

class CustomViewController;
class Window;

/// Runs the client from its start: what the window shows first, whether the stored sign-in still holds, and what to do
/// when the account is used elsewhere. There is one, beside the window; the screens reach it through instance().
class AppDelegate : public QObject
{
    Q_OBJECT

public:
    explicit AppDelegate(Window &window);
    static AppDelegate &instance();

    /// The steps of a start, in their order. A start from a push brings its payload.
    void didFinishLaunchingWithOptions(const QVariantMap &remoteNotification = {});

    Window &window;

    /// The tabs, also while the guide pages still stand before them.
    CustomViewController *customTab = nullptr;

    /// Whether this start came from a push.
    bool isPushView = false;

    /// Whether the student can see the window.
    bool isActive() const;

    /// What follows the guide pages.
    void showTabs();

    /// Starts over with new tabs, after a logout.
    void showNewTabs();

    /// Lets the window turn to landscape, for a full-screen player, and back.
    void setAllowRotation(bool allow);
    bool allowRotation() const;

    PushHandler pushHandler;

    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void setupAnalytics();
    void startAction();
    void loginValidation();
    void createVersion();
    void isNetWorkReachable();
    void didLoginFromOtherDevice();
    void applicationWillEnterForeground();

    ChatEvents chatEvents;
};
