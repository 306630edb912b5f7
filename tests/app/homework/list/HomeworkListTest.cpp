#include "app/homework/list/HomeWorkListViewController.h"
#include "tests/app/homework/SignedInTest.h"

namespace {

using service::Failure;

class HomeworkListTest : public SignedInTest
{
protected:
    bool isLoaded()
    {
        return waitFor([] { return api().isIdle(); });
    }

    void openList()
    {
        stack->push(new HomeWorkListViewController);
        EXPECT_TRUE(isLoaded());
    }

    void loadMore()
    {
        list()->scrollToOffset(0, false);
        list()->scrollToEnd(false);
        EXPECT_TRUE(isLoaded());
    }

    // The search text, the subject and the page that were last asked for.
    QString asked()
    {
        const service::Request request = service.requests(listPath).last();
        return request["work_name"] + "|" + request["id"] + "|" + request["page"];
    }

    void answerWith(const QJsonArray &homework)
    {
        service.failOnce(listPath, Failure::answer(QJsonObject{{"success_response", homework}}));
    }

    static QJsonArray homework(int firstId, int lastId)
    {
        QJsonArray rows;
        for (int id = firstId; id <= lastId; ++id)
            rows.append(QJsonObject{{"id", id}, {"homework_name", "T"}, {"submit_status", "未提交"}});
        return rows;
    }

    static constexpr char listPath[] = "/homework/manage_homepage/getStudentHomeworkList";
};

TEST_F(HomeworkListTest, AFailedPageIsAskedForAgainAndTheListStays)
{
    window.resize(320, 568);
    openList();
    for (const Failure &failure : {Failure::status(500), Failure::error(1, "忙")}) {
        service.failOnce(listPath, failure);
        loadMore();
        EXPECT_EQ(asked(), "|0|2");
        EXPECT_EQ(list()->rowCount(), 5);
        EXPECT_FALSE(hints::current().isEmpty());
    }
    loadMore();
    EXPECT_EQ(asked(), "|0|2");
    EXPECT_EQ(list()->rowCount(), 10);
}

// The service leaves out what was deleted after it has counted a page.
TEST_F(HomeworkListTest, OnlyAnEmptyPageIsTheEnd)
{
    window.resize(320, 568);
    for (const int rows : {2, 4}) { // the first has nothing to scroll, and goes on by itself
        answerWith(homework(901, 900 + rows));
        openList();
        if (rows == 4)
            loadMore();
        EXPECT_EQ(asked(), "|0|2");
        EXPECT_EQ(list()->rowCount(), rows + 5);
    }
    answerWith({});
    loadMore();
    EXPECT_TRUE(findText("没有更多了"));
}

TEST_F(HomeworkListTest, WhatHasMovedToTheNextPageStandsOnce)
{
    window.resize(320, 568);
    answerWith(homework(1, 5));
    openList();
    for (const int last : {5, 8}) { // the first is a whole page that has moved
        answerWith(homework(last - 4, last));
        loadMore();
        EXPECT_EQ(list()->rowCount(), last);
    }
    EXPECT_EQ(asked(), "|0|3");
}

TEST_F(HomeworkListTest, ASearchKeepsTheSubject)
{
    openList();
    stack->top()->navigationItem().right->tapped();
    ASSERT_TRUE(tapText("初中数学"));
    EXPECT_TRUE(isLoaded());
    const QString subject = asked().section('|', 1, 1);
    EXPECT_NE(subject, "0");

    type(findText("搜索"), "圆");
    QTest::keyClick(findText("圆"), Qt::Key_Return);
    EXPECT_TRUE(isLoaded());
    EXPECT_EQ(asked(), "圆|" + subject + "|2");
    EXPECT_EQ(list()->rowCount(), 1);

    tap(findText("圆"));
    ASSERT_TRUE(tapText("取消"));
    EXPECT_TRUE(isLoaded());
    EXPECT_EQ(asked(), "|" + subject + "|2");
}

TEST_F(HomeworkListTest, TheStateChoosesWhatIsOpened)
{
    struct Case {
        const char *submitted, *corrected, *nameLine, *button, *mode;
    };
    constexpr char detail[] = "/optimize/optimize/homeworkDetail";
    service.fail(detail, Failure::error(1, "作业已撤回"));
    for (const Case &one : {Case{"未提交", "已批改", "王(一)(未提交)", "开始答题", "1"},
                            {"暂存", "", "王(一)(未提交)", "继续答题", "2"},
                            {"已提交", "已批改", "王(一)(已批改)", "查看批改", "3"},
                            {"已提交", "批改中", "王(一)(批改中)", "批改中", ""}}) {
        SCOPED_TRACE(one.button);
        service.forgetRequests();
        answerWith({QJsonObject{
            {"id", 7}, {"teachname", "王(一)"}, {"submit_status", one.submitted}, {"correct_status", one.corrected}}});
        answerWith({});
        openList();
        EXPECT_TRUE(findText(one.nameLine));
        ASSERT_EQ(findText(one.button)->isEnabled(), *one.mode != 0);
        if (!*one.mode)
            continue;
        tapText(one.button);
        ASSERT_TRUE(waitFor([] { return hints::current() == "作业已撤回"; }));
        EXPECT_EQ(service.requests(detail).last()["homework_status"], one.mode);
        EXPECT_EQ(service.requests(detail).last()["homework_id"], "7");
        const bool isAskedFirst = *one.mode != '3'; // what is corrected stays so
        EXPECT_EQ(service.requests(listPath).size(), 2 + isAskedFirst);
    }
}

class HomeworkLook : public HomeworkListTest, public testing::WithParamInterface<QSize>
{
protected:
    HomeworkLook() { window.resize(GetParam()); }

    void save(const QString &name)
    {
        QTest::qWait(50);
        savePicture(window, QString("homework-%1-%2").arg(name).arg(window.width()));
    }
};

TEST_P(HomeworkLook, List)
{
    openList();
    save("list");
    stack->top()->navigationItem().right->tapped();
    save("subjects");
    ASSERT_TRUE(tapText("初中历史"));
    EXPECT_TRUE(isLoaded());
    save("filtered");
    type(findText("搜索"), "没有");
    save("searching");
    QTest::keyClick(findText("搜索"), Qt::Key_Return);
    EXPECT_TRUE(isLoaded());
    save("none");
    EXPECT_TRUE(findText("没有找到相符的作业"));
}

TEST_P(HomeworkLook, Guide)
{
    settings.remove("homeGaide");
    stack->push(new HomeWorkListViewController);
    for (int page = 0; page < 4; ++page) {
        save(QString("guide-%1").arg(page));
        tap(stack->top());
    }
    EXPECT_TRUE(waitFor([&] { return findText("筛选"); }));
}

TRY_AT_EVERY_SIZE(HomeworkLook);

}
