#pragma once

#include <functional>

class QObject;
class Reply;

/// The ways to pay, by their numbers in an order.
enum class Channel { None, Balance, WeChat, Alipay, UnionPay };

/// Both hand an order that the service has accepted to the payment program. One that cannot be paid is shown as failed.
namespace channels {

/// The answer tells whether the order was paid; none comes for a student who gives up.
void payWithAlipay(const Reply &order, QObject *payer, std::function<void(bool isPaid)> answered);

/// Success is told by the notification weiXinNotification, or weiXinNotification1 for a top-up.
enum class Purchase { Order = 1, TopUp };
void payWithWeChat(const Reply &order, Purchase purchase, QObject *payer);

}
