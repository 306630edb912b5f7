/*
 * Starts a WeChat payment and sorts its result: a cancelled one passes in silence, another failure
 * shows a hint, and success is signalled.
 */
#include "app/shell/WeChatPay.h"

#include "app/common/Notifications.h"
#include "app/common/VUDFileHelper.h"
#include "platform/device/Payments.h"
#include "platform/ui/Hints.h"

namespace {

void onResp(int errCode)
{
    constexpr int paid = 0, cancelled = -2, anOrder = 1;
    if (errCode == cancelled)
        return;
    if (errCode != paid)
        return hints::showError("充值失败");
    UserDefaults &settings = VUDFileHelper::userDefaults();
    // The stored value tells what was paid for: 1 signals weiXinNotification, another value
    // weiXinNotification1 and sets picChange.
    if (settings.integer(keys::weiXinZhiFu) == anOrder) {
        emit Notifications::instance().weiXinNotification();
    } else {
        emit Notifications::instance().weiXinNotification1();
        settings.set(keys::picChange, true);
    }
}

}

void payWithWeChat(const QVariantMap &request) { payments::payWithWeChat(request, onResp); }
