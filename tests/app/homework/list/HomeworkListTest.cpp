#include "app/homework/list/HomeWorkListViewController.h"
#include "tests/app/homework/SignedInTest.h"

namespace {

using service::Failure;

class HomeworkListTest : public SignedInTest
{
protected:
    bool isLoaded() { return waitFor([&] { return hints::current() != "数据加载中..."; }); }

    void openList()
    {
        stack->push(new HomeWorkListViewController);
        EXPECT_TRUE(isLoaded());
    }
};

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

INSTANTIATE_TEST_SUITE_P(Sizes, HomeworkLook, testing::Values(QSize(320, 568), QSize(375, 667), QSize(414, 896)),
                         [](const auto &info) { return "W" + std::to_string(info.param.width()); });

}
