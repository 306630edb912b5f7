#pragma once

#include "app/chat/ChatEvents.h"
#include "app/push/PushHandler.h"
#include "app/session/Application.h"
#include "app/session/Retry.h"
#include "platform/ui/screens/Alert.h"

#include <QPointer>
#include <QVariantMap>

class CustomViewController;
class Window;

/// Runs the client from its start: what the window shows first, and what to do when the account is used elsewhere.
/// There is one, beside the window; the areas know it as Application.
class AppDelegate : public QObject, public Application
{
    Q_OBJECT

public:
    explicit AppDelegate(Window &window);
    ~AppDelegate() override;

    /// The steps of a start, in their order. A start from a push brings its payload.
    void didFinishLaunchingWithOptions(const QVariantMap &remoteNotification = {});

    Window &window;

    /// The tabs, also while the guide pages still stand before them.
    CustomViewController *customTab = nullptr;

    PushHandler pushHandler;

    bool isActive() const override;
    void showTabs() override;
    void showNewTabs() override;
    void showHome(ViewController *screen = nullptr) override;
    [[nodiscard]] bool offerAtHome(std::unique_ptr<ViewController> page, bool isWanted) override;
    void setAllowRotation(bool allow) override;
    bool allowRotation() const override;

private:
    void setupAnalytics();
    void startAction();
    void createVersion(bool isRepetition = false);
    void isNetWorkReachable();
    void studentChanged();
    void didLoginFromOtherDevice();
    void applicationDidBecomeActive();
    bool isBusy() const;

    ChatEvents chatEvents;
    QPointer<ViewController> offered; // the last page that came by itself
    LatestAlert offline;
    Retry version{[this] { createVersion(true); }};
};
