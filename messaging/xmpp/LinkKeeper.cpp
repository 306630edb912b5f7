#include "messaging/xmpp/LinkKeeper.h"

#include "media/LostPath.h"
#include "messaging/base/CPLogServer.h"
#include "messaging/config/CPConfigManager.h"
#include "platform/base/Background.h"
#include "platform/base/Configuration.h"

using namespace std::chrono_literals;

namespace {

constexpr auto connectTimeout = 40s, delayStep = 5s, longestDelay = 30s, patience = 10s;
// Leaves time for what other threads were about to send.
constexpr auto logoffDelay = 100ms;

CPConfigManager &config() { return CPConfigManager::shareManager(); }

std::chrono::seconds keepAliveInterval(CPConnectionType type)
{
    const CPSDKConfigModel sdk = config().sdkConfig();
    const bool isCellular = type != CPConnectionType::None && type != CPConnectionType::WIFI;
    return std::chrono::seconds(4 * (isCellular ? sdk.pingIntervalWWAN : sdk.pingIntervalWIFI) - 20);
}

// In the clear goes what may go there by HTTP too.
XMPPStream::Tls tlsTowards(const QString &host)
{
    QUrl plain;
    plain.setScheme("http");
    plain.setHost(host);
    if (!configuration::allows(plain))
        return XMPPStream::Tls::Always;
    return config().sdkConfig().usingSSL ? XMPPStream::Tls::IfOffered : XMPPStream::Tls::IfNeeded;
}

// The service reads it as a number: 2.1.9 is 2.19.
QString version()
{
    const QString version = config().sdkConfig().sdkVersion;
    const qsizetype afterPoint = version.indexOf('.') + 1;
    return version.left(afterPoint) + version.mid(afterPoint).remove('.');
}

XMPPElement versionInformation()
{
    return XMPPElement::iq("result", config().sdkConfig().chatDomain)
        .add(XMPPElement("query", "jabber:iq:version")
                 .addText("name", "chirpa")
                 .addText("version", version())
                 .addText("os", "ios"));
}

XMPPElement loginTimeStatistics()
{
    XMPPElement presence = XMPPElement::presence("time_statistics", {}, XMPPManager::generateUUID());
    for (const auto &[name, began] :
         {std::pair{"im_login_time", config().imLoginBeginDate()}, {"chat_login_time", config().chatLoginBeginDate()}})
        if (const qint64 duration = began.msecsTo(QDateTime::currentDateTimeUtc()); duration > 0)
            presence.addText(name, QString::number(duration));
    return presence.addText("version", version()).addText("os", "ios");
}

bool isConflict(const XMPPElement &error, QLatin1String reason)
{
    const char streams[] = "urn:ietf:params:xml:ns:xmpp-streams";
    return error.has("conflict", streams)
        && error.child("text", streams).text.compare(reason, Qt::CaseInsensitive) == 0;
}

}

LinkKeeper::LinkKeeper(XMPPManager &link) : link(link)
{
    connect(&stream, &XMPPStream::stateChanged, this, &LinkKeeper::streamChanged);
    connect(&stream, &XMPPStream::didConnect, this, &LinkKeeper::streamDidConnect);
    connect(&stream, &XMPPStream::didAuthenticate, this, &LinkKeeper::streamDidAuthenticate);
    connect(&stream, &XMPPStream::didNotAuthenticate, this, [this] {
        loginState = LoginState::LoggedOut;
        reportLogin(errors::AuthenticationFailure);
    });
    connect(&stream, &XMPPStream::didReceiveError, this, &LinkKeeper::streamDidReceiveError);
    connect(&stream, &XMPPStream::didDisconnect, this, &LinkKeeper::streamDidDisconnect);
}

std::optional<CPError> LinkKeeper::login(const QString &jid, const QString &password, const QString &hostName,
                                         int hostPort)
{
    if (logoffAlarm.isSet())
        finishLogoff(); // or it would end this login
    stop();
    loginState = LoginState::LoggingIn;

    const QString resource = config().sdkConfig().loginResource;
    stream.hostName = hostName;
    stream.hostPort = hostPort;
    myJID = stream.myJID = XMPPJID(jid.toLower()).withResource(resource);
    config().loginInfo.change([&](CPLoginInfo &info) {
        if (!password.isEmpty())
            info.password = password;
        info.jid = jid.toLower();
        info.resource = resource;
        info.lastLoginTime = QDateTime::currentMSecsSinceEpoch();
    });
    if (const auto error = startStream(connectTimeout)) {
        qCWarning(chirpa, "failed to connect, error:%s", qPrintable(error->description));
        reportLogin(errors::ServerNotReachable);
        return errors::ServerNotReachable;
    }
    return {};
}

void LinkKeeper::loginAnew()
{
    const bool isDead = stream.numberOfBytesReceived() == 0; // else the line is slow, and would only begin again
    if (loginState == LoginState::LoggingIn && !logoffAlarm.isSet() && isDead)
        login(stream.myJID.bare(), {}, stream.hostName, stream.hostPort);
}

void LinkKeeper::logoff()
{
    logoffAlarm.set(logoffDelay, [this] { finishLogoff(); });
}

void LinkKeeper::stop()
{
    logoffAlarm.cancel();
    cancelReconnecting();
    loginState = LoginState::LoggedOut;
    stream.disconnectAfterSending();
}

void LinkKeeper::finishLogoff()
{
    stop();
    config().loginInfo.change([](CPLoginInfo &info) { info = {.username = info.username, .token = info.token}; });
    emit loggedOff();
    emit link.xmppDidLogoff();
}

void LinkKeeper::reportLogin(const std::optional<CPError> &error)
{
    if (error)
        qCWarning(chirpa, "failed to login, error:%lld", error->errorCode);
    emit link.didLoginWithInfo(config().loginInfo(), error);
}

void LinkKeeper::streamChanged(XMPPStream::State now, XMPPStream::State before)
{
    streamState = now;
    if (before == XMPPStream::State::Authenticated)
        emit link.streamDidClose();
}

void LinkKeeper::streamDidConnect()
{
    reconnectDelay = firstDelay;
    refusers.clear();
    if (loginState == LoginState::Reconnecting)
        emit link.xmppWillReconnect();
    stream.authenticate(config().loginInfo().password);
}

void LinkKeeper::streamDidAuthenticate()
{
    myJID = stream.myJID;
    stream.send(versionInformation());
    stream.send(loginTimeStatistics());
    config().imLoginBeginDate = QDateTime();
    stream.setKeepAliveInterval(keepAliveInterval(connectionType));

    const LoginState before = loginState.exchange(LoginState::LoggedIn);
    emit link.streamDidAuthenticate();
    if (before == LoginState::LoggingIn)
        return reportLogin({});
    emit reconnected();
    emit link.xmppDidReconnect();
}

// A shutdown of the server needs no rule here: the end of the stream follows it, like any other error.
void LinkKeeper::streamDidReceiveError(const XMPPElement &error)
{
    if (isConflict(error, QLatin1String("Replaced by new connection"))) {
        loginState = LoginState::LoggedOut;
        emit link.xmppDidLoginFromOtherDevice();
    } else if (isConflict(error, QLatin1String("User removed"))) {
        loginState = LoginState::LoggedOut;
        emit link.xmppDidRemovedFromServer();
    }
}

void LinkKeeper::streamDidDisconnect(const XMPPStreamError &error)
{
    qCWarning(chirpa, "stream disconnected, error:%s", qPrintable(error.description));
    const bool isRefused = error.description == XMPPStreamError::refused;
    if (loginState == LoginState::LoggedIn)
        loginState = LoginState::Reconnecting;
    emit link.xmppDidDisconnect();

    if (loginState == LoginState::LoggingIn)
        return reportLogin(isRefused ? errors::RequestRefused : errors::ServerNotReachable);
    if (loginState != LoginState::Reconnecting)
        return;
    if (config().sdkConfig().enableIPAccess && (isRefused || error.code == XMPPStreamError::HostNotFound))
        moveToNextHost();
    else if (hasNetwork() && error.code == XMPPStreamError::Stuck)
        connectWithHost({}); // the server has just been seen to take new ones
    else if (hasNetwork() && !reconnectAlarm.isSet())
        reconnectLater(false);
}

void LinkKeeper::scheduleReconnect()
{
    if (loginState != LoginState::LoggedIn)
        return;
    loginState = LoginState::Reconnecting;
    stream.disconnectAfterSending();
}

void LinkKeeper::tryReconnectWithHost(const std::optional<CPHostModel> &host)
{
    if (loginState != LoginState::Reconnecting || !hasNetwork())
        return;
    cancelReconnecting();
    connectWithHost(host);
}

void LinkKeeper::didConnectionChanged(CPConnectionType now, CPConnectionType before)
{
    connectionType = now;
    reconnectDelay = firstDelay;
    if (!hasNetwork())
        return cancelReconnecting();
    if (before != CPConnectionType::None
        || (loginState != LoginState::LoggedIn && loginState != LoginState::Reconnecting))
        return;
    loginState = LoginState::Reconnecting;
    stream.disconnectAfterSending();
    reconnectAfterTimeInterval(reconnectDelay, false);
}

std::optional<XMPPStreamError> LinkKeeper::startStream(std::optional<Clock::Duration> timeout)
{
    const CPSDKConfigModel sdk = config().sdkConfig();
    stream.options = {tlsTowards(stream.hostName), sdk.imAuthority, sdk.enableXMPPCompression};
    config().imLoginBeginDate = QDateTime::currentDateTimeUtc();
    return stream.connectWithTimeout(timeout);
}

void LinkKeeper::connectWithHost(const std::optional<CPHostModel> &host)
{
    if (host)
        takeHost(*host);
    if (!question)
        question = std::make_unique<QObject>();
    reconnectAfterTimeInterval(patience, false); // the question may be lost with the path that it took
    link.askToReturn(question.get(), [this, number = ++questionCount](bool mayReturn) {
        if (!question) // another answer was faster
            return;
        // On a dead line the old questions are given up, while the latest may get through as soon as it is well.
        if (!mayReturn && number != questionCount)
            return;
        question.release()->deleteLater();
        reconnectAlarm.cancel();
        if (mayReturn)
            reconnect();
        else
            reconnectLater(false);
    });
}

void LinkKeeper::reconnect()
{
    const auto error = startStream({});
    if (!error)
        return;
    qCWarning(chirpa, "connect failure, error:%s. ", qPrintable(error->description));
    if (error->code == XMPPStreamError::Busy) {
        stream.disconnectAfterSending();
        reconnectAfterTimeInterval(reconnectDelay, false);
    }
}

void LinkKeeper::takeHost(const CPHostModel &host)
{
    stream.hostName = host.hostName();
    stream.hostPort = host.chatPort();
}

// Discovery may have to fetch its document, which this queue must not wait for.
void LinkKeeper::withNextHost(std::function<void(const std::optional<CPHostModel> &)> use)
{
    hostLookup = std::make_unique<QObject>();
    inBackground([] { return config().servers.getNextHostWithType(ServerType::IM); }, hostLookup.get(),
                 [use](const std::variant<CPHostModel, CPError> &next) {
                     const auto *host = std::get_if<CPHostModel>(&next);
                     use(host ? std::optional(*host) : std::nullopt);
                 });
}

void LinkKeeper::moveToNextHost()
{
    refusers.insert({stream.hostName, stream.hostPort});
    withNextHost([this](const std::optional<CPHostModel> &host) {
        if (!host)
            return reconnectLater(true);
        takeHost(*host);
        if (!hasNetwork())
            return;
        // Discovery names the same hosts again and again: when all refuse, they are not asked without a pause.
        if (refusers.contains({stream.hostName, stream.hostPort})) {
            refusers.clear();
            return reconnectLater(false);
        }
        reconnectAlarm.cancel();
        connectWithHost({});
    });
}

void LinkKeeper::reconnectAfterTimeInterval(Clock::Duration interval, bool updateServer)
{
    reconnectAlarm.set(interval, [this, updateServer] {
        if (updateServer)
            withNextHost([this](const std::optional<CPHostModel> &host) { connectWithHost(host); });
        else
            connectWithHost({});
    });
}

void LinkKeeper::reconnectLater(bool updateServer)
{
    reconnectAfterTimeInterval(spread(reconnectDelay), updateServer);
    reconnectDelay = std::min(reconnectDelay + delayStep, longestDelay);
}

void LinkKeeper::cancelReconnecting()
{
    reconnectAlarm.cancel();
    hostLookup.reset();
    question.reset();
}
