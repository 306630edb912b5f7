#include "messaging/config/ServerDiscovery.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/Cipher.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/config/HttpExchange.h"
#include "messaging/config/XDHttpManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"

#include <QDateTime>
#include <QJsonDocument>
#include <QRandomGenerator>

#include <algorithm>

namespace {

constexpr qint64 threeDays = 3 * 24 * 60 * 60;

CPSDKConfigModel config() { return CPConfigManager::shareManager().sdkConfig(); }

}

QString ServerDiscovery::sdkDnsPath() { return DirectoryUtils::storeDir() + "/chirpaHosts.xml"; }

std::variant<CPHostModel, CPError> ServerDiscovery::getHostWithType(ServerType type)
{
    if (!config().enableIPAccess)
        return fixedHost(type);
    checkDNS();
    if (const auto host = hostInUse(type))
        return *host;
    if (const auto error = fetchHostsFromServer())
        return *error;
    if (const auto host = hostInUse(type))
        return *host;
    if (type == ServerType::Resolver)
        return resolvers().first();
    return errors::ServerNotReachable;
}

std::variant<CPHostModel, CPError> ServerDiscovery::getNextHostWithType(ServerType type)
{
    std::unique_lock guard(lock);
    if (auto &list = hosts[int(type)]; !list.isEmpty())
        list.removeFirst();
    guard.unlock();
    return getHostWithType(type);
}

std::variant<CPHostModel, CPError> ServerDiscovery::fixedHost(ServerType type) const
{
    const CPSDKConfigModel config = ::config();
    switch (type) {
    case ServerType::Resolver: return CPHostModel{.ip = config.dnsAddress};
    case ServerType::IM: return CPHostModel{.ip = config.imAddress, .port = QString::number(config.imPort)};
    case ServerType::REST: return CPHostModel{.ip = config.apiAddress};
    }
    return errors::NotFound;
}

std::optional<CPHostModel> ServerDiscovery::hostInUse(ServerType type)
{
    const std::lock_guard guard(lock);
    const auto &list = hosts[int(type)];
    return list.isEmpty() ? std::nullopt : std::optional(list.first());
}

QList<CPHostModel> ServerDiscovery::resolvers()
{
    const std::lock_guard guard(lock);
    return hosts[int(ServerType::Resolver)] + QList{CPHostModel{.domain = config().dnsAddress}};
}

void ServerDiscovery::checkDNS()
{
    std::unique_lock guard(lock);
    if (xmlOutTime == 0)
        loadHostsFromLocal();
    const bool isOver = QDateTime::currentSecsSinceEpoch() > xmlOutTime;
    guard.unlock();
    if (isOver)
        fetchHostsFromServer();
}

void ServerDiscovery::loadHostsFromLocal()
{
    const auto plain = CPAES256Decrypt(folders::readFile(sdkDnsPath()));
    const auto document = DiscoveryDocument::parse(plain.value_or(QByteArray()));
    if (const auto *found = std::get_if<DiscoveryDocument>(&document))
        apply(*found);
}

std::optional<CPError> ServerDiscovery::fetchHostsFromServer(const QString &address)
{
    const std::unique_lock onlyFetch(fetching, std::try_to_lock);
    if (!config().enableIPAccess)
        return errors::FailureUseIp;
    if (CPConfigManager::shareManager().appkey().isEmpty())
        return errors::ConfigInvalidAppKey;
    if (!onlyFetch)
        return errors::TooManyOperationsCancelled;
    if (config().dnsServerId.isEmpty())
        return errors::FailureServerId;
    const std::stop_token session = CPConfigManager::shareManager().session();
    std::optional<CPError> error;
    for (const CPHostModel &host : resolvers()) {
        const QNetworkRequest request = requestFor(address.isEmpty() ? host.serverPath() : address, host);
        error = fetch(request);
        if (!error)
            return {};
        qCCritical(chirpa, "path:%s --  error: %s", qPrintable(request.url().authority()),
                   qPrintable(error->description));
        if (!address.isEmpty() || session.stop_requested()) // a logoff waits for this one
            break;
    }
    return error;
}

QNetworkRequest ServerDiscovery::requestFor(const QString &address, const CPHostModel &host)
{
    const std::lock_guard guard(lock);
    QNetworkRequest request(QUrl(QString("%1/%2/server.xml?sdk_version=%3&app_key=%4&file_version=%5")
                                     .arg(address, config().dnsServerId, config().sdkVersion,
                                          QUrl::toPercentEncoding(CPConfigManager::shareManager().appkey()),
                                          QUrl::toPercentEncoding(xmlVersion))));
    request.setTransferTimeout(40'000);
    request.setHeader(QNetworkRequest::UserAgentHeader, XDHttpManager::httpHeaderUserAgent());
    if (host.serves(request.url()))
        host.nameIn(request);
    return request;
}

std::optional<CPError> ServerDiscovery::fetch(const QNetworkRequest &request)
{
    if (!configuration::allows(request.url()))
        return errors::InitFailure;
    const std::stop_token session = CPConfigManager::shareManager().session();
    for (int left = 3;; --left) {
        const HttpReply reply = HttpExchange::instance().send(request, "GET", {}, session);
        if (reply.isSuccess() && !reply.body.isEmpty())
            return saveDnsFromXMLData(reply.body);
        const CPError error = XDHttpManager::errorForRequest(QJsonDocument::fromJson(reply.body).object());
        const bool mayHelp = reply.status == 0 || reply.status >= 500;
        if (left == 1 || !mayHelp || error.errorCode == errors::RequestRefused.code)
            return error;
    }
}

std::optional<CPError> ServerDiscovery::saveDnsFromXMLData(const QByteArray &xml)
{
    const auto document = DiscoveryDocument::parse(xml);
    if (const auto *error = std::get_if<CPError>(&document))
        return *error;
    const std::lock_guard guard(lock);
    const auto enciphered = CPAES256Encrypt(xml);
    if (!enciphered || !folders::writeFile(sdkDnsPath(), *enciphered))
        qCWarning(chirpa, "the list of servers is not kept");
    apply(std::get<DiscoveryDocument>(document));
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    if (xmlOutTime <= now)
        xmlOutTime = now + threeDays;
    return {};
}

void ServerDiscovery::apply(const DiscoveryDocument &document)
{
    if (!document.fileVersion.isEmpty())
        xmlVersion = document.fileVersion;
    // A document without an end is over at once, but it is there.
    xmlOutTime = std::max<qint64>(1, document.validBefore);
    const bool usingHttps = config().usingHttps;
    for (std::size_t type = 0; type < hosts.size(); ++type) {
        if (!document.hosts[type])
            continue;
        auto &list = hosts[type] = *document.hosts[type];
        list.removeIf([&](const CPHostModel &host) { return !usingHttps && host.isUseHttps(); });
        std::shuffle(list.begin(), list.end(), *QRandomGenerator::global());
    }
}

void ServerDiscovery::setIsUseIp(bool isOn)
{
    const bool wasOn = CPConfigManager::shareManager().sdkConfig.change(
        [isOn](CPSDKConfigModel &config) { return std::exchange(config.enableIPAccess, isOn); });
    if (wasOn != isOn && !CPSDKConfigModel::keep({{"CHIRPA_ENABLE_IP_ACCESS", isOn}}))
        qCWarning(chirpa, "the switch of server discovery is not kept");
    const std::lock_guard guard(lock);
    if (wasOn && !isOn)
        hosts = {};
}

void ServerDiscovery::cleanAllServersHosts()
{
    const std::lock_guard guard(lock);
    hosts = {};
    xmlOutTime = 0;
}
