#include "app/wallet/WeChatPay.h"

#include "app/common/VUDFileHelper.h"
#include "app/session/Notifications.h"
#include "platform/device/Payments.h"
#include "platform/ui/screens/Hints.h"

namespace {

void onResp(int errCode)
{
    constexpr int paid = 0, anOrder = 1;
    static const QList failures{-1, -3, -4, -5}; // failed, not sent, not allowed, not supported; -2 is a cancel
    if (failures.contains(errCode))
        hints::showError("充值失败");
    if (errCode != paid)
        return;
    if (settings().integer(keys::weiXinZhiFu) == anOrder) {
        emit Notifications::instance().weiXinNotification();
    } else {
        emit Notifications::instance().weiXinNotification1();
        settings().set(keys::picChange, true);
    }
}

}

void payWithWeChat(const QVariantMap &request, QObject *owner) { payments::payWithWeChat(request, owner, onResp); }
