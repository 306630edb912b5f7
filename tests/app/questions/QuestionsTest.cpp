#include "app/questions/QuestListViewController.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/screens/WebPage.h"
#include "tests/app/wallet/WalletTest.h"

namespace {

struct QuestionsTest : WalletTest {
    QuestionsTest() { start(); }

    QVariant run(const QString &script)
    {
        const auto result = std::make_shared<std::optional<QVariant>>();
        stack().top()->findChild<WebPage *>()->call("eval", {script}, [=](const QVariant &value) { *result = value; });
        EXPECT_TRUE(waitFor([=] { return result->has_value(); }));
        return result->value_or(QVariant());
    }
};

TEST_F(QuestionsTest, APaidLessonIsOfferedUntilItIsBought)
{
    touch({"我的提问"});
    EXPECT_FALSE(findText("我要提问"));
    look("questions-list");
    touch({"为什么圆的切线一定垂直于过切点的半径？能用反证法说明吗？"});
    look("questions-detail");
    touch({"看微课"});
    EXPECT_FALSE(run("document.body.innerText").toString().contains("连半径"));
    settings.set(keys::pay, false);
    run("document.querySelector('button').click()");
    touch({"暂不支持播放收费视频", "确定"});

    settings.set(keys::pay, true);
    run("document.querySelector('button').click(); document.querySelector('button').click()");
    touch({"￥4.90", "支付宝", "确认支付"});
    pay();
    ASSERT_EQ(title(), "Tovani微课堂");
    EXPECT_EQ(last("/user/orders/add")["product_id"], "7");
    EXPECT_TRUE(run("document.body.innerText").toString().contains("连半径"));
}

TEST_F(QuestionsTest, WhatThisClientDoesNotDoIsSaid)
{
    open(new QuestListViewController);
    touch({"我要提问", text("questions.noAsking")});
    stack().popToRoot();
    device::setCameraAllowed(false);
    touch({"扫一扫"});
    EXPECT_TRUE(findText("去设置"));
    device::setCameraAllowed(true);
    touch({"取消", "扫一扫", text("questions.noScanning")});
    look("questions-scan");
}

}
