#pragma once

#include "app/session/Destinations.h"
#include "app/session/FriendRequests.h"
#include "messaging/config/DirectoryUtils.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "service/messaging/ChatServer.h"
#include "tests/app/shell/ShellTest.h"

using testing::ElementsAre;
using testing::IsEmpty;

/// The sample student stu10001 on the contacts page, signed in at the service and at the chat server.
class ContactsTest : public ShellTest
{
protected:
    void SetUp() override
    {
        session::forget();
        delegate.didFinishLaunchingWithOptions();
        window.setRoot(stack = new NavigationController(new ViewController));
        become("10001");
    }

    void TearDown() override
    {
        window.setRoot(new ViewController);
        for (const char *account : {"stu10001", "stu10002", "stu10005"})
            for (const char *record : {"GroupApplications_", "OnceJoinedChatrooms_"})
                settings.remove(record + QString(account));
        chat.logoffWithUnbindDeviceToken(false);
        workerPool()->waitForDone();
        QFile::remove(DirectoryUtils::storeDir() + "/stu10001.people");
    }

    /// The engine is each student in turn, so one learns afterwards what another did.
    void become(const QString &uid)
    {
        stack->setScreens({new ViewController}, false);
        session::forget();
        settings.set(keys::token, service.signIn("1380000000" + uid.right(1)));
        settings.set(keys::username, "stu" + uid);
        settings.set(keys::pwd, "im-" + uid);
        bool isIn = false;
        session::enterMessaging({&delegate, [&](const CPOutcome &error) { isIn = !error; }});
        ASSERT_TRUE(waitFor([&] { return isIn; }, patience));
        stack->setScreens({destinations::contacts()}, false);
        rest();
    }

    /// Until neither the service nor the engine has anything to answer.
    void rest()
    {
        for (int quiet = 0; quiet < 3; ++quiet) {
            ASSERT_TRUE(waitFor([] { return api().isIdle() && workerPool()->activeThreadCount() == 0; }, patience));
            QCoreApplication::processEvents();
        }
    }

    static bool sees(const QString &text)
    {
        return waitFor([&] { return findText(text); }, patience);
    }
    static bool misses(const QString &text)
    {
        return waitFor([&] { return !findText(text); }, patience);
    }

    /// Taps each in turn, and waits for what that began.
    void go(const QStringList &texts)
    {
        for (const QString &text : texts) {
            ASSERT_TRUE(sees(text)) << text.toStdString();
            tapText(text);
            rest();
        }
    }

    void open(ViewController *screen)
    {
        stack->push(screen);
        rest();
    }

    /// Uncovers the actions of the row with a text, and takes one.
    void swipe(const QString &row, const QString &action)
    {
        ASSERT_TRUE(sees(row)) << row.toStdString();
        const int y = findText(row)->mapTo(&window, findText(row)->rect().center()).y();
        drag(&window, {190, y}, {30, y});
        go({action});
    }

    void pressLong(const QString &text, const std::function<bool()> &hasActed)
    {
        ASSERT_TRUE(sees(text)) << text.toStdString();
        const QPoint at = findText(text)->mapTo(&window, findText(text)->rect().center());
        QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, at);
        EXPECT_TRUE(waitFor(hasActed, patience));
        QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, at);
    }

    /// As the only text of the one field that can be seen, or of an alert's.
    void write(const QString &text, bool enter = false)
    {
        QLineEdit *field = nullptr;
        for (QLineEdit *each : window.findChildren<QLineEdit *>())
            if (each->isVisible() && (!field || window.childAt(each->mapTo(&window, each->rect().center())) == each))
                field = each;
        ASSERT_TRUE(field);
        tap(field);
        field->selectAll();
        QTest::keyClick(field, Qt::Key_Backspace);
        field->insert(text);
        if (enter)
            QTest::keyClick(field, Qt::Key_Return);
        rest();
    }

    /// Every operation of that path gets these results.
    void answer(const QString &path, const QJsonValue &results)
    {
        service.serve(path, [=](const auto &) { return service::json({{"err_no", 0}, {"results", results}}); });
    }

    /// What another student does at the service.
    void as(const QString &uid, const QString &path, QVariantMap fields)
    {
        fields["token"] = service.signIn("1380000000" + uid.right(1));
        bool isDone = false;
        api().sendPostMethod(api().urlPHPString(path), fields,
                             {&delegate, [&](const Reply &reply) { isDone = reply.isAccepted(); }});
        ASSERT_TRUE(waitFor([&] { return isDone; }, patience));
    }

    void cutLink()
    {
        service.chatServer().kill();
        ASSERT_TRUE(waitFor([this] { return !chat.isConnected(); }, patience));
    }

    /// The list in front.
    ListView *list()
    {
        QWidget *view = window.childAt(window.width() / 2, window.height() / 2);
        while (view && !qobject_cast<ListView *>(view))
            view = view->parentWidget();
        return static_cast<ListView *>(view);
    }

    static constexpr int patience = 15000;
    Chirpa &engine = Chirpa::sharedInstance();
    FriendRequests &requests = FriendRequests::shared();
    NavigationController *stack = nullptr;
};
