#include "app/wallet/CFVerifyAccountViewController.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/views/SendCodeButton.h"
#include "app/net/CodeToken.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/wallet/ZCTradeView.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Steps.h"

namespace {

CodeToken verify_token(keys::verify_tokenPay);

QString boundNumber() { return settings().text(keys::StuMobile); }

}

void CFVerifyAccountViewController::viewDidLoad()
{
    addNote("已绑定手机号:" + boundNumber());
    verifyField = addCodeField();
    verifyBtn = addCodeButton([this] { verifyBtnAtcion(); });
    Button *nextBtn = addButton("下一步", [this] {
        ZCTradeView::askForNew("是否取消密码设置", this, [this](const QString &password) { finish(password); });
    });
    nextBtn->setEnabled(false);
    connect(verifyField, &TextField::textChanged, nextBtn,
            [nextBtn](const QString &code) { nextBtn->setEnabled(!code.isEmpty()); });
}

void CFVerifyAccountViewController::verifyBtnAtcion()
{
    const auto answered = [this](const Reply &reply) {
        if (!isConfirmed(reply))
            return tellRefusal(reply);
        hints::showSuccess("发送成功");
        verifyBtn->countTime();
        verifyField->setFocus();
    };
    api().verifyforgetWithMobile(boundNumber(), verify_token.keptFor(waiting("发送中...", this, answered)));
}

void CFVerifyAccountViewController::finish(const QString &password)
{
    if (!verify_token.exists())
        return hints::showError("验证码不正确!");
    if (verify_token.value().isEmpty())
        return hints::showError(text("code.lost"));
    const auto isSet = [this](const Reply &) {
        verify_token.forget();
        settings().set(keys::pay_pass, true);
        hints::showSuccess("设置成功");
        goBack(*this);
    };
    api().fixpwdWithmobile(boundNumber(), password, password, verifyField->text(), verify_token.value(),
                           waitingForYes(text("wait"), this, isSet));
}
