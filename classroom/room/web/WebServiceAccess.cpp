#include "classroom/base/TextUtils.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/room/base/XmlMessage.h"
#include "classroom/room/web/IWebServiceAccess.h"
#include "classroom/room/web/WebOutbox.h"
#include "classroom/room/web/WebRequest.h"

#include <fcntl.h>
#include <unistd.h>

#include <sstream>

using namespace std::chrono_literals;

namespace {

constexpr int mostAttempts = 3, mostIdleTicks = 4;
constexpr const char *declaration = R"(<?xml version="1.0" encoding="UTF-8"?>)";

std::string attribute(const std::string &name, std::string_view value)
{
    return ' ' + name + "=\"" + EscapeXml(value) + '"';
}

std::string attribute(const std::string &name, std::integral auto value)
{
    return attribute(name, std::to_string(value));
}

std::string conference(std::uint64_t siteId, const std::string &confId)
{
    return attribute("siteId", siteId) + attribute("confId", confId);
}

// Whatever lay there, a link too, goes first; the file is the owner's alone.
void writePrivateFile(const std::string &path, const std::string &text)
{
    unlink(path.c_str());
    if (text.empty())
        return;
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0 || write(file, text.data(), text.size()) != ssize_t(text.size()))
        UC_LOG(Warn, "CWebServiceAccess::Dump, can't write " << path);
    if (file >= 0)
        close(file);
}

class CWebServiceAccess final : public IWebServiceAccess
{
public:
    int Init(const std::string &given, IWebServiceAccessSink *listener, const WebServiceOptions &wishes) override;
    int SetUrl(const std::string &given) override;

    int SubmitQuestion(const std::string &confId, std::uint64_t siteId, std::uint64_t userId,
                       const std::string &question) override;
    int Answer(const WebAnswerReport &answer) override;
    int ReportConfStatus(const std::string &confId, int serviceType, std::uint64_t siteId, int status) override;
    int ReportRecord(const std::string &confId, int serviceType, std::uint64_t siteId, const std::string &server,
                     const std::string &file) override;
    int ReportVodEnd(const std::string &xml) override { return Collect(WebOutbox::Creation, "<tkCreation>", xml); }

    int PostMessage(const std::string &id, const std::string &text, bool urgent) override
    {
        return SendSoon(outbox.messages, {WebJob::Message, id, "", text}, urgent);
    }
    int PostMessageByPath(const std::string &path, const std::string &text) override
    {
        return SendSoon(outbox.messages, {WebJob::Message, path, path, text});
    }
    int CancelMessage(const std::string &id) override;
    int SendMessageByGet(const std::string &strMessage) override
    {
        UC_CHECK(strMessage.length(), UC_ERROR_INVALID_ARGUMENT);
        return SendSoon(outbox.gets, {.path = strMessage});
    }

    bool IsIdleFor(int seconds) const override
    {
        return EngineClock::now() >= lastActivity.load() + std::chrono::seconds(seconds);
    }
    std::string GetUrl() const override { return address; }

private:
    int OnOwnerThread(std::function<void()> work);
    int Collect(WebOutbox::Report report, const std::string &beginning, const std::string &entry);
    int SendSoon(std::deque<WebJob> &queue, const WebJob &job, bool urgent = false);

    void Tick();
    // False when there is nothing to do.
    bool SendNext();
    void OnResponse(CWebRequest::Outcome outcome, const std::string &reply);
    void Report(const WebJob &job, WebResult result, const std::string &reply) const;
    void DumpWhenDue();

    std::string address;
    IWebServiceAccessSink *sink = nullptr;
    WebServiceOptions options;
    std::shared_ptr<CThreadWrapper> owner;
    const std::shared_ptr<bool> alive = std::make_shared<bool>();

    WebOutbox outbox;
    std::optional<WebJob> current; // under way, or to be sent again
    CWebRequest m_httprequest{[this](auto outcome, const std::string &reply) { OnResponse(outcome, reply); }};
    CTimerWrapper queueTimer, kickTimer;
    int idleTicks = 0;
    EngineClock::time_point dumpTime;
    std::atomic<EngineClock::time_point> lastActivity = EngineClock::now();
};

int CWebServiceAccess::Init(const std::string &given, IWebServiceAccessSink *listener, const WebServiceOptions &wishes)
{
    UC_LOG(Info, "CWebServiceAccess::Init, strurl=" << MaskUrl(given) << " this=" << this);
    UC_CHECK(CThreadManager::GetCurrentThread(), UC_ERROR_NO_TARGET);
    UC_CHECK(m_httprequest.SetUrl(given), UC_ERROR_INVALID_ARGUMENT);
    owner = CThreadManager::GetCurrentThread();
    address = given;
    sink = listener;
    options = wishes;
    m_httprequest.Reset();
    current.reset();
    for (const auto report : {WebOutbox::Status, WebOutbox::Record, WebOutbox::Answers})
        outbox.reports[report].clear();
    idleTicks = 0;
    lastActivity = dumpTime = EngineClock::now();
    return queueTimer.IsScheduled() ? UC_OK : queueTimer.Schedule(5s, 0, [this] { Tick(); });
}

int CWebServiceAccess::SetUrl(const std::string &given)
{
    UC_CHECK(owner, UC_ERROR_FAILURE);
    UC_CHECK(m_httprequest.SetUrl(given), UC_ERROR_INVALID_ARGUMENT);
    address = given;
    return UC_OK;
}

// Taking work

int CWebServiceAccess::OnOwnerThread(std::function<void()> work)
{
    UC_CHECK(owner, UC_ERROR_NOT_AVAILABLE);
    lastActivity = EngineClock::now();
    const auto run = [this, work = std::move(work), token = std::weak_ptr(alive)] {
        if (!token.expired()) {
            idleTicks = 0;
            work();
        }
        return int(UC_OK);
    };
    return owner->IsCurrent() ? run() : owner->GetMsgQueue().Post(run);
}

int CWebServiceAccess::Collect(WebOutbox::Report report, const std::string &beginning, const std::string &entry)
{
    return OnOwnerThread([=, this] { outbox.Append(report, beginning, entry); });
}

int CWebServiceAccess::SendSoon(std::deque<WebJob> &queue, const WebJob &job, bool urgent)
{
    return OnOwnerThread([=, this, &queue] {
        queue.insert(urgent ? queue.begin() : queue.end(), job);
        if (!current)
            SendNext();
    });
}

int CWebServiceAccess::SubmitQuestion(const std::string &confId, std::uint64_t siteId, std::uint64_t userId,
                                      const std::string &question)
{
    const std::string document = declaration + ("<qaSubmit><siteId>" + std::to_string(siteId)) + "</siteId><confId>"
        + EscapeXml(confId) + "</confId><userId>" + std::to_string(userId) + "</userId><question>"
        + CdataSection(question) + "</question></qaSubmit>";
    return OnOwnerThread([=, this] { outbox.questions.push_back({.kind = WebJob::Question, .body = document}); });
}

int CWebServiceAccess::Answer(const WebAnswerReport &answer)
{
    std::string entry = "<answer" + attribute("id", answer.questionId) + attribute("userId", answer.userId)
        + attribute("published", answer.published ? "true" : "false") + '>';
    if (!answer.text.empty())
        entry += CdataSection(answer.text);
    if (!answer.userName.empty())
        entry += "<username>" + CdataSection(answer.userName) + "</username>";
    return Collect(WebOutbox::Answers, declaration + ("<qaAnswer" + conference(answer.siteId, answer.confId)) + '>',
                   entry + "</answer>");
}

int CWebServiceAccess::ReportConfStatus(const std::string &confId, int serviceType, std::uint64_t siteId, int status)
{
    return Collect(WebOutbox::Status, declaration + std::string("<confStatusReport>"),
                   "<confStatus" + conference(siteId, confId) + attribute("servicetype", serviceType)
                       + attribute("status", status) + "/>");
}

int CWebServiceAccess::ReportRecord(const std::string &confId, int serviceType, std::uint64_t siteId,
                                    const std::string &server, const std::string &file)
{
    return Collect(WebOutbox::Record, declaration + std::string("<confRecordReport>"),
                   "<record" + conference(siteId, confId) + attribute("servicetype", serviceType)
                       + attribute("svrip", server) + attribute("file", file) + "/>");
}

int CWebServiceAccess::CancelMessage(const std::string &id)
{
    if (const auto found = std::ranges::find(outbox.messages, id, &WebJob::id); found != outbox.messages.end())
        outbox.messages.erase(found);
    if (current && current->kind == WebJob::Message && current->id == id) {
        m_httprequest.Reset();
        current.reset();
    }
    return UC_ERROR_NOT_FOUND;
}

// Sending

void CWebServiceAccess::Tick()
{
    DumpWhenDue();
    idleTicks = SendNext() ? 0 : idleTicks + 1;
    if (idleTicks > mostIdleTicks) {
        m_httprequest.Reset();
        idleTicks = 0;
    }
}

bool CWebServiceAccess::SendNext()
{
    if (m_httprequest.IsBusy())
        return true;
    if (!current)
        current = outbox.Take();
    if (!current)
        return false;
    ++current->attempts;
    m_httprequest.Send(current->path, current->body, options.timeoutSeconds);
    return true;
}

void CWebServiceAccess::OnResponse(CWebRequest::Outcome outcome, const std::string &reply)
{
    if (outcome != CWebRequest::Answered && current->attempts < mostAttempts) {
        if (outcome == CWebRequest::Broken || (outcome == CWebRequest::TimedOut && !options.dropOnTimeout)) {
            kickTimer.Schedule(1s, 1, [this] { Tick(); });
            return;
        }
        if (options.keepFailed && outcome != CWebRequest::TimedOut)
            return;
    }
    kickTimer.Schedule({}, 1, [this] { Tick(); });
    const WebResult failure = outcome == CWebRequest::Refused ? WEB_REFUSED : WEB_NO_CONNECTION;
    Report(*std::exchange(current, std::nullopt), outcome == CWebRequest::Answered ? WEB_OK : failure, reply);
}

void CWebServiceAccess::Report(const WebJob &job, WebResult result, const std::string &reply) const
{
    if (result != WEB_OK)
        UC_LOG(Warn, "CWebServiceAccess::OnResponse, given up, result=" << result << " this=" << this);
    if (sink && job.kind == WebJob::Message && !job.id.empty()) {
        sink->OnPostMessageResult(result, job.id, reply);
    } else if (sink && job.kind == WebJob::Question) {
        constexpr std::string_view tag = "<qaId>";
        const std::size_t start = reply.find(tag), end = reply.find("</qaId>", start);
        if (result == WEB_OK && end != reply.npos)
            sink->OnSubmitQuestionResult(UC_OK, reply.substr(start + tag.size(), end - start - tag.size()));
        else
            sink->OnSubmitQuestionResult(UC_ERROR_FAILURE, "");
    }
}

void CWebServiceAccess::DumpWhenDue()
{
    if (!options.dump || EngineClock::now() < dumpTime + 300s)
        return;
    dumpTime = EngineClock::now();
    std::ostringstream path;
    path << GetHomeDirectory() << "/webaccess_" << std::hex << std::uint32_t(std::uintptr_t(this)) << ".log";
    writePrivateFile(path.str(), (current ? current->body + '\n' : "") + outbox.Describe());
}

} // namespace

std::unique_ptr<IWebServiceAccess> CreateWebServiceAccess() { return std::make_unique<CWebServiceAccess>(); }
