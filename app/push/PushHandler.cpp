#include "app/push/PushHandler.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/push/Push.h"
#include "app/session/Application.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "app/session/Undisturbed.h"
#include "app/web/CFWebViewController.h"
#include "messaging/Chirpa.h"
#include "platform/base/Configuration.h"
#include "platform/base/DeviceFacts.h"
#include "platform/device/Notification.h"

PushHandler::PushHandler()
{
    connect(&client, &PushClient::registered, this, [this](const QByteArray &token) {
        MYdeviceToken = token.toHex();
        createPushMsg();
    });
    connect(&client, &PushClient::received, this, &PushHandler::didReceiveRemoteNotification);

    const CPChatManager &chat = Chirpa::sharedInstance().chatManager;
    connect(&chat, &CPChatManager::didReceiveCmdMessage, this, &PushHandler::didReceiveCmdMessage);
    connect(&chat, &CPChatManager::didReceiveOfflineCmdMessages, this, [this](const QList<CPMessagePtr> &messages) {
        if (!messages.isEmpty())
            didReceiveCmdMessage(messages.first());
    });
}

void PushHandler::start() { client.start(configuration::text("push"), configuration::text("pushKey")); }

void PushHandler::createPushMsg()
{
    api().getPushListWithdevice_token(device::identifier(), 1, 10, {this, takeUnreadPushes});
}

void PushHandler::didReceiveRemoteNotification(const QVariantMap &payload)
{
    emit Notifications::instance().pushReceived();
    if (undisturbed::isAsked())
        return createPushMsg(); // it waits behind the bell
    if (Application::instance().isActive())
        return receiveNotificationDo(payload, false);
    const Push push = Push::fromPayload(payload);
    if (!undisturbed::isQuietTime())
        showNotification(push.title, [=, this] { receiveNotificationDo(payload, true); },
                         {.about = "push " + QString::number(push.id)});
    createPushMsg();
}

void PushHandler::receiveNotificationDo(const QVariantMap &payload, bool isTapped)
{
    const Push push = Push::fromPayload(payload);
    auto page = std::make_unique<CFWebViewController>(push.url, push.title);
    if (Application::instance().offerAtHome(std::move(page), isTapped))
        push.reportAsRead({this, [this](const Reply &) { createPushMsg(); }}); // it may have been the last unread one
    else
        createPushMsg();
}

void PushHandler::didReceiveCmdMessage(const CPMessagePtr &message)
{
    const QJsonObject ext = message->ext();
    if (ext["show_type"] != "red_news" || session::isMessagingOfAnother())
        return;
    const QString act = ext["act"].toString();
    if (act == "addFriend")
        settings().set(keys::addFriend, true);
    registerLocalNotification(act);
    emit Notifications::instance().red_news();
}

void PushHandler::registerLocalNotification(const QString &act)
{
    static const QMap<QString, QString> texts{{"public_homework", "您有新的作业"},
                                              {"correct", "您的作业被老师批改了，请注意查看"}};
    if (!texts.contains(act) || Application::instance().isActive() || undisturbed::isQuietTime())
        return;
    const QObject *shown = showNotification(texts[act], [] {
        Application::instance().showHome();
        emit Notifications::instance().PresentViewPaper();
    });
    connect(&Notifications::instance(), &Notifications::studentChanged, shown, &QObject::deleteLater);
}
