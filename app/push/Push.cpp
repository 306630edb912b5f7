#include "app/push/Push.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/DeviceFacts.h"

Push Push::fromPayload(const QVariantMap &payload)
{
    const QVariant alert = payload["aps"].toMap()["alert"];
    const bool hasParts = alert.typeId() == QMetaType::QVariantMap;
    return {.id = payload["id"].toLongLong(),
            .title = (hasParts ? alert.toMap()["body"] : alert).toString(),
            .url = payload["url"].toString()};
}

void Push::reportAsRead(const Completion &done) const
{
    api().getPushIsReadWithdevice_token(device::identifier(), id, 1, done);
}

void Push::open(QObject *asker, std::function<void(CFWebViewController *)> show) const
{
    const auto answered = [push = *this, show = std::move(show)](const Reply &reply) {
        show(reply.isSuccess() ? new CFWebViewController(push.url, push.title) : nullptr);
    };
    reportAsRead({asker, answered});
}

void takeUnreadPushes(const Reply &list)
{
    const QVariantList pager = list.results("pager").toList();
    if (!list.isAccepted() || pager.isEmpty())
        return;
    const bool unread = pager.first().toMap()["notRead"].toInt() > 0;
    settings().set(keys::notRead, unread);
    if (unread)
        emit Notifications::instance().notRead();
    else
        emit Notifications::instance().read();
}
