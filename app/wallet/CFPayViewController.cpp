/*
 * Takes the payment for one order from the balance, by Alipay or by WeChat. The choice lives in
 * payIndex, and showRows rebuilds the list from it and from the last known balance. Confirming
 * splits in two: for a payment program the order is created and then handed over, while the
 * balance asks for a payment password, or has one set first, and is then charged by the order
 * request itself. Each successful way ends in finish.
 */
#include "app/wallet/CFPayViewController.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/MenuList.h"
#include "app/common/views/PromptView.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/wallet/CFTopUpViewController.h"
#include "app/wallet/ZCTradeView.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"
#include "platform/ui/screens/Window.h"

namespace {

constexpr int balanceTooLow = 3062;

}

void CFPayViewController::viewDidLoad()
{
    setTitle("支付");
    list = new MenuList(this, 46);
    // The button must exist before showRows runs, since that sets whether it is enabled.
    confirmPay = list->setButton("确认支付", filledButton, [this] { confirmPayAction(); });
    showRows();
    connect(&Notifications::instance(), &Notifications::weiXinNotification, this, &CFPayViewController::finish);
}

void CFPayViewController::ToObtainWallet()
{
    api().getmywalletComoleteBlock({this, [this](const Reply &reply) {
                                        // A reply that is not accepted leaves the former balance
                                        // on show, or "--" if none has come yet.
                                        if (!reply.isAccepted())
                                            return;
                                        balance = reply.results("balance").toString();
                                        showRows();
                                    }});
}

void CFPayViewController::showRows()
{
    const auto way = [this](const char *picture, const char *title, Channel channel) {
        const auto choose = [=, this] {
            // A tap on the chosen way takes the choice back: Alipay tapped twice gives None, and
            // the confirm button is disabled.
            payIndex = payIndex == channel ? Channel::None : channel;
            showRows();
        };
        return MenuList::Row{picture, title, choose, {}, payIndex == channel ? "Selected" : "not-selected"};
    };
    const QList<TextRun> price{{"￥", theme::accent, 14, true}, {strPrice, theme::accent, 20}};
    // The groups are set anew on each change, because the selection marks and the balance are part
    // of the rows.
    list->setGroups({{{{.title = "支付金额", .detail = price},
                       {.title = "账户余额", .detail = {{balance.isEmpty() ? "--" : balance + "元"}}}}},
                     {{way("payBalance", "余额支付", Channel::Balance), way("payAli", "支付宝", Channel::Alipay),
                       way("payWeixin", "微信支付", Channel::WeChat)},
                      "请选择支付方式"}});
    confirmPay->setEnabled(payIndex != Channel::None);
}

void CFPayViewController::confirmPayAction()
{
    // None doesn't get this far, as the button is disabled without a choice.
    if (payIndex != Channel::Balance)
        api().orderAddUnionpayWithType(
            int(payIndex), integerForm(strLukeId),
            waitingForYes(text("wait"), this, [this](const Reply &order) { payOrder(order); }));
    else if (settings().contains(keys::pay_pass))
        askForPassword();
    else
        offerToSetPassword();
}

void CFPayViewController::askForPassword()
{
    ZCTradeView::ask("请输入支付密码", "是否取消支付", this, [this](const QString &password) {
        // The server checks the password, and the order is sent only from the handler of its
        // consent.
        api().istruepwdWithPay_pass(password,
                                    waitingForYes(text("wait"), this, [this](const Reply &) { orderFromBalance(); }));
    });
}

void CFPayViewController::offerToSetPassword()
{
    const auto isSet = [this](const Reply &) {
        // Noted only once the new password has been accepted, so a failed attempt leads to the
        // same offer next time. The order then follows at once, without asking for the password
        // just chosen.
        settings().set(keys::pay_pass, true);
        orderFromBalance();
    };
    const auto set = [=, this](const QString &password) {
        api().settingpwdWithmobile(settings().text(keys::StuMobile), password, password,
                                   waitingForYes(text("wait"), this, isSet));
    };
    const auto chosen = [=, this](int button, const QStringList &) {
        // The number is the place in the list of buttons: 0 is cancel, 1 is ok.
        if (button == 1)
            ZCTradeView::askForNew("是否取消设置密码", this, set);
    };
    Alert{.title = text("prompt"),
          .message = "您当前还没有支付密码,请设置支付密码",
          .buttons = {text("cancel"), text("ok")},
          .chosen = chosen}
        .show(this);
}

void CFPayViewController::orderFromBalance()
{
    settings().set(keys::picChange, true); // also when no answer comes, the balance may have changed
    // Unlike the other requests, this one uses waiting, because balanceOrderAnswered has to tell
    // refusals and unclear outcomes apart by itself.
    api().orderAddUnionpayWithType(
        int(Channel::Balance), integerForm(strLukeId),
        waiting(text("pay.running"), this, [this](const Reply &reply) { balanceOrderAnswered(reply); }));
}

void CFPayViewController::balanceOrderAnswered(const Reply &reply)
{
    // The order of the tests matters. A confirmed reply is a success, 3062 offers a top-up, and
    // any other code but 0 is told as a refusal. What remains is a code of 0 without confirmation.
    if (isConfirmed(reply)) {
        hints::showSuccess("支付成功");
        finish();
    } else if (reply.err_no() == balanceTooLow) {
        createBalanceChongzhiDz();
    } else if (reply.err_no() != 0) {
        tellRefusal(reply);
    } else {
        // Here the money may or may not have been taken, so neither success nor failure is
        // claimed. The screen stays open, and the balance is fetched again to show where it
        // stands.
        Alert{.title = text("prompt"), .message = text("pay.unknown")}.show(this);
        ToObtainWallet();
    }
}

void CFPayViewController::createBalanceChongzhiDz()
{
    // The top-up is pushed on top of this screen, so the student can return to the same order. The
    // other button has no action, which leaves the choice of another way to pay.
    const auto topUp = [this] { navigation()->push(new CFTopUpViewController); };
    Window::key()->addOverlay(new PromptView("note", "您的余额不足", {{"其他支付方式"}, {"余额充值", topUp}}), this);
}

void CFPayViewController::payOrder(const Reply &order)
{
    // Nothing follows the hand-over to WeChat here; its success arrives through the notification
    // connected in viewDidLoad, which calls finish.
    if (payIndex == Channel::WeChat)
        return channels::payWithWeChat(order, channels::Purchase::Order, this);
    channels::payWithAlipay(order, this, [this](bool isPaid) {
        // A failed payment keeps the screen and the choice, so that the student can confirm again
        // or pick another way.
        if (!isPaid)
            return hints::showError("支付失败");
        hints::showSuccess("支付成功");
        settings().set(keys::picChange, true);
        finish();
    });
}

void CFPayViewController::finish() { goBack(*this); }
