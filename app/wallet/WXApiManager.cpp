#include "app/wallet/WXApiManager.h"

#include "platform/ui/screens/Alert.h"

namespace {

void showPayment(const WXApiManager::Response &response)
{
    const QString failure = QString("失败！retcode = %1, retstr = %2").arg(response.errCode).arg(response.errStr);
    Alert{
        .title = "支付结果", .message = "支付结果：" + (response.errCode == 0 ? "成功！" : failure), .buttons = {"OK"}}
        .show();
}

}

WXApiManager &WXApiManager::sharedManager()
{
    static WXApiManager manager;
    return manager;
}

void WXApiManager::onResp(const Response &response)
{
    switch (response.kind) {
    case Response::Kind::MessageSent: return emit managerDidRecvMessageResponse(response);
    case Response::Kind::Authorisation: return emit managerDidRecvAuthResponse(response);
    case Response::Kind::CardAdded: return emit managerDidRecvAddCardResponse(response);
    case Response::Kind::Payment: return showPayment(response);
    case Response::Kind::Other: return;
    }
}

void WXApiManager::onReq(Request request)
{
    switch (request) {
    case Request::GetMessage: return emit managerDidRecvGetMessageReq();
    case Request::ShowMessage: return emit managerDidRecvShowMessageReq();
    case Request::Launch: return emit managerDidRecvLaunchFromWXReq();
    case Request::Other: return;
    }
}
