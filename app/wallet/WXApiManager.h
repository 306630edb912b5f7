#pragma once

#include <QObject>

/// Sorts what WeChat says to the client by its kind. The outcome of a payment it shows itself.
class WXApiManager : public QObject
{
    Q_OBJECT

public:
    struct Response {
        enum class Kind { Other, MessageSent, Authorisation, CardAdded, Payment } kind = Kind::Other;
        int errCode = 0;
        QString errStr = {};
    };
    enum class Request { Other, GetMessage, ShowMessage, Launch };

    static WXApiManager &sharedManager();

    void onResp(const Response &response);
    void onReq(Request request);

signals:
    void managerDidRecvMessageResponse(const WXApiManager::Response &response);
    void managerDidRecvAuthResponse(const WXApiManager::Response &response);
    void managerDidRecvAddCardResponse(const WXApiManager::Response &response);
    void managerDidRecvGetMessageReq();
    void managerDidRecvShowMessageReq();
    void managerDidRecvLaunchFromWXReq();
};
