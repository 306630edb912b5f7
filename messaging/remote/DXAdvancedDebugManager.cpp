#include "messaging/remote/DXAdvancedDebugManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/TextUtils.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/remote/LogUpload.h"
#include "messaging/xmpp/XMPPManager.h"
#include "platform/base/Background.h"

namespace {

CPConfigManager &config() { return CPConfigManager::shareManager(); }

bool isFromTheService(const CPMessage &message)
{
    const QString sender = config().sdkConfig().serviceSender;
    return !sender.isEmpty() && message.from() == sender && !message.isGroup() && !message.isAnonymous();
}

}

DXAdvancedDebugManager::DXAdvancedDebugManager(CPChatManager &chat) : chat(chat) { chat.addExtension(this); }

DXAdvancedDebugManager::~DXAdvancedDebugManager() { chat.removeExtension(this); }

CPMessagePtr DXAdvancedDebugManager::receiveDebugCMDMessage(const CPMessagePtr &message)
{
    const CPMessageBodies bodies = message ? message->messageBodies() : CPMessageBodies();
    const auto *command = bodies.isEmpty() ? nullptr : std::get_if<CPCommandMessageBody>(&bodies.first());
    if (!command)
        return nullptr;
    const auto work = workFor(command->action, message->ext());
    if (!work)
        return message;
    if (!isFromTheService(*message))
        qCWarning(chirpa, "%s is not obeyed from %s", qPrintable(command->action), qPrintable(message->from()));
    else if (orders.change([&](auto &waiting) { return (waiting << work).size() == 1; }))
        workerPool()->start([this] { carryOutOrders(); });
    return nullptr;
}

std::function<void()> DXAdvancedDebugManager::workFor(const QString &action, const QJsonObject &parameters)
{
    const QHash<QString, std::function<void()>> actions{
        {"cp_retrieve_dns", [this] { retrieveDNSConfig(); }},
        {"cp_upload_dns", [] {}},
        {"cp_change_appkey", [=, this] { changeAppkey(parameters["appkey"].toString()); }},
        {"cp_change_servers", [=, this] { changeServersAddress(parameters); }},
        {"cp_start_debug", startAllLogger},
        {"cp_stop_debug", stopAllLogger},
        {"cp_upload_log", uploadLogToServer},
        {"cp_print_user", printLoginInfo},
    };
    return actions.value(action);
}

void DXAdvancedDebugManager::carryOutOrders()
{
    do
        orders().first()();
    while (orders.change([](auto &waiting) {
        waiting.removeFirst();
        return !waiting.isEmpty();
    }));
}

void DXAdvancedDebugManager::retrieveDNSConfig()
{
    const CPHostModel resolver{.domain = config().sdkConfig().dnsAddress};
    if (config().servers.fetchHostsFromServer(resolver.serverPath()))
        return;
    const auto found = config().servers.getHostWithType(ServerType::IM);
    if (const auto *host = std::get_if<CPHostModel>(&found)) {
        chat.link.scheduleReconnect();
        chat.link.tryReconnectWithHost(*host);
    }
}

void DXAdvancedDebugManager::changeAppkey(const QString &appkey)
{
    // With a key that is none, no login could ever bring the next order.
    if (!cp_isAppkey(appkey) || appkey == config().appkey() || !CPSDKConfigModel::keep({{"CHIRPA_APPKEY", appkey}}))
        return;
    chat.sdkAppkeyChanged();
    config().appkey = appkey;
}

void DXAdvancedDebugManager::changeServersAddress(const QJsonObject &order)
{
    const CPSDKConfigModel before = config().sdkConfig();
    const QString im = order["im_server"].toString(), rest = order["rest_server"].toString();
    const bool namesOthers =
        !(im.isEmpty() && rest.isEmpty()) && !(im == before.imAddress && rest == before.apiAddress);
    if (!order.contains("enable_dns") && !namesOthers)
        return;
    const bool usesDiscovery = order["enable_dns"].toVariant().toBool();
    QVariantMap entries{{"CHIRPA_ENABLE_IP_ACCESS", usesDiscovery}};
    if (!im.isEmpty())
        entries["CHIRPA_IM_ADDRESS"] = im;
    if (!rest.isEmpty())
        entries["CHIRPA_API_ADDRESS"] = rest;
    if (!CPSDKConfigModel::keep(entries))
        return;

    chat.serversAddressChanged();
    config().sdkConfig.change([&](CPSDKConfigModel &sdk) {
        sdk.enableIPAccess = usesDiscovery;
        // Without discovery an address that is not named is still needed.
        if (usesDiscovery || !im.isEmpty())
            sdk.imAddress = im;
        if (usesDiscovery || !rest.isEmpty())
            sdk.apiAddress = rest;
    });
    if (!usesDiscovery)
        config().servers.cleanAllServersHosts();
}

void DXAdvancedDebugManager::startAllLogger()
{
    CPLogServer::startLogger(DirectoryUtils::logDir(), config().sdkConfig().enableConsoleLogger);
    CPLogServer::startStatisticLogger(DirectoryUtils::statisticLogDir());
}

void DXAdvancedDebugManager::stopAllLogger()
{
    CPLogServer::stopLogger();
    CPLogServer::stopStatisticLogger();
}

// An error of the engine's log reaches the system's log too.
void DXAdvancedDebugManager::printLoginInfo()
{
    qCCritical(chirpa, "print user::%s appkey:%s", qPrintable(config().loginAccount()), qPrintable(config().appkey()));
}
