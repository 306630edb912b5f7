#pragma once

#include "classroom/base/Error.h"
#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/net/Connector.h"
#include "classroom/net/http/HttpApi.h"
#include "classroom/net/http/HttpLogin.h"
#include "classroom/net/http/HttpParser.h"
#include "classroom/net/http/ProxyMgr.h"

/// The one client behind CHttpManager. It follows redirects and answers logins by itself, and gives every request one
/// answer: its body, or OnDisconnect.
class CHttpClient final : public CReferenceControlTimerDeleteT<IHttpClient>,
                          private IAcceptorConnectorSink,
                          private ITransportSink
{
public:
    CHttpClient(const CHttpUrl &url, bool useProxies);
    /// Asks a proxy for a tunnel to the URL's host, which the connection is once the answer is 200.
    CHttpClient(const CHttpUrl &url, std::shared_ptr<CHttpProxyInfo> proxy);

    int AsyncOpen(IHttpClientSink &sink) override;
    int Open(ITransportSink &) override { return UC_ERROR_NOT_SUPPORTED; }
    [[nodiscard]] ITransportSink *GetSink() const override { return sink; }
    int SendData(CDataPackage &package) override;
    int SetOption(int option, const TransportValue &value) override;
    int GetOption(int option, TransportValue &value) override;
    int Disconnect(int reason) override;

    [[nodiscard]] const CHttpUrl &GetUrl() const override { return url; }
    int SetPath(std::string_view path) override;
    int SetMethod(std::string_view name) override;
    int SetRequestHeader(std::string_view name, std::string_view value) override;
    [[nodiscard]] int GetResponseStatus() const override { return parser.GetHead().status; }
    [[nodiscard]] std::optional<std::string> GetResponseHeader(std::string_view name) const override;
    [[nodiscard]] bool IsResponseFinished() const override { return parser.IsFinished(); }

private:
    void OnReleased() override { Disconnect(UC_OK); }
    void OnConnectIndication(int result, CSmartPointer<ITransport> transport, IConnector &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override;
    void OnDisconnect(int reason, ITransport &) override;

    void Connect();
    bool MayTryProxies() const;
    /// UC_OK, or why there is no other way.
    int ConnectThroughNextProxy(int lastResult);
    void UseProxy(std::shared_ptr<CHttpProxyInfo> next);
    void CloseConnection(int reason);

    bool IsTunnelRequest() const { return request.method == "CONNECT"; }
    /// Otherwise the proxy, if any, only carries the bytes of a tunnel.
    bool SpeaksToProxy() const;
    std::string MakeRequestUri() const;
    int SendRequest(CDataPackage body);
    int Send(CDataPackage package);

    void HandleResponse();
    void AcceptLogins();
    void Redirect();
    void LogIn(CHttpLogin &login);
    bool CanSendAgain();
    bool IsAskingForLogin() const;
    void Deliver();
    void Fail(int reason);

    CHttpUrl url;
    IHttpClientSink *sink = nullptr;

    const bool useProxies;
    std::shared_ptr<CHttpProxyInfo> proxy;
    std::optional<CProxyManager::Proxies> nextProxies; // known once the direct way has failed
    CSmartPointer<IConnector> connector;               // while connecting
    CSmartPointer<ITransport> transport;

    CHttpRequestHeaderMgr request;
    CDataPackage requestBody; // kept to be sent again after a login
    CDataPackage pending;     // what the transport has not taken yet
    std::size_t pendingLimit = 1024 * 1024;
    bool sendRefused = false;
    bool noContentLength = false;
    bool streamRequest = false;
    bool headSent = false;

    CHttpParser parser;
    bool awaitsResponse = false;
    bool noResponseBody = false;
    bool partCallback = false;
    int redirects = 0;
    std::optional<CHttpLogin> serverLogin;
    std::optional<CHttpLogin> proxyLogin;
};
