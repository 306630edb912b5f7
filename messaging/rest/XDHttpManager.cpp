#include "messaging/rest/XDHttpManager.h"

#include "messaging/core/CPConfigManager.h"
#include "messaging/core/CPLogServer.h"
#include "messaging/rest/HttpExchange.h"
#include "platform/base/Configuration.h"

#include <QJsonDocument>

namespace XDHttpManager {
namespace {

/// In the order of RestRequest::Method.
constexpr const char *methods[] = {"GET", "PUT", "DELETE", "POST"};

QNetworkRequest prepared(const QUrl &url, const RestRequest &request, const CPHostModel &host)
{
    QNetworkRequest prepared(url);
    prepared.setTransferTimeout(int(std::chrono::milliseconds(request.timeout).count()));
    prepared.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
    prepared.setHeader(QNetworkRequest::UserAgentHeader, httpHeaderUserAgent());
    if (!host.serves(url))
        return prepared;
    host.nameIn(prepared);
    if (const QString token = CPConfigManager::shareManager().restToken(); request.withToken && !token.isEmpty())
        prepared.setRawHeader("Authorization", token.toUtf8());
    return prepared;
}

RestReply attempt(const QNetworkRequest &request, const RestRequest &what)
{
    const bool hasBody = what.method != RestRequest::Method::Get && !what.parameters.isEmpty();
    const HttpReply answer = HttpExchange::instance().send(
        request, methods[int(what.method)],
        hasBody ? QJsonDocument(what.parameters).toJson(QJsonDocument::Compact) : QByteArray());
    RestReply reply{answer.status, QJsonDocument::fromJson(answer.body).object(), {}};
    if (answer.status == 401)
        reply.error = errors::Unauthorized;
    else if (!answer.isSuccess())
        reply.error = errorForRequest(reply.body);
    return reply;
}

RestReply pass(const QNetworkRequest &request, const RestRequest &what)
{
    RestReply reply;
    for (int left = std::clamp(what.attempts, 1, 3); left > 0; --left) {
        reply = attempt(request, what);
        if (reply.status < 500 || reply.error->errorCode == errors::RequestRefused.code)
            break;
    }
    if (reply.error)
        qCCritical(chirpa, "%s: %s", qPrintable(request.url().path()), qPrintable(reply.error->description));
    return reply;
}

RestReply run(const QString &address, const RestRequest &request, const CPHostModel &host)
{
    const QUrl url(address, QUrl::StrictMode);
    if (request.path.isEmpty() || !configuration::allows(url))
        return {0, {}, errors::IllegalURI};
    const RestReply reply = pass(prepared(url, request, host), request);
    if (reply.status != 401 || !request.withToken || !host.serves(url))
        return reply;
    if (const auto error = CPConfigManager::shareManager().fetchTokenFromServer())
        return {reply.status, reply.body, error};
    return pass(prepared(url, request, host), request);
}

/// Runs the request at the address that the current REST host gives it.
template <typename Address>
RestReply atHost(const RestRequest &request, Address address)
{
    const auto host = CPConfigManager::shareManager().servers.getHostWithType(ServerType::REST);
    if (const auto *error = std::get_if<CPError>(&host))
        return {0, {}, *error};
    const auto &found = std::get<CPHostModel>(host);
    return run(address(found), request, found);
}

}

RestReply httpWithApiAfterAppkey(const RestRequest &request)
{
    return atHost(request, [&](const CPHostModel &host) {
        return host.serverPath() + "/" + CPConfigManager::shareManager().urlAppkey() + "/" + request.path;
    });
}

RestReply httpWithApiAfterServerAddress(const RestRequest &request)
{
    return atHost(request, [&](const CPHostModel &host) { return host.serverPath() + "/" + request.path; });
}

RestReply httpWithFullPath(const RestRequest &request)
{
    return atHost(request, [&](const CPHostModel &) { return request.path; });
}

CPError errorForRequest(const QJsonObject &reply)
{
    const QString error = reply["error"].toString();
    if (error == "invalid_grant")
        return errors::AuthenticationFailure;
    if (error == "connection refused")
        return errors::RequestRefused;
    if (error.isEmpty())
        return errors::RequestFailed;
    return {errors::RequestFailed.code, error};
}

QByteArray httpHeaderUserAgent()
{
    return "Chirpa-SDK(iOS) " + CPConfigManager::shareManager().sdkConfig().sdkVersion.toUtf8();
}

}
