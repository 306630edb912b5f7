#include "classroom/net/http/HttpClient.h"

#include "classroom/base/Error.h"
#include "classroom/base/Singleton.h"
#include "classroom/base/TextUtils.h"
#include "classroom/net/TcpConnector.h"
#include "classroom/net/ThreadProxyConnector.h"
#include "classroom/net/http/ProxyConnector.h"
#include "classroom/net/http/TlsConnector.h"

using namespace std::chrono_literals;

namespace {

constexpr int mostRedirects = 10;
constexpr int HTTP_CLIENT_TYPE = 4;

// The servers know the classroom's clients by this name.
constexpr std::string_view userAgent = "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_10_5) AppleWebKit/600.8.9 "
                                       "(KHTML, like Gecko) Version/8.0.8 Safari/600.8.9";

// A copy, because it may have to wait for longer than the caller's bytes are there.
CDataPackage take(CDataPackage &package)
{
    CDataPackage copy = package;
    package = {};
    return copy;
}

} // namespace

CSmartPointer<IHttpClient> CHttpManager::CreateHttpClient(const CHttpUrl &url, bool useProxy)
{
    return new CHttpClient(url, useProxy);
}

CHttpClient::CHttpClient(const CHttpUrl &url, bool useProxies) : url(url), useProxies(useProxies)
{
    request.SetHeader("Host", url.GetHostPort());
    request.SetHeader("Accept", "*/*");
    request.SetHeader("User-Agent", userAgent);
}

CHttpClient::CHttpClient(const CHttpUrl &url, std::shared_ptr<CHttpProxyInfo> proxy) : CHttpClient(url, false)
{
    this->proxy = std::move(proxy);
    request.method = "CONNECT";
}

int CHttpClient::AsyncOpen(IHttpClientSink &newSink)
{
    UC_CHECK(url.GetScheme() != "file", UC_ERROR_INVALID_ARGUMENT);
    UC_CHECK(CThreadManager::GetCurrentThread(), UC_ERROR_NO_TARGET);
    CloseConnection(UC_OK);
    sink = &newSink;
    redirects = 0;
    if (!IsTunnelRequest())
        UseProxy(nullptr);
    nextProxies.reset();
    Connect();
    return UC_OK;
}

int CHttpClient::SendData(CDataPackage &package)
{
    UC_CHECK(transport, UC_ERROR_QUEUE_STOPPED);
    if (pending.GetPackageLength() >= pendingLimit) {
        sendRefused = true;
        return UC_ERROR_INSUFFICIENT;
    }
    if (headSent && streamRequest)
        return package.empty() ? int(UC_ERROR_INVALID_ARGUMENT) : Send(take(package));
    UC_CHECK(!awaitsResponse, UC_ERROR_NOT_AVAILABLE);
    return SendRequest(take(package));
}

int CHttpClient::Disconnect(int reason)
{
    sink = nullptr;
    requestBody = {};
    CloseConnection(reason);
    return UC_OK;
}

int CHttpClient::SetPath(std::string_view path)
{
    UC_CHECK(!path.empty(), UC_ERROR_NOT_FOUND);
    url.SetPath(path);
    return UC_OK;
}

int CHttpClient::SetMethod(std::string_view name)
{
    const auto method = FindHttpMethod(name);
    if (!method)
        return UC_ERROR_NOT_FOUND;
    request.method = *method;
    return UC_OK;
}

int CHttpClient::SetRequestHeader(std::string_view name, std::string_view value)
{
    return request.SetHeader(name, value) ? UC_OK : UC_ERROR_NOT_FOUND;
}

std::optional<std::string> CHttpClient::GetResponseHeader(std::string_view name) const
{
    const std::string *value = parser.GetHead().GetHeader(name);
    return value ? std::optional(*value) : std::nullopt;
}

int CHttpClient::SetOption(int option, const TransportValue &value)
{
    if (const auto *number = std::get_if<std::int64_t>(&value)) {
        switch (option) {
        case TP_OPT_HTTP_NO_CONTENT_LENGTH: noContentLength = *number; return UC_OK;
        case TP_OPT_HTTP_NO_RESPONSE_BODY: noResponseBody = *number; return UC_OK;
        case TP_OPT_HTTP_PART_CALLBACK: partCallback = *number; return UC_OK;
        case TP_OPT_HTTP_PENDING_LIMIT: pendingLimit = std::size_t(*number); return UC_OK;
        case TP_OPT_HTTP_STREAM_REQUEST:
            streamRequest = *number;
            headSent = false;
            return UC_OK;
        }
    }
    return transport ? transport->SetOption(option, value) : UC_ERROR_NO_TARGET;
}

int CHttpClient::GetOption(int option, TransportValue &value)
{
    switch (option) {
    case TP_OPT_TRANSPORT_TYPE: value = HTTP_CLIENT_TYPE; return UC_OK;
    case TP_OPT_HTTP_KEEP_ALIVE: value = transport && parser.GetHead().KeepsConnection(); return UC_OK;
    case TP_OPT_HTTP_PENDING_LIMIT: value = std::int64_t(pendingLimit); return UC_OK;
    }
    return transport ? transport->GetOption(option, value) : UC_ERROR_NO_TARGET;
}

void CHttpClient::Connect()
{
    const bool speaksToProxy = SpeaksToProxy();
    for (const auto &[name, wanted] : {std::pair{"Connection", !speaksToProxy}, {"Proxy-Connection", speaksToProxy}})
        if (!wanted || !request.GetHeader(name))
            request.SetHeader(name, wanted ? "keep-alive" : "");

    const CNetAddress address =
        speaksToProxy ? CNetAddress(proxy->GetHost(), proxy->GetPort()) : CNetAddress(url.GetHost(), url.GetPort());
    const auto tunnel = speaksToProxy ? nullptr : proxy;
    const bool secure = url.IsSecure() && !speaksToProxy;
    UC_LOG(Info, "CHttpClient::Connect, addr=" << address.ToString() << " this=" << this);
    connector = new CThreadProxyConnector([tunnel, secure] {
        CSmartPointer<IConnector> plain = tunnel ? MakeProxyConnector(tunnel) : new CTcpConnector;
        return secure ? CSmartPointer<IConnector>(new CTlsConnector(plain)) : plain;
    });
    connector->AsyncConnect(*this, address, {.timeout = MayTryProxies() ? 10s : 60s});
}

// Behind a firewall that drops packets the direct way never fails by itself, and the askers' patience is limited.
bool CHttpClient::MayTryProxies() const
{
    return useProxies && !proxy
        && !CSingletonT<CProxyManager>::Instance().GetProxyInfo(url.GetHost(), url.IsSecure()).empty();
}

void CHttpClient::OnConnectIndication(int result, CSmartPointer<ITransport> opened, IConnector &)
{
    connector.reset();
    if (result == UC_OK)
        result = opened->Open(*this);
    if (result != UC_OK) {
        UC_LOG(Warn, "CHttpClient::OnConnectIndication, reason=" << result << " this=" << this);
        result = ConnectThroughNextProxy(result);
        if (result == UC_OK)
            return;
    } else {
        transport = std::move(opened);
    }
    if (sink)
        sink->OnConnect(result, *this);
}

int CHttpClient::ConnectThroughNextProxy(int lastResult)
{
    if (!useProxies || lastResult == UC_ERROR_PROXY_REFUSED)
        return lastResult;
    CProxyManager &manager = CSingletonT<CProxyManager>::Instance();
    if (proxy)
        manager.ResetProxyInfo(proxy);
    if (!nextProxies)
        nextProxies = manager.GetProxyInfo(url.GetHost(), url.IsSecure());
    if (nextProxies->empty())
        return proxy ? UC_ERROR_NOT_FOUND : UC_ERROR_FAILURE;
    UseProxy(nextProxies->front());
    nextProxies->erase(nextProxies->begin());
    Connect();
    return UC_OK;
}

void CHttpClient::UseProxy(std::shared_ptr<CHttpProxyInfo> next)
{
    proxy = std::move(next);
    proxyLogin.reset();
    request.SetHeader("Proxy-Authorization", "");
}

void CHttpClient::CloseConnection(int reason)
{
    if (const auto last = std::exchange(connector, nullptr))
        last->CancelConnect();
    if (const auto last = std::exchange(transport, nullptr))
        last->Disconnect(reason);
    for (auto *login : {&serverLogin, &proxyLogin})
        if (*login)
            (*login)->Withdraw();
    pending = {};
    sendRefused = false;
    headSent = false;
    awaitsResponse = false;
}

bool CHttpClient::SpeaksToProxy() const
{
    return proxy && (IsTunnelRequest() || (proxy->GetType() == ProxyType::Http && !url.IsSecure()));
}

std::string CHttpClient::MakeRequestUri() const
{
    if (IsTunnelRequest())
        return url.GetHostPort(true);
    const std::string uri = SpeaksToProxy() ? url.GetFullText() : url.GetPath();
    return uri.substr(0, uri.find('#'));
}

int CHttpClient::SendRequest(CDataPackage body)
{
    request.uri = MakeRequestUri();
    if (!noContentLength)
        request.SetHeader("Content-Length", std::to_string(body.GetPackageLength()));
    if (SpeaksToProxy()) {
        if (!proxyLogin)
            proxyLogin.emplace(CHttpLogin::Place::Proxy, proxy);
        proxyLogin->Prepare(request);
    } else {
        request.SetHeader("Proxy-Authorization", "");
    }
    if (!IsTunnelRequest()) {
        if (!serverLogin)
            serverLogin.emplace(CHttpLogin::Place::Server, CSingletonT<CAuthInfoGetter>::Instance().GetServer(url));
        serverLogin->Prepare(request);
    }

    parser = CHttpParser(IsTunnelRequest()                                ? CHttpParser::Bodies::OfRefusals
                             : noResponseBody || request.method == "HEAD" ? CHttpParser::Bodies::None
                                                                          : CHttpParser::Bodies::Usual);
    awaitsResponse = true;
    headSent = true;
    requestBody = body;
    CDataPackage package(request.BuildHead());
    package.Append(std::move(body));
    return Send(std::move(package));
}

int CHttpClient::Send(CDataPackage package)
{
    pending.Append(std::move(package));
    if (transport->SendData(pending) == UC_OK)
        pending = {};
    pending.DropReadBlocks();
    // The transport asks for the rest with OnSend, or ends with OnDisconnect.
    return UC_OK;
}

void CHttpClient::OnSend(ITransport &)
{
    Send({});
    if (sendRefused && pending.GetPackageLength() < pendingLimit) {
        sendRefused = false;
        if (sink)
            sink->OnSend(*this);
    }
}

void CHttpClient::OnReceive(CDataPackage &package, ITransport &)
{
    if (sink)
        sink->OnActivity();
    const std::string received = package.FlattenPackage();
    std::string_view bytes = received;
    if (awaitsResponse && !parser.Parse(bytes)) {
        Fail(UC_ERROR_BAD_RESPONSE);
        return;
    }
    if (!bytes.empty())
        UC_LOG(Warn, "CHttpClient::OnReceive, nobody asked for len=" << bytes.size() << " this=" << this);
    if (awaitsResponse && parser.HasHead() && !IsAskingForLogin())
        HandleResponse();
}

void CHttpClient::OnDisconnect(int reason, ITransport &)
{
    transport.reset();
    if (IsAskingForLogin())
        return; // the request goes out on another connection
    if (awaitsResponse && parser.ParseEnd())
        Deliver();
    // The sink may have begun anew on that answer.
    if (!connector)
        Fail(reason);
}

void CHttpClient::HandleResponse()
{
    AcceptLogins();
    switch (GetResponseStatus()) {
    case 301:
    case 302:
    case 307:
        if (!IsTunnelRequest())
            return Redirect();
        break;
    case 401:
        // Its body has to pass before the connection can be used again.
        if (serverLogin && (parser.IsFinished() || parser.RunsUntilClose()))
            return LogIn(*serverLogin);
        if (serverLogin)
            return;
        break;
    case 407:
        if (SpeaksToProxy())
            return LogIn(*proxyLogin);
        break;
    }
    Deliver();
}

// Every answer but a challenge shows that the login was good, also one that leads on to another request.
void CHttpClient::AcceptLogins()
{
    if (proxyLogin && GetResponseStatus() != 407)
        proxyLogin->Accept(request);
    if (serverLogin && !WantsLogin())
        serverLogin->Accept(request);
}

void CHttpClient::Redirect()
{
    const std::string location = GetResponseHeader("Location").value_or("");
    const std::optional<CHttpUrl> target = url.Resolve(location);
    UC_LOG(Info, "CHttpClient::Redirect, redirect to " << MaskUrl(location) << " this=" << this);
    if (location.empty() || !target || target->GetScheme() == "file" || ++redirects > mostRedirects) {
        Fail(UC_ERROR_BAD_RESPONSE);
        return;
    }
    if (!target->HasSameOrigin(url)) {
        request.SetHeader("Authorization", "");
        request.SetHeader("Cookie", "");
        serverLogin.reset();
    }
    url = *target;
    request.SetHeader("Host", url.GetHostPort());
    CloseConnection(UC_OK);
    Connect();
}

void CHttpClient::LogIn(CHttpLogin &login)
{
    login.Answer(parser.GetHead(), request, [this](int result) {
        if (result != UC_OK) {
            UC_LOG(Warn, "CHttpClient::LogIn, rv=" << result << " this=" << this);
            Fail(UC_ERROR_BAD_RESPONSE);
        } else if (CanSendAgain()) {
            SendRequest(requestBody);
        } else {
            CloseConnection(UC_OK);
            Connect();
        }
    });
}

// Some proxies close behind their challenge without a word.
bool CHttpClient::CanSendAgain()
{
    return transport && parser.IsFinished() && parser.GetHead().KeepsConnection()
        && ::GetOption<std::int64_t>(*transport, TP_OPT_TRANSPORT_ALIVE) == 1;
}

bool CHttpClient::IsAskingForLogin() const
{
    return (serverLogin && serverLogin->IsAsking()) || (proxyLogin && proxyLogin->IsAsking());
}

void CHttpClient::Deliver()
{
    if (!parser.IsFinished() && !partCallback)
        return;
    if (parser.IsFinished()) {
        awaitsResponse = false;
        redirects = 0;
    }
    const std::string content = parser.TakeContent();
    CDataPackage body = CDataPackage::Wrap(content);
    if (sink)
        sink->OnReceive(body, *this);
}

void CHttpClient::Fail(int reason)
{
    IHttpClientSink *const last = sink;
    Disconnect(reason);
    if (last)
        last->OnDisconnect(reason, *this);
}
