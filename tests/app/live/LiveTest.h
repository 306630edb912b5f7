#pragma once

#include "app/basicdata/BasicData.h"
#include "app/common/VUDFileHelper.h"
#include "app/live/LiveListViewController.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/shell/AppDelegate.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/Theme.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "service/live/LiveServers.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"

#include <QAbstractButton>

/// A test that begins at the list of classes, as a student who is signed in.
class LiveTest : public AppTest
{
protected:
    LiveTest()
    {
        theme::setAnimated(false);
        device::setMediaDevices(true, true);
        service.configureClient();
        settings.set(keys::token, service.signIn("13800000001"));
        settings.set(keys::uid, 10001);
        settings.set(keys::nick, "小雨");
        settings.remove("publishUrl");
        EXPECT_TRUE(basicdata::loadBase());
        window.setRoot(stack);
        window.show();
        window.activateWindow();
    }

    ~LiveTest() override
    {
        window.setRoot(new ViewController);
        hints::hide();
        api().cancelAllOperations();
        workerPool()->waitForDone();
    }

    void startServers()
    {
        const auto failure = service.startLive();
        EXPECT_FALSE(failure) << qPrintable(*failure);
        service.configureClient();
    }

    LiveListViewController *openList()
    {
        auto *list = new LiveListViewController;
        stack->push(list);
        EXPECT_TRUE(isLoaded());
        return list;
    }

    static bool isLoaded()
    {
        return waitFor([] { return api().isIdle(); });
    }

    static bool sees(const QString &words)
    {
        return waitFor([&] { return findText(words) || hints::current() == words; });
    }

    /// A button that has only a picture.
    void press(const QString &name)
    {
        for (auto *button : window.findChildren<QAbstractButton *>())
            if (button->isVisible() && button->accessibleName() == name)
                return tap(button);
        ADD_FAILURE() << "no button " << qPrintable(name);
    }

    QImage picture() const
    {
        for (QWidget *view : window.findChildren<QWidget *>())
            if (auto *video = dynamic_cast<VideoView *>(view); video && video->isVisible())
                return video->picture();
        return {};
    }

    bool pictureMoves() const
    {
        QSet<qint64> seen;
        return waitFor([&] { return (seen << picture().cacheKey()).size() > 5; });
    }

    UserDefaults &settings = VUDFileHelper::userDefaults();
    AppDelegate delegate{window};
    NavigationController *stack = new NavigationController(new ViewController);
};
