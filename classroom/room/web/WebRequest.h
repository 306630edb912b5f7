#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/net/http/HttpApi.h"

/// One request at a time to one address, over a connection that is kept for as long as the server does.
class CWebRequest final : private IHttpClientSink
{
public:
    enum Outcome { Answered, NoConnection, Refused, Broken, TimedOut };
    /// Comes once for every Send, later, and may delete the request.
    using Response = std::function<void(Outcome, const std::string &reply)>;

    explicit CWebRequest(Response response) : response(std::move(response)) {}
    ~CWebRequest() { Reset(); }

    /// False for what is no http or https address. A request that is under way ends at the old one.
    [[nodiscard]] bool SetUrl(const std::string &address);
    /// The path goes behind the address's own. Without a body it is a GET.
    void Send(const std::string &path, const std::string &body, int timeoutSeconds);
    [[nodiscard]] bool IsBusy() const { return m_bSendData; }
    /// Closes the connection. What was under way is not answered.
    void Reset();

private:
    [[nodiscard]] std::string FullPath(const std::string &path) const;
    void Transmit();
    void End(Outcome outcome, const std::string &reply = {}, bool keepAlive = false);

    void OnConnect(int result, IHttpClient &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override {}
    void OnDisconnect(int reason, ITransport &) override;

    const Response response;
    CHttpUrl url;
    CSmartPointer<IHttpClient> client;
    std::string body;
    bool m_bSendData = false;
    CTimerWrapper timeout;
};
