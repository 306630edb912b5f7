/*
 * Changes the phone number of the account in two requests. The first asks for a code to the new
 * number, and verify_token5 keeps the token that belongs to it. The second sends the number, the
 * code and the token; once confirmed, the number is stored as the account and the session starts
 * anew. The second step is refused until a token has been kept.
 */
#include "app/account/settings/ExchangeMobile2VC.h"

#include "app/common/RegularHelp.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/SendCodeButton.h"
#include "app/net/CodeToken.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"

namespace {

CodeToken verify_token5(keys::verify_token5);
constexpr char wrongNumber[] = "手机号输入错误";

}

void ExchangeMobile2VC::viewDidLoad()
{
    exchangeMobileTextField = addAccountField("请输入新手机号");
    codeBtn = addCodeButton([this] { getVerifyMethod(); });
    verifyTextField = addCodeField();
    addButton("完成", [this] { finishedExchangeMobileMethod(); });
}

void ExchangeMobile2VC::getVerifyMethod()
{
    if (!RegularHelp::validateUserPhone(exchangeMobileTextField->text()))
        return hints::showError(wrongNumber);
    const auto answered = [this](const Reply &reply) {
        // A refusal leaves before the countdown starts, so the code can be asked for again at
        // once.
        if (!saysSuccess(reply))
            return api().showProgressHUDWith(reply);
        hints::showSuccess("验证码发送成功");
        codeBtn->countTime("%1秒");
        verifyTextField->setFocus();
    };
    api().registerWithMobile(exchangeMobileTextField->text(),
                             verify_token5.keptFor(waiting("获取验证码...", this, answered)));
}

void ExchangeMobile2VC::finishedExchangeMobileMethod()
{
    // The number is read once and captured by value below, so the one stored afterwards is the one
    // that was sent, even if the field changes meanwhile.
    const QString mobile = exchangeMobileTextField->text(), token = verify_token5.value();
    if (mobile.isEmpty() || verifyTextField->text().isEmpty() || !verify_token5.exists())
        return hints::showError(wrongNumber);
    // Reached when a token was kept but its value is empty; that gets its own message, as the
    // number is not at fault.
    if (token.isEmpty())
        return hints::showError(text("code.lost"));
    const auto answered = [mobile](const Reply &reply) {
        if (!isConfirmed(reply))
            return tellRefusal(reply, "更换失败");
        // Stored only after the confirmation, so a refused change leaves the old account in the
        // settings.
        settings().set(keys::account, mobile);
        session::startAnew();
        hints::showSuccess("更换成功，请重新登录");
    };
    api().t_teacherChangePassWordWithChange_mobile(mobile, verifyTextField->text(), token,
                                                   waiting("手机号更换中...", this, answered));
}
