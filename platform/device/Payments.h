#pragma once

#include <QVariantMap>

#include <functional>

class QObject;

/// The payment programs. A page with "pay", "fail" and "cancel" stands in for them. An order counts as paid when the
/// service has taken note of it at the order's notify_url. When that stays unknown, the page says so itself and answers
/// neither with paid nor with failed. The page goes with its owner, who then hears nothing.
namespace payments {

/// Takes the service's pay request: partnerid, prepayid, noncestr, timestamp, packages, sign. Answers with WeChat's
/// code: 0 paid, -1 failed, -2 cancelled.
void payWithWeChat(const QVariantMap &request, QObject *owner, std::function<void(int errCode)> answered);

/// Takes the service's signed order text. Answers with Alipay's "resultStatus", 9000 when paid, and "result".
void payWithAlipay(const QString &order, QObject *owner, std::function<void(const QVariantMap &)> answered);

}
