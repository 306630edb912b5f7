#pragma once

#include "app/basicdata/BasicData.h"
#include "app/shell/CustomViewController.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/shell/ShellTest.h"

#include <QJsonDocument>

using service::Failure;

/// A student at the me tab of a running client, who goes on by tapping and typing.
class StudentTest : public ShellTest
{
protected:
    static constexpr QSize largePhone{414, 896};

    /// Who signs in enters the chat too, as in a client that was started.
    StudentTest()
    {
        EXPECT_FALSE(Chirpa::sharedInstance().registerSDKWithAppKey(configuration::text("messagingAppKey")));
    }
    ~StudentTest() override { session::forget(); }

    void start(const QString &mobile = "13800000001")
    {
        session::forget();
        signIn(mobile);
        settings.set(keys::uid, "1000" + mobile.right(1));
        settings.set(keys::StuMobile, mobile);
        for (const char *flag : {keys::bLogin, keys::pay, keys::recharge})
            settings.set(flag, true);
        showTabs();
        delegate.customTab->select(2);
        settle();
    }

    void showTabs()
    {
        EXPECT_TRUE(basicdata::loadBase());
        window.resize(largePhone);
        delegate.customTab = new CustomViewController(&window);
        delegate.showTabs();
        window.show();
        window.activateWindow();
        (void)QTest::qWaitForWindowActive(&window);
    }

    NavigationController &stack() const
    {
        return *static_cast<NavigationController *>(delegate.customTab->screen(delegate.customTab->selected()));
    }
    QString title() const { return stack().top()->navigationItem().title; }
    void open(ViewController *screen)
    {
        screen->setHidesTabBar(true);
        stack().push(screen);
        settle();
    }

    /// Taps the texts in turn, each time waiting for the service.
    static void touch(const QStringList &texts)
    {
        for (const QString &text : texts) {
            ASSERT_TRUE(waitFor([&] { return findText(text); })) << text.toStdString();
            tapText(text);
            settle();
        }
    }

    /// The fields of the screen on top, from the first on.
    void fill(const QStringList &texts) const
    {
        auto fields = window.top()->findChildren<TextField *>();
        fields.removeIf([](const QWidget *field) { return !field->isVisible(); });
        ASSERT_GE(fields.size(), texts.size());
        for (qsizetype index = 0; index < texts.size(); ++index)
            fields[index]->setText(texts[index]);
    }

    void goBack() const
    {
        for (Button *button : window.top()->findChildren<Button *>())
            if (button->isVisible() && button->picture() == "nav_back")
                return tap(button);
        ADD_FAILURE() << "there is no way back";
    }

    service::Request last(const QString &path) const { return service.requests(path).value(count(path) - 1); }
    qsizetype count(const QString &path) const { return service.requests(path).size(); }

    static Failure answer(const char *json) { return Failure::answer(QJsonDocument::fromJson(json).object()); }

    /// Saves what the window shows on a small, a middling and a large phone.
    void look(const QString &name)
    {
        hints::hide();
        for (const QSize size : {QSize(320, 472), QSize(320, 568), QSize(375, 667), largePhone}) {
            window.resize(size);
            EXPECT_TRUE(waitFor([&] { return window.top()->size() == size; }));
            savePicture(window, QString("%1-%2").arg(name).arg(size.width()));
        }
    }
};
