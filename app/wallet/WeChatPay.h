#pragma once

#include <QVariantMap>

class QObject;

/// Pays an order or a top-up of the service with WeChat; the setting weiXinZhiFu says which of the two it is. The
/// paying screens hear of success by weiXinNotification, or weiXinNotification1 for a top-up.
void payWithWeChat(const QVariantMap &request, QObject *owner);
