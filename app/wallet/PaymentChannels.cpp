#include "app/wallet/PaymentChannels.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Reply.h"
#include "app/session/Notifications.h"
#include "platform/base/Texts.h"
#include "platform/device/Payments.h"
#include "platform/ui/screens/Hints.h"

namespace channels {
namespace {

void onResp(Purchase purchase, int errCode)
{
    constexpr int paid = 0;
    static const QList failures{-1, -3, -4, -5}; // failed, not sent, not allowed, not supported; -2 is a cancel
    if (failures.contains(errCode))
        hints::showError("充值失败");
    if (errCode != paid)
        return;
    if (purchase == Purchase::Order)
        return emit Notifications::instance().weiXinNotification();
    emit Notifications::instance().weiXinNotification1();
    settings().set(keys::picChange, true);
}

}

void payWithAlipay(const Reply &order, QObject *payer, std::function<void(bool)> answered)
{
    constexpr int paid = 9000;
    const QString signedOrder = order.response["results"].toString();
    if (signedOrder.isEmpty())
        return hints::showError(text("wallet.badOrder"));
    payments::payWithAlipay(signedOrder, payer, [=](const QVariantMap &outcome) {
        for (const QString &part : outcome["result"].toString().remove('"').split('&'))
            if (const QStringList pieces = part.split('='); pieces.first() == "success")
                return answered(outcome["resultStatus"].toInt() == paid && pieces.value(1) == "true");
    });
}

void payWithWeChat(const Reply &order, Purchase purchase, QObject *payer)
{
    if (order.results("prepayid").toString().isEmpty())
        return hints::showError(text("wallet.badOrder"));
    settings().set(keys::weiXinZhiFu, QString::number(int(purchase)));
    payments::payWithWeChat(order.results().toMap(), payer, std::bind_front(onResp, purchase));
}

}
