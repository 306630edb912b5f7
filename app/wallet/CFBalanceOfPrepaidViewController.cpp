/*
 * Offers two payment programs for an amount that is already settled and carries the top-up
 * through. An order is requested first, and its reply is handed to the chosen program. Alipay's
 * outcome comes back through a callback and WeChat's through an app-wide notification; success in
 * either leads to finish.
 */
#include "app/wallet/CFBalanceOfPrepaidViewController.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/views/MenuList.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Steps.h"

void CFBalanceOfPrepaidViewController::viewDidLoad()
{
    setTitle("充值余额");
    (new MenuList(this, 44))
        ->setGroups({{{{.title = "充值金额", .detail = {{strPrice + "元", theme::accent, theme::heading}}}}},
                     {{{"payAli", "支付宝", [this] { order(Channel::Alipay); }},
                       {"payWeixin", "微信支付", [this] { order(Channel::WeChat); }}},
                      "请选择支付方式"}});
    connect(&Notifications::instance(), &Notifications::weiXinNotification1, this, [this] {
        // The notification reaches every open screen that listens, so one that has ordered nothing
        // must not announce a success and go back.
        if (hasOrdered)
            finish();
    });
}

void CFBalanceOfPrepaidViewController::order(Channel channel)
{
    const auto pay = [=, this](const Reply &order) {
        settings().set(keys::picChange, true); // also when no outcome is heard of
        hasOrdered = true;
        if (channel == Channel::WeChat)
            channels::payWithWeChat(order, channels::Purchase::TopUp, this);
        else
            channels::payWithAlipay(order, this, [this](bool isPaid) { alipayAnswered(isPaid); });
    };
    api().getRechargeMoneyWithType(int(channel), strPrice, waitingForYes(text("wait"), this, pay));
}

void CFBalanceOfPrepaidViewController::alipayAnswered(bool isPaid)
{
    // After a failure the screen stays open, and either program can be tried again.
    if (!isPaid)
        return hints::showError("充值失败");
    emit Notifications::instance().zhiFuBaoNotification();
    finish();
}

void CFBalanceOfPrepaidViewController::finish()
{
    hints::showSuccess("充值成功");
    goBackPastOpener(*this);
}
