#include "app/net/XGAsyncRequestManager.h"

#include "platform/base/Background.h"
#include "platform/base/Configuration.h"
#include "platform/base/DeviceFacts.h"
#include "platform/base/NetworkState.h"
#include "platform/base/UserDefaults.h"
#include "platform/ui/screens/Hints.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QHttpMultiPart>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkCookieJar>
#include <QNetworkReply>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

constexpr qint64 largestReply = 32 * 1024 * 1024;
constexpr qint64 longRead = 256 * 1024; // reading more than this would stop the window for a moment
constexpr qint64 trickle = 64 * 1024;   // in two minutes

QString orElse(const QString &text, const QString &otherwise) { return text.isEmpty() ? otherwise : text; }

// What the machine says of itself. Reading its interfaces takes a good part of a request's time, so it is asked only
// now and then.
const QVariantMap &machineFields()
{
    static QVariantMap fields;
    static QDeadlineTimer nextLook;
    if (nextLook.hasExpired()) {
        fields = {
            {"cip", XGAsyncRequestManager::getIPAddress()},
            {"mcode", orElse(device::hardwareAddress(), "020000000000")},
            {"models", device::modelName()},
        };
        nextLook.setRemainingTime(2s);
    }
    return fields;
}

QHttpPart formPart(const QString &name, QString filename = {})
{
    QString disposition = "form-data; name=\"" + name + '"';
    if (!filename.isNull()) // a quote or a line break would end it
        disposition += "; filename=\"" + filename.replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A") + '"';
    QHttpPart part;
    part.setRawHeader("Content-Disposition", disposition.toUtf8());
    return part;
}

// When a connection breaks before the first byte of an answer, Qt sends the request again, if it can rewind the body.
// But the service may have done what was asked.
class OneWayBuffer : public QBuffer
{
public:
    OneWayBuffer(const QByteArray &bytes, QObject *parent) : QBuffer(parent)
    {
        setData(bytes);
        open(ReadOnly);
    }

    bool reset() override { return pos() == 0; }
};

// Ends a request for a reason that the network doesn't know of.
void stop(QNetworkReply *reply, Reply::Failure reason)
{
    reply->setProperty("failure", int(reason));
    reply->abort();
}

// Parts of the service call their JSON a page or a text.
bool mayBeJson(const QNetworkReply &reply)
{
    static const QByteArrayList types{"application/json", "text/json", "text/javascript", "text/plain", "text/html"};
    return types.contains(reply.rawHeader("Content-Type").split(';').first().trimmed().toLower());
}

Reply::Failure failureOf(const QNetworkReply &reply)
{
    using Failure = Reply::Failure;
    if (const QVariant reason = reply.property("failure"); reason.isValid())
        return Failure(reason.toInt());
    if (const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        status && (status < 200 || status > 299))
        return Failure::BadResponse;

    const bool isOffline = !NetworkState::instance().isReachable();
    switch (reply.error()) {
    case QNetworkReply::NoError: return mayBeJson(reply) ? Failure::None : Failure::CannotDecode;
    case QNetworkReply::TimeoutError:
    case QNetworkReply::OperationCanceledError: return Failure::TimedOut; // Qt cancels what takes too long
    case QNetworkReply::HostNotFoundError: return isOffline ? Failure::NotConnected : Failure::HostNotFound;
    case QNetworkReply::UnknownNetworkError: return isOffline ? Failure::NotConnected : Failure::CannotConnect;
    case QNetworkReply::ConnectionRefusedError: return Failure::CannotConnect;
    default: return Failure::Other;
    }
}

// For one request, with connections of its own.
QNetworkAccessManager &separateFrom(QNetworkAccessManager &manager)
{
    auto *own = new QNetworkAccessManager(&manager);
    QNetworkCookieJar *cookies = manager.cookieJar();
    own->setCookieJar(cookies);
    cookies->setParent(&manager); // or it would end with the request
    QObject::connect(own, &QNetworkAccessManager::finished, own, &QObject::deleteLater);
    return *own;
}

Reply decoded(const QByteArray &json)
{
    const QJsonDocument document = QJsonDocument::fromJson(json);
    if (document.isNull()) {
        Reply none(Reply::Failure::CannotDecode);
        none.isLost = true;
        return none;
    }
    return document.isArray() ? Reply(document.array()) : Reply(document.object());
}

}

XGAsyncRequestManager &XGAsyncRequestManager::shareManager()
{
    static auto *manager = new XGAsyncRequestManager(QCoreApplication::instance());
    return *manager;
}

XGAsyncRequestManager::XGAsyncRequestManager(QObject *parent) : QObject(parent)
{
    connect(&NetworkState::instance(), &NetworkState::pathLost, this, [this] { isPathLost = true; });
}

void XGAsyncRequestManager::showProgressHUDWith(const Reply &reply) { hints::showError(reply.failureText()); }

QString XGAsyncRequestManager::getIPAddress() { return orElse(device::networkAddress(), "error"); }

QVariantMap XGAsyncRequestManager::urlParameters(const QVariantMap &own)
{
    QVariantMap fields = machineFields();
    fields.insert("token", orElse(UserDefaults::standard().text("token"), "null"));
    fields.insert("sv", QCoreApplication::applicationVersion());
    fields.insert("sys", "2");
    fields.insert("edition", 1);
    fields.insert(own);
    return fields;
}

QVariantMap XGAsyncRequestManager::urlParameters1(const QVariantMap &own)
{
    QVariantMap fields{{"edition", 0}};
    fields.insert(own);
    return urlParameters(fields);
}

QString XGAsyncRequestManager::urlPHPString(const QString &path) { return configuration::text("api") + "/v1" + path; }
QString XGAsyncRequestManager::urlPAYString(const QString &path) { return configuration::text("payApi") + path; }
QString XGAsyncRequestManager::urlTKAPIString(const QString &path) { return configuration::text("questionApi") + path; }

void XGAsyncRequestManager::post(const QString &path, const QVariantMap &own, const Completion &done)
{
    sendPostMethod(urlPHPString(path), urlParameters(own), done);
}

void XGAsyncRequestManager::postQuietly(const QString &path, const QVariantMap &own, const Completion &done)
{
    await(sendForm(urlPHPString(path), urlParameters(own)), done);
}

void XGAsyncRequestManager::tell(const Reply &reply, const Completion &done)
{
    done(reply);
    if (!reply.isSuccess())
        showProgressHUDWith(reply);
}

void XGAsyncRequestManager::get(const QString &path, const QVariantMap &own, const Completion &done)
{
    sendGETMethod(urlPHPString(path), urlParameters(own), done);
}

void XGAsyncRequestManager::sendPostMethod(const QString &url, const QVariantMap &fields, const Completion &done)
{
    sendPostMethod(url, fields, {}, done);
}

void XGAsyncRequestManager::sendPostMethod(const QString &url, const QVariantMap &fields,
                                           const BodyBlock &constructBody, const Completion &done)
{
    await(sendForm(url, fields, constructBody), [this, done](const Reply &reply) { tell(reply, done); });
}

QNetworkReply *XGAsyncRequestManager::sendForm(const QString &url, const QVariantMap &fields,
                                               const BodyBlock &constructBody)
{
    auto form = std::make_unique<QHttpMultiPart>(QHttpMultiPart::FormDataType);
    for (auto field = fields.begin(); field != fields.end(); ++field) {
        QHttpPart part = formPart(field.key());
        part.setBodyDevice(new OneWayBuffer(field.value().toString().toUtf8(), form.get()));
        form->append(part);
    }
    if (constructBody)
        constructBody(*form);
    const QNetworkRequest made = request(url);
    QNetworkReply *reply = (isPathLost ? separateFrom(manager) : manager).post(made, form.get());
    form.release()->setParent(reply);
    return reply;
}

void XGAsyncRequestManager::sendGETMethod(const QString &url, const QVariantMap &fields, const Completion &done)
{
    QByteArray address = QUrl(url).toEncoded();
    char separator = address.contains('?') ? '&' : '?';
    for (auto field = fields.begin(); field != fields.end(); ++field) {
        address +=
            separator + QUrl::toPercentEncoding(field.key()) + '=' + QUrl::toPercentEncoding(field.value().toString());
        separator = '&';
    }
    const QNetworkRequest made = request(QUrl::fromEncoded(address));
    await((isPathLost ? separateFrom(manager) : manager).get(made), done);
}

QNetworkRequest XGAsyncRequestManager::request(const QUrl &url)
{
    // A connection that was kept for the next request would swallow it. But this ends all that are under way, too:
    // while there are any, each new one gets a connection of its own.
    if (isPathLost && isIdle()) {
        manager.clearConnectionCache();
        isPathLost = false;
    }
    const bool isAllowed = configuration::allows(url);
    if (!isAllowed)
        qWarning("No request to %s is allowed: it is not https, nor named in \"plainHttpHosts\"",
                 qPrintable(url.host()));
    // A request without an address fails like any other: it answers later, and once.
    QNetworkRequest request(isAllowed ? url : QUrl());
    request.setTransferTimeout(int(timeout.count()));
    request.setAttribute(QNetworkRequest::ConnectionCacheExpiryTimeoutSecondsAttribute, NetworkState::secondsKept);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
    return request;
}

void XGAsyncRequestManager::await(QNetworkReply *reply, std::function<void(const Reply &)> done)
{
    // Set any earlier, the limit of a POST never reaches the thread that reads.
    connect(reply, &QNetworkReply::metaDataChanged, this, [this, reply] {
        reply->setReadBufferSize(2 * largestReply);
        // One that trickles in shows signs of life for hours, while its screen waits. A long one may take its time.
        auto *pace = new QTimer(reply);
        pace->callOnTimeout(reply, [reply, before = qint64(0)]() mutable {
            const qint64 come = reply->bytesAvailable() - std::exchange(before, reply->bytesAvailable());
            if (reply->isRunning() && come < trickle)
                stop(reply, Reply::Failure::TimedOut);
        });
        pace->start(4 * timeout);
    });
    connect(reply, &QNetworkReply::requestSent, this, [reply] { reply->setProperty("isSent", true); });
    connect(reply, &QNetworkReply::readyRead, this, [reply] {
        if (reply->bytesAvailable() > largestReply)
            stop(reply, Reply::Failure::TooLarge);
    });
    connect(reply, &QNetworkReply::finished, this, [this, reply, done = std::move(done)] {
        reply->deleteLater();
        const Reply::Failure failure = failureOf(*reply);
        if (reply->error() == QNetworkReply::HostNotFoundError)
            giveUpOn(reply->url().host(), failure);
        if (failure != Reply::Failure::None) {
            Reply none(failure);
            none.isLost = reply->property("isSent").toBool();
            return done(none);
        }
        const QByteArray json = reply->readAll();
        if (json.size() < longRead)
            return done(decoded(json));
        inBackground([json] { return decoded(json); }, this, done);
    });
}

// Of several requests that wait for a name that is not found, Qt tells most and leaves some until their time is up.
void XGAsyncRequestManager::giveUpOn(const QString &host, Reply::Failure reason)
{
    for (auto *reply : running())
        if (reply->url().host() == host)
            QTimer::singleShot(500ms, reply, [=] {
                if (reply->isRunning() && !reply->property("isSent").toBool())
                    stop(reply, reason);
            });
}

QList<QNetworkReply *> XGAsyncRequestManager::running() const
{
    auto replies = manager.findChildren<QNetworkReply *>();
    replies.removeIf(std::mem_fn(&QNetworkReply::isFinished));
    return replies;
}

bool XGAsyncRequestManager::isIdle() const { return running().isEmpty(); }

void XGAsyncRequestManager::forgetCookies()
{
    for (auto *separate : manager.findChildren<QNetworkAccessManager *>()) // they share what is about to go
        separate->setCookieJar(new QNetworkCookieJar(separate));
    manager.setCookieJar(new QNetworkCookieJar(&manager));
}

void XGAsyncRequestManager::cancelAllOperations()
{
    for (auto *reply : running())
        stop(reply, Reply::Failure::Cancelled);
}

void XGAsyncRequestManager::upload(const QString &path, const QString &ac, const QByteArray &data, const QString &name,
                                   const QString &filename, const QString &mimeType, const Completion &done)
{
    const QVariantMap fields{{"token", UserDefaults::standard().text("token")}, {"ac", ac}};
    const auto addFile = [&](QHttpMultiPart &form) {
        if (data.isNull())
            return;
        QHttpPart file = formPart(name, filename);
        file.setBody(data);
        file.setHeader(QNetworkRequest::ContentTypeHeader, mimeType);
        form.append(file);
    };
    sendPostMethod(configuration::text("upload") + path, fields, addFile, done);
}

void XGAsyncRequestManager::myFilesAddWithac(const QString &ac, const QByteArray &data, const QString &name,
                                             const QString &filename, const QString &mimeType, const Completion &done)
{
    upload("/upload", ac, data, name, filename, mimeType, done);
}

void XGAsyncRequestManager::myPicAddToOTOWithac(const QString &ac, const QByteArray &data, const QString &name,
                                                const QString &filename, const QString &mimeType,
                                                const Completion &done)
{
    upload("/upload/upload4tutor", ac, data, name, filename, mimeType, done);
}
