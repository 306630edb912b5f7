#include "app/push/CFJpushListViewController.h"
#include "app/push/Push.h"
#include "app/session/Notifications.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/shell/ShellTest.h"

#include <QSignalSpy>

namespace {

using service::Failure;

const QString listPath = "/user/myinfo/getJpushList";
const QString readPath = "/user/myinfo/pushIsRead";

class PushListTest : public ShellTest
{
protected:
    void openList()
    {
        auto *root = new ViewController;
        stack = new NavigationController(root);
        window.setRoot(stack);
        window.show();
        auto *screen = new CFJpushListViewController;
        stack->push(screen);
        list = screen->findChild<ListView *>();
        settle();
    }

    int requests() const { return int(service.requests(listPath).size()); }

    // Reaches the list's end, and waits for what the service says to that.
    void loadMore()
    {
        const int before = requests();
        list->scrollToOffset(0, false);
        list->scrollToEnd(false);
        ASSERT_TRUE(waitFor([&] { return requests() > before; }));
        settle();
    }

    NavigationController *stack = nullptr;
    ListView *list = nullptr;
};

TEST_F(PushListTest, AFailedPageIsAskedForAgainAndNoneIsLost)
{
    for (int number = 1; number <= 20; ++number)
        service.push(QString("第%1条").arg(number), service.address() + "/pages/plan.html");
    openList();
    EXPECT_EQ(list->rowCount(), 10);
    service.failOnce(listPath, Failure::cut());
    service.failOnce(listPath, Failure::error(1000, "稍后再试"));
    loadMore();
    loadMore();
    EXPECT_EQ(list->rowCount(), 10);
    loadMore();
    EXPECT_EQ(list->rowCount(), 20);
    loadMore();
    EXPECT_EQ(list->rowCount(), 23);
    loadMore();
    QStringList pages;
    for (const auto &request : service.requests(listPath))
        pages.append(request["page"]);
    EXPECT_EQ(pages.join(' '), "1 2 2 2 3 4");
    EXPECT_TRUE(findText("没有更多了"));
}

TEST_F(PushListTest, AnEmptyListSaysSo)
{
    service.fail(listPath, Failure::answer(QJsonObject{{"err_no", 0}, {"results", QJsonObject()}}));
    openList();
    EXPECT_TRUE(findText("暂时还没有通知哦~"));
    savePicture(window, "home-pushes-none");
}

TEST_F(PushListTest, AListThatCannotBeHadIsTriedAgain)
{
    for (const Failure &failure : {Failure::cut(), Failure::answer(QJsonObject())}) {
        service.failOnce(listPath, failure);
        openList();
        hints::hide();
        EXPECT_TRUE(tapText("重新加载"));
        EXPECT_TRUE(waitFor([&] { return list->rowCount() == 3; }));
        settle();
    }
}

TEST_F(PushListTest, ATappedMessageIsReportedAndItsPageOpens)
{
    struct Case {
        Failure reply;
        qsizetype screens;
    };
    for (const auto &[reply, screens] : {Case{Failure::error(1000, "没有这条通知"), 3}, {Failure::cut(), 2}}) {
        service.forgetRequests();
        openList();
        service.fail(readPath, reply);
        tap(list->cellAt({0, 0}));
        tap(list->cellAt({0, 1}));
        settle();
        ASSERT_EQ(service.requests(readPath).size(), 1) << "one at a time";
        EXPECT_EQ(stack->screens().size(), screens);
        EXPECT_EQ(service.requests(readPath)[0]["id"], "9003");
    }
}

TEST_F(PushListTest, ComingBackFromAPageShowsItAsRead)
{
    openList();
    tap(list->cellAt({0, 0}));
    ASSERT_TRUE(waitFor([&] { return stack->screens().size() == 3; }));
    stack->pop();
    EXPECT_TRUE(waitFor([&] { return requests() == 2; }));
}

TEST_F(PushListTest, ComingBackLeadsToWhereTheStudentWas)
{
    for (int number = 1; number <= 20; ++number)
        service.push(QString("第%1条").arg(number), service.address() + "/pages/plan.html");
    openList();
    loadMore();
    list->scrollToOffset(list->lastOffset() - 100, false);
    const int before = list->offset();
    stack->push(new ViewController);
    stack->pop();
    ASSERT_TRUE(waitFor([&] { return requests() == 3; }));
    settle();
    EXPECT_EQ(list->offset(), before);
    loadMore();
    EXPECT_EQ(list->rowCount(), 23) << "the third page follows";
}

TEST_F(PushListTest, APushThatComesMeanwhileStandsInTheList)
{
    openList();
    const int before = list->rowCount();
    service.push("刚刚到的", service.address() + "/pages/plan.html");
    delegate.pushHandler.didReceiveRemoteNotification({});
    EXPECT_TRUE(waitFor([&] { return list->rowCount() == before + 1; }));
}

TEST_F(PushListTest, TheUnreadCountIsKeptAndTold)
{
    const QSignalSpy unread(&Notifications::instance(), &Notifications::notRead);
    const QSignalSpy read(&Notifications::instance(), &Notifications::read);
    const auto reply = [](int number, const QVariantList &pager) {
        return Reply(QJsonObject::fromVariantMap({{"err_no", number}, {"results", QVariantMap{{"pager", pager}}}}));
    };
    const auto count = [](int count) { return QVariantList{QVariantMap{{"notRead", count}}}; };
    takeUnreadPushes(reply(0, count(3)));
    EXPECT_TRUE(settings.boolean(keys::notRead));
    for (const Reply &silent : {reply(1000, count(0)), reply(0, {}), Reply(Reply::Failure::TimedOut)})
        takeUnreadPushes(silent);
    EXPECT_TRUE(settings.boolean(keys::notRead));
    takeUnreadPushes(reply(0, count(0)));
    EXPECT_FALSE(settings.boolean(keys::notRead));
    EXPECT_EQ(unread.size(), 1);
    EXPECT_EQ(read.size(), 1);
}

TEST(PushTest, APayloadMayLackAnything)
{
    struct Case {
        QVariantMap payload;
        const char *title;
    };
    for (const auto &[payload, title] : {
             Case{{{"aps", QVariantMap{{"alert", "作业"}}}}, "作业"},
             {{{"aps", QVariantMap{{"alert", QVariantMap{{"body", "作业"}}}}}}, "作业"},
             {{{"aps", QVariantMap{{"alert", QVariantMap()}}}}, ""},
             {{{"aps", 5}, {"id", {}}, {"url", QVariantList()}}, ""},
             {{}, ""},
         }) {
        EXPECT_EQ(Push::fromPayload(payload).title, title);
        EXPECT_EQ(Push::fromPayload(payload).id, 0);
    }
}

}
