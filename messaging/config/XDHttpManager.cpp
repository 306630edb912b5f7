#include "messaging/config/XDHttpManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/HttpExchange.h"
#include "platform/base/Configuration.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>

QJsonObject RestReply::lastEntity() const
{
    const QJsonArray entities = body["entities"].toArray();
    return entities.isEmpty() ? QJsonObject() : entities.last().toObject();
}

namespace XDHttpManager {
namespace {

// In the order of RestRequest::Method.
constexpr const char *methods[] = {"GET", "PUT", "DELETE", "POST"};

// What tells a caller why a request failed.
enum class ErrorsBy { Text, Status };

// Brings the prepared request to the server.
using Exchange = std::function<HttpReply(const QNetworkRequest &)>;

// The service reads a form as it stands. Only what would end the text, or be read as another one, is escaped.
QByteArray inForm(QString text) { return text.replace('%', "%25").replace('&', "%26").replace('+', "%2B").toUtf8(); }

QByteArray bodyOf(const RestRequest &request)
{
    if (request.method == RestRequest::Method::Get || request.parameters.isEmpty())
        return {};
    if (request.headers.value("Content-Type") != "application/x-www-form-urlencoded")
        return QJsonDocument(request.parameters).toJson(QJsonDocument::Compact);
    QByteArrayList fields;
    for (auto field = request.parameters.begin(); field != request.parameters.end(); ++field)
        if (const QString value = field->toVariant().toString(); !field->isNull())
            fields << inForm(field.key()) + "=" + inForm(value);
    return fields.join('&');
}

RestReply replyOf(const HttpReply &answer, ErrorsBy errorsBy)
{
    QJsonParseError parsing;
    const auto json = QJsonDocument::fromJson(answer.body, &parsing);
    RestReply reply{answer.status, json.isArray() ? json.array() : json.isObject() ? json.object() : QJsonValue(), {}};
    reply.isLost = answer.isLost;
    if (answer.fileFailed) {
        reply.error = errors::AttachmentNotFound;
    } else if (errorsBy == ErrorsBy::Text) {
        if (!answer.isSuccess())
            reply.error = answer.status == 401 ? errors::Unauthorized : errorForRequest(reply.body);
    } else if (!answer.body.isEmpty() && json.isNull()) {
        reply.error = CPError(answer.status, parsing.errorString());
    } else if (!answer.isSuccess()) {
        reply.error = CPError(answer.status, "The connection fails.");
    }
    return reply;
}

HttpReply attempt(const Exchange &exchange, const QNetworkRequest &request)
{
    const HttpReply first = exchange(request);
    if (!first.timedOut)
        return first;
    HttpReply second = exchange(request);
    second.isLost |= first.isLost && second.status == 0;
    return second;
}

RestReply pass(const QNetworkRequest &request, const RestRequest &what, ErrorsBy errorsBy, const Exchange &exchange)
{
    RestReply reply;
    for (int left = std::clamp(what.attempts, 1, 3); left > 0; --left) {
        reply = replyOf(attempt(exchange, request), errorsBy);
        if (reply.status / 100 != 5 || reply.error->errorCode == errors::RequestRefused.code)
            break;
    }
    if (reply.error && errorsBy == ErrorsBy::Text)
        qCCritical(chirpa, "%s error: %s", qPrintable(request.url().path()), qPrintable(reply.error->description));
    return reply;
}

// Runs the request at the address that the current REST host gives it.
RestReply run(const RestRequest &request, ErrorsBy errorsBy, auto address, const Exchange &exchange)
{
    if (request.path.isEmpty())
        return {0, {}, errors::IllegalURI};
    CPConfigManager &manager = CPConfigManager::shareManager();
    const auto found = manager.servers.getHostWithType(ServerType::REST);
    if (const auto *error = std::get_if<CPError>(&found))
        return {0, {}, *error};
    const auto &host = std::get<CPHostModel>(found);
    const QUrl url(address(host), QUrl::StrictMode);
    if (!configuration::allows(url))
        return {0, {}, errors::IllegalURI};

    const QString account = manager.loginAccount();
    const RestReply reply = pass(requestWithUrl(url, request, host), request, errorsBy, exchange);
    // What one account asked for is not asked again with the token of the next.
    if (reply.status != 401 || !request.withToken || !host.serves(url) || manager.loginAccount() != account)
        return reply;
    if (const auto error = manager.fetchTokenFromServer())
        return {reply.status, reply.body, errorsBy == ErrorsBy::Text ? error : reply.error};
    return pass(requestWithUrl(url, request, host), request, errorsBy, exchange);
}

RestReply run(const RestRequest &request, ErrorsBy errorsBy, auto address)
{
    const std::stop_token session = CPConfigManager::shareManager().session();
    return run(request, errorsBy, address, [&](const QNetworkRequest &prepared) {
        return HttpExchange::instance().send(prepared, methods[int(request.method)], bodyOf(request), session);
    });
}

RestReply afterAppkey(const RestRequest &request, ErrorsBy errorsBy)
{
    return run(request, errorsBy, [&](const CPHostModel &host) {
        return host.serverAppkeyPath(CPConfigManager::shareManager().urlAppkey()) + "/" + request.path;
    });
}

auto afterServer(const QString &path)
{
    return [path](const CPHostModel &host) { return host.serverPath() + "/" + path; };
}

auto asItIs(const QString &path)
{
    return [path](const CPHostModel &) { return path; };
}

RestReply download(RestRequest request, const FileTransfer &file, auto address)
{
    if (request.path.isEmpty() || file.localPath.isEmpty())
        return {0, {}, errors::AttachmentNotFound};
    request.attempts = 1;
    request.timeout = RestRequest::usualTimeout;
    request.headers.insert("Accept", request.headers.value("Accept", "application/octet-stream"));
    bool isUnwritten = false;
    const RestReply reply = run(request, ErrorsBy::Text, address, [&](const QNetworkRequest &prepared) {
        const HttpReply answer = HttpExchange::instance().download(prepared, file);
        isUnwritten = answer.fileFailed;
        return answer;
    });
    return isUnwritten ? RestReply{0, {}, errors::DiskFull} : reply;
}

}

RestReply httpWithApiAfterAppkey(const RestRequest &request) { return afterAppkey(request, ErrorsBy::Text); }

RestReply synchronousWithApiAfterAppkey(const RestRequest &request) { return afterAppkey(request, ErrorsBy::Status); }

RestReply httpWithApiAfterServerAddress(const RestRequest &request)
{
    return run(request, ErrorsBy::Text, afterServer(request.path));
}

RestReply httpWithFullPath(const RestRequest &request) { return run(request, ErrorsBy::Text, asItIs(request.path)); }

RestReply uploadWithApiAfterServerAddress(RestRequest request, const FileTransfer &file)
{
    if (request.path.isEmpty() || !QFileInfo(file.localPath).isFile()) {
        if (file.progress)
            file.progress(0, 0);
        return {0, {}, request.path.isEmpty() ? errors::IllegalURI : errors::AttachmentNotFound};
    }
    request.attempts = 1;
    request.headers.insert("restrict-access", "true");
    return run(request, ErrorsBy::Text, afterServer(request.path),
               [&](const QNetworkRequest &prepared) { return HttpExchange::instance().upload(prepared, file); });
}

RestReply downloadWithApiAfterServerAddress(const RestRequest &request, const FileTransfer &file)
{
    return download(request, file, afterServer(request.path));
}

RestReply downloadWithFullPath(const RestRequest &request, const FileTransfer &file)
{
    return download(request, file, asItIs(request.path));
}

QNetworkRequest requestWithUrl(const QUrl &url, const RestRequest &request, const CPHostModel &host)
{
    QNetworkRequest prepared(url);
    const auto timeout = request.timeout.count() < 0 ? RestRequest::usualTimeout : request.timeout;
    prepared.setTransferTimeout(int(std::chrono::milliseconds(timeout).count()));
    prepared.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
    prepared.setHeader(QNetworkRequest::UserAgentHeader, httpHeaderUserAgent());
    const bool isOurs = host.serves(url);
    if (isOurs)
        host.nameIn(prepared);
    for (const auto &[name, value] : request.headers.asKeyValueRange())
        prepared.setRawHeader(name, value);
    const QString token = CPConfigManager::shareManager().restToken();
    if (isOurs && request.withToken && !token.isEmpty())
        prepared.setRawHeader("Authorization", token.toUtf8());
    return prepared;
}

CPError errorForRequest(const QJsonValue &reply)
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
