#include "classroom/net/http/HttpGetFile.h"

#include "classroom/base/Error.h"
#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/Singleton.h"
#include "classroom/base/TextUtils.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/net/http/DownloadTarget.h"
#include "classroom/net/http/HttpApi.h"
#include "classroom/net/http/HttpHeaderMgr.h"
#include "classroom/net/http/HttpParser.h"
#include "classroom/net/http/ProxyMgr.h"

#include <algorithm>
#include <cstdlib>
#include <deque>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t saveAt = 32 * 1024;
constexpr auto longestSilence = 60s;
constexpr int mostBarrenConnections = 10;

class CHttpGetFile final : public CReferenceControlTimerDeleteT<IHttpGetFile>, private IHttpClientSink
{
public:
    int Init(const std::string &url, IHttpGetFileSink &sink, const DownloadOptions &options) override
    {
        return Add({url, &sink, options}, {url});
    }
    int InitWithProxyUrl(const std::string &url, const std::string &proxyUrl, IHttpGetFileSink &sink,
                         const DownloadOptions &options) override
    {
        return Add({url, &sink, options}, {proxyUrl, url});
    }
    void Stop() override;

    int GetProgress() const override;
    const CDataPackage &GetData() const override { return target.GetData(); }
    const std::string &GetUrl() const override { return job.url; }
    const std::string &GetSavePath() const override { return job.options.savePath; }

private:
    struct Job {
        std::string url = {};
        IHttpGetFileSink *sink = nullptr;
        DownloadOptions options = {};
        std::vector<CHttpUrl> sources = {}; // to be tried in turn
    };

    int Add(Job newJob, std::initializer_list<std::string> sources);
    void StartNext();
    void Connect();
    void Reconnect(EngineClock::duration delay);
    void StartOver();
    void WatchSilence();
    void CloseConnection();
    void End(int result);

    bool Accept();
    bool Continues(const std::optional<ContentRange> &range) const;
    std::optional<std::uint64_t> GetContentLength() const;
    bool Save();
    void EndAnswer();

    void OnReleased() override
    {
        pause.Cancel();
        CloseConnection();
    }
    void OnConnect(int result, IHttpClient &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override {}
    void OnDisconnect(int reason, ITransport &) override;

    std::deque<Job> waiting;
    bool isRunning = false;
    CTimerWrapper pause; // before the next connection, or the next job

    Job job;
    std::size_t source = 0;
    DownloadTarget target;
    std::string buffer;      // received, and not yet in the target
    std::uint64_t start = 0; // what the target had before
    std::optional<std::uint64_t> total;
    bool hasBegun = false;
    bool canResume = true;
    bool isComplete = false;
    std::uint64_t furthest = 0; // the most that the target has held
    int barrenConnections = 0;  // since that has grown

    CSmartPointer<IHttpClient> client;
    bool isAccepted = false; // the answer on this connection
    CTimerWrapper silence;
};

int CHttpGetFile::Add(Job newJob, std::initializer_list<std::string> sources)
{
    UC_CHECK(CThreadManager::GetCurrentThread(), UC_ERROR_NO_TARGET);
    for (const std::string &address : sources) {
        CHttpUrl &url = newJob.sources.emplace_back();
        UC_CHECK(url.Initialize(address) && url.GetScheme() != "file", UC_ERROR_INVALID_ARGUMENT);
    }
    waiting.push_back(std::move(newJob));
    if (!isRunning && !pause.IsScheduled())
        StartNext();
    return UC_OK;
}

void CHttpGetFile::StartNext()
{
    job = std::move(waiting.front());
    waiting.pop_front();
    UC_LOG(Info,
           "CHttpGetFile::StartNext, strSaveFile=" << job.options.savePath << ", strURL=" << MaskUrl(job.url)
                                                   << " this=" << this);
    target = DownloadTarget(job.options.savePath);
    start = target.GetSize();
    furthest = 0;
    isComplete = false;
    total.reset();
    source = 0;
    hasBegun = false;
    canResume = true;
    barrenConnections = 0;
    isRunning = true;
    Connect();
}

void CHttpGetFile::Stop()
{
    waiting.clear();
    pause.Cancel();
    CloseConnection();
    buffer.clear();
    isRunning = false;
    if (!isComplete)
        target.Remove();
}

int CHttpGetFile::GetProgress() const
{
    if (isComplete || !total || *total <= start)
        return isComplete ? 100 : 0;
    const std::uint64_t size = std::clamp(target.GetSize() + buffer.size(), start, *total);
    return int((size - start) * 100 / (*total - start));
}

void CHttpGetFile::Connect()
{
    isAccepted = false;
    const bool useProxy = CSingletonT<CProxyManager>::Instance().IsProxyUsed();
    client = CHttpManager::CreateHttpClient(job.sources[source], useProxy);
    client->SetOption(TP_OPT_HTTP_NO_CONTENT_LENGTH, 1);
    client->SetOption(TP_OPT_HTTP_PART_CALLBACK, 1);
    client->AsyncOpen(*this);
}

void CHttpGetFile::OnConnect(int result, IHttpClient &)
{
    UC_LOG(Info, "CHttpGetFile::OnConnect, inResult=" << result << " this=" << this);
    if (result != UC_OK) {
        source = (source + 1) % job.sources.size();
        if (source > 0)
            Reconnect(0s);
        else if (job.options.retry && result != UC_ERROR_PROXY_REFUSED)
            Reconnect(1s);
        else
            End(result);
        return;
    }
    const std::uint64_t size = target.GetSize();
    client->SetRequestHeader("Range", "");
    if (size > 0)
        client->SetRequestHeader("Range", "bytes=" + std::to_string(size) + "-");
    WatchSilence();
    CDataPackage nothing;
    client->SendData(nothing);
}

void CHttpGetFile::OnReceive(CDataPackage &package, ITransport &)
{
    if (!isAccepted && !Accept())
        return;
    isAccepted = true;
    WatchSilence();
    buffer += package.FlattenPackage();
    if (job.options.savePath.empty() && target.GetSize() + buffer.size() > largestGatheredBody)
        return End(UC_ERROR_BAD_RESPONSE);
    const bool isFinished = client->IsResponseFinished();
    if (buffer.size() < saveAt && !isFinished)
        return;
    if (!Save())
        End(UC_ERROR_FILE_OPEN);
    else if (isFinished)
        EndAnswer();
    else
        job.sink->OnDownloadProgress(GetProgress(), *this);
}

// A server may send less of the file than it was asked for.
void CHttpGetFile::EndAnswer()
{
    canResume = !total || target.GetSize() <= *total;
    if (!total || target.GetSize() == *total)
        End(UC_OK);
    else
        OnDisconnect(UC_ERROR_FAILURE, *client);
}

// Whether this answer brings what is still missing. Otherwise it has been decided here what comes next.
bool CHttpGetFile::Accept()
{
    const int status = client->GetResponseStatus();
    UC_LOG(Info, "CHttpGetFile::Accept, nStatus=" << status << " this=" << this);
    const auto range = ParseContentRange(client->GetResponseHeader("Content-Range").value_or(""));
    const bool misfits = status == 416 || (status == 206 && !Continues(range));
    if ((misfits && target.GetSize() > 0) || (status == 404 && job.options.waitFor404)) {
        StartOver();
        return false;
    }
    if (misfits || (status != 200 && status != 206)) {
        End(status == 404 ? UC_ERROR_NOT_FOUND : UC_ERROR_FAILURE);
        return false;
    }
    const std::optional<std::uint64_t> length = GetContentLength();
    const bool chunked = EqualNoCase(client->GetResponseHeader("Transfer-Encoding").value_or(""), "chunked");
    if (!length && !chunked) {
        // Such a file ends with the connection, and so does one that is cut off.
        UC_LOG(Error, "CHttpGetFile::Accept, no length, url=" << MaskUrl(job.url) << " this=" << this);
        End(UC_ERROR_FAILURE);
        return false;
    }
    if (status == 200) { // the whole file, whatever we asked for
        target.Remove();
        start = 0;
    }
    total = status == 206 ? range->fileSize : chunked ? std::nullopt : length;
    canResume = status == 206 || client->GetResponseHeader("Accept-Ranges").value_or("none") != "none";
    const CSmartPointer<IHttpClient> current = client;
    if (!std::exchange(hasBegun, true))
        job.sink->OnDownloadProgress(0, *this);
    return client == current; // or the sink has stopped it
}

std::optional<std::uint64_t> CHttpGetFile::GetContentLength() const
{
    const std::optional<std::string> text = client->GetResponseHeader("Content-Length");
    return text ? std::optional(std::strtoull(text->c_str(), nullptr, 10)) : std::nullopt;
}

// The part begins where we end, and the file has not changed its length since the last connection.
bool CHttpGetFile::Continues(const std::optional<ContentRange> &range) const
{
    return range && range->first == target.GetSize() && (!total || range->fileSize == *total);
}

bool CHttpGetFile::Save()
{
    const bool saved = target.Append(std::exchange(buffer, {}));
    if (const std::uint64_t size = target.GetSize(); size > furthest) {
        furthest = size;
        barrenConnections = 0;
    }
    return saved;
}

void CHttpGetFile::OnDisconnect(int reason, ITransport &)
{
    UC_LOG(Info,
           "CHttpGetFile::OnDisconnect, inReason=" << reason << ", m_dwRecved=" << target.GetSize() + buffer.size()
                                                   << ", m_dwLength=" << total.value_or(0) << " this=" << this);
    const bool wantsLogin = client->WantsLogin();
    CloseConnection();
    if (!buffer.empty() && !Save()) {
        End(UC_ERROR_FILE_OPEN);
    } else if (!canResume) {
        target.Remove();
        End(UC_ERROR_FAILURE);
    } else if (!wantsLogin && (hasBegun || job.options.retry) && ++barrenConnections <= mostBarrenConnections) {
        Reconnect(1s);
    } else {
        End(reason);
    }
}

void CHttpGetFile::WatchSilence()
{
    silence.Schedule(longestSilence, 1, [this] { OnDisconnect(UC_ERROR_TIMED_OUT, *client); });
}

void CHttpGetFile::StartOver()
{
    target.Remove();
    start = 0;
    total.reset();
    Reconnect(1s);
}

void CHttpGetFile::Reconnect(EngineClock::duration delay)
{
    CloseConnection();
    pause.Schedule(delay, 1, [this] { Connect(); });
}

void CHttpGetFile::CloseConnection()
{
    silence.Cancel();
    if (const auto last = std::exchange(client, nullptr))
        last->Disconnect(UC_OK);
}

void CHttpGetFile::End(int result)
{
    CloseConnection();
    buffer.clear();
    isRunning = false;
    isComplete = result == UC_OK;
    if (!waiting.empty())
        pause.Schedule(500ms, 1, [this] { StartNext(); });
    job.sink->OnDownloadResult(result, *this);
}

} // namespace

CSmartPointer<IHttpGetFile> CreateHttpGetFile() { return new CHttpGetFile; }
