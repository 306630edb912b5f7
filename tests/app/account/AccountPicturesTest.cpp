#include "app/account/AlertLoginView.h"
#include "app/account/ForgetCodeViewController.h"
#include "app/common/views/SendCodeButton.h"
#include "app/session/Destinations.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/shell/ShellTest.h"

#include <QSignalSpy>

namespace {

class AccountPictures : public ShellTest, public testing::WithParamInterface<QSize>
{
protected:
    AccountPictures()
    {
        window.resize(GetParam());
        window.setRoot(new ViewController);
        window.show();
        (void)QTest::qWaitForWindowExposed(&window);
    }

    void save(const QString &name) { savePicture(window, QString("account-%1-%2").arg(name).arg(window.width())); }
};

TEST_P(AccountPictures, Login)
{
    window.present(destinations::login());
    save("login");
    type(findText("手机号/邮箱"), "13800000001");
    type(findText("密码"), "abc12");
    QTest::keyClick(window.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(hints::current(), "密码格式不正确");
    save("login-refused");
}

TEST_P(AccountPictures, Recovery)
{
    window.present(new NavigationController(new ForgetCodeViewController));
    save("recovery");
    window.top()->findChild<SendCodeButton *>()->countTime();
    save("recovery-code-sent");
}

TEST_P(AccountPictures, Prompt)
{
    for (const bool login : {true, false}) {
        auto *prompt = new AlertLoginView;
        QSignalSpy answered(prompt, &AlertLoginView::isYesLogin);
        prompt->showInView(window);
        save("prompt");
        ASSERT_TRUE(tapText(login ? "登录" : "取消"));
        EXPECT_EQ(answered.value(0), QVariantList{login});
        EXPECT_FALSE(findText("未登录,请您先登录"));
    }
}

TRY_AT_EVERY_SIZE(AccountPictures);

}
