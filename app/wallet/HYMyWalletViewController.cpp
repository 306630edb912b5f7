#include "app/wallet/HYMyWalletViewController.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/views/MenuList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/wallet/CFPaymentDetailsViewController.h"
#include "app/wallet/CFTopUpViewController.h"
#include "app/wallet/CFVerifyAccountViewController.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

void HYMyWalletViewController::viewDidLoad()
{
    setTitle("我的钱包");
    setRightItem({.text = "明细", .tapped = [this] { navigation()->push(new CFPaymentDetailsViewController); }});
    list = new MenuList(this, 46);
    list->setHeader(makeHeader());
    connect(&Notifications::instance(), &Notifications::paymentsTold, this, [this] {
        if (isOnScreen())
            viewWillAppear();
    });
}

QWidget *HYMyWalletViewController::makeHeader()
{
    auto *header = new PictureView("person_background", nullptr);
    header->setFit(PictureView::Fit::Stretched);
    header->resize(width(), 150);
    const auto addLine = [header](const QString &text, int size, int top) {
        auto *label = new Label(text, {.size = size, .colour = theme::white, .alignment = Qt::AlignCenter}, header);
        place(label, [=] { return QRect(0, top, header->width(), size * 3 / 2); });
        return label;
    };
    addLine("账户余额（元）", 14, 32);
    nowPrinceLabel = addLine("--", 42, 56);
    return header;
}

void HYMyWalletViewController::viewWillAppear()
{
    if (settings().boolean(keys::recharge))
        list->setGroups({{{{"wallet_topUp", "充值", [this] { navigation()->push(new CFTopUpViewController); }},
                           {"wallet_password", settings().contains(keys::pay_pass) ? "修改支付密码" : "设置支付密码",
                            [this] { navigation()->push(new CFVerifyAccountViewController); }}}}});
    api().getmywalletComoleteBlock({this, [this](const Reply &reply) {
                                        if (reply.isAccepted() && !reply.results("balance").isNull())
                                            nowPrinceLabel->setText(reply.results("balance").toString());
                                    }});
}
