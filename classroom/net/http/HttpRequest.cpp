/*
 * Runs one GET or form POST at a time for a sink, with a new client for each attempt. Start checks
 * the address and calls Connect; OnConnect sends the body and OnReceive passes on what comes back.
 * Failed connects, broken connections and silence end up in RetryOrEnd, which either plans the
 * next Connect or gives up. A set sink marks a pending request, and End clears it.
 */
#include "classroom/net/http/HttpRequest.h"

#include "classroom/base/Error.h"
#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/TimerWrapper.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr auto longestSilence = 60s;

class CNetHttpRequest final : public CReferenceControlTimerDeleteT<IHttpRequest>, private IHttpClientSink
{
public:
    int Get(const std::string &address, IHttpRequestSink &asker, int retries) override
    {
        return Start(address, asker, {.retries = retries});
    }
    int GetWithPartCallback(const std::string &address, IHttpRequestSink &asker) override
    {
        // With 1, a connection that has opened is not tried again once it breaks, so a sink that
        // already holds some parts is not sent them again from the start.
        return Start(address, asker, {.retries = 1, .inParts = true});
    }
    int Post(const std::string &address, const CDataPackage &body, IHttpRequestSink &asker, int retries) override
    {
        return Start(address, asker, {.retries = retries, .isPost = true, .body = body});
    }

private:
    struct Job {
        int retries = 0;
        bool isPost = false;
        bool inParts = false;
        CDataPackage body = {};
    };

    int Start(const std::string &address, IHttpRequestSink &asker, Job newJob);
    void Connect();
    void WatchSilence();
    void RetryOrEnd(int reason, int cost);
    void End(int result, CDataPackage &data);
    void Close();

    void OnReleased() override { Close(); }
    void OnConnect(int result, IHttpClient &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnActivity() override { WatchSilence(); }
    void OnSend(ITransport &) override {}
    void OnDisconnect(int reason, ITransport &) override;

    CHttpUrl url;
    Job job;
    IHttpRequestSink *sink = nullptr; // while a request is pending
    CSmartPointer<IHttpClient> client;
    bool hasSent = false; // with this client, whose redirects and logins are no further attempts
    CTimerWrapper timer;  // for the next attempt, or for a server that falls silent
};

int CNetHttpRequest::Start(const std::string &address, IHttpRequestSink &asker, Job newJob)
{
    if (sink) {
        UC_LOG(Warn,
               "CNetHttpRequest::Get,wrong status,save url=" << MaskUrl(url.GetFullText())
                                                             << ",strURL=" << MaskUrl(address) << " this=" << this);
        return UC_ERROR_NOT_AVAILABLE;
    }
    // Parsed into a local, because a failed Initialize can leave its object half changed, while
    // url is to keep its value.
    CHttpUrl parsed;
    UC_CHECK(parsed.Initialize(address) && parsed.GetScheme() != "file", UC_ERROR_FAILURE);
    UC_CHECK(CThreadManager::GetCurrentThread(), UC_ERROR_NO_TARGET);
    url = parsed;
    sink = &asker;
    job = std::move(newJob);
    Connect();
    return UC_OK;
}

void CNetHttpRequest::Connect()
{
    // A new client knows nothing of the last one's settings, so option, method and header are set
    // again for each attempt.
    client = CHttpManager::CreateHttpClient(url, true);
    hasSent = false;
    client->SetOption(TP_OPT_HTTP_PART_CALLBACK, job.inParts);
    if (job.isPost) {
        client->SetMethod("POST");
        client->SetRequestHeader("Content-Type", "application/x-www-form-urlencoded");
    }
    client->AsyncOpen(*this);
}

void CNetHttpRequest::OnConnect(int result, IHttpClient &)
{
    UC_LOG(Info, "CNetHttpRequest::OnConnect,inResult=" << result << " this=" << this);
    if (result != UC_OK) {
        RetryOrEnd(result, 1);
        return;
    }
    // The first attempt counts too: with retries at 3 and no failed connect, the connection may
    // open and break three times before the sink hears of a failure.
    if (!std::exchange(hasSent, true))
        job.retries = std::max(0, job.retries - 1);
    WatchSilence();
    // A copy, since SendData takes a non-const reference and the body is needed again after a
    // redirect, a login or a retry.
    CDataPackage body = job.body;
    client->SendData(body);
}

void CNetHttpRequest::OnReceive(CDataPackage &package, ITransport &)
{
    if (client->GetResponseStatus() != 200)
        End(UC_ERROR_HTTP_STATUS, package);
    else if (client->IsResponseFinished())
        End(UC_OK, package);
    else
        sink->OnRequestEnd(HTTP_REQUEST_PART, *this, package);
}

void CNetHttpRequest::OnDisconnect(int reason, ITransport &)
{
    UC_LOG(Info, "CNetHttpRequest::OnDisconnect,reason=" << reason << " this=" << this);
    RetryOrEnd(reason, 0);
}

void CNetHttpRequest::WatchSilence()
{
    // Set in OnConnect and again at each OnActivity, so it is the gap between signs of life that
    // is limited, not the whole download. Connecting is not watched here.
    timer.Schedule(longestSilence, 1, [this] { OnDisconnect(UC_ERROR_TIMED_OUT, *client); });
}

// The cost is 1 where connecting failed and 0 for a break or silence, as OnConnect counts an
// attempt when it opens. The reason only decides about retrying; the sink gets UC_ERROR_FAILURE in
// the end.
void CNetHttpRequest::RetryOrEnd(int reason, int cost)
{
    // Whoever did not want to log in is not asked again and again.
    if (job.retries > 0 && reason != UC_ERROR_PROXY_REFUSED && !client->WantsLogin()) {
        job.retries -= cost;
        // Not earlier, because the check above still asks the client, and Close lets go of it.
        Close();
        timer.Schedule(1s, 1, [this] { Connect(); });
        return;
    }
    CDataPackage nothing;
    End(UC_ERROR_FAILURE, nothing);
}

void CNetHttpRequest::End(int result, CDataPackage &data)
{
    UC_LOG(Info, "CNetHttpRequest::End,finished,rv=" << result << " this=" << this);
    Close();
    job = {};
    // The sink is cleared before the call, so it may start its next request from inside
    // OnRequestEnd; nothing of this object is used afterwards.
    std::exchange(sink, nullptr)->OnRequestEnd(result, *this, data);
}

void CNetHttpRequest::Close()
{
    timer.Cancel();
    if (const auto last = std::exchange(client, nullptr))
        last->Disconnect(UC_OK);
}

} // namespace

CSmartPointer<IHttpRequest> CreateNetHttpRequest() { return new CNetHttpRequest; }
