/*
 * Works through a queue of upload jobs, of which only the head is active. StartAfter sets a timer
 * that either asks a web address for a node or goes straight to the given one, and UploadTo then
 * hands the job to a CUploadFile. Its reports pass through Report, which drops a finished head
 * before it tells the sink. DropHead starts the next job, so Upload needs to start one only when
 * the queue was empty.
 */
#include "classroom/conference/services/UploadService.h"

#include "classroom/conference/services/UploadFile.h"

#include <nlohmann/json.hpp>

using namespace std::chrono_literals;

namespace {

std::string pickUrl(const std::string &address)
{
    if (CHttpUrl url; !url.Initialize(address) || url.GetPath() != "/")
        return address;
    return address + (address.ends_with('/') ? "" : "/") + "nodes/pick?role=ul";
}

} // namespace

// The address member is built from picks, so picks must be declared before it. The body needs
// this->identity, as the parameter has been moved from.
CUploadService::CUploadService(IUploadServiceSink &sink, ConferenceIdentity identity, std::string address)
    : sink(sink), identity(std::move(identity)), picks(address.find("http://") != address.npos),
      address(picks ? pickUrl(address) : address)
{
    UC_LOG(Info,
           "CUploadService::CUploadService,strAlbAddress=" << this->identity.albAddress << ",strUploadSvr="
                                                           << MaskUrl(this->address) << " this=" << this);
}

CUploadService::~CUploadService() = default;

int CUploadService::Upload(const std::string &path, std::int32_t uploadType, bool urgent,
                           const std::string &description)
{
    UC_LOG(Info,
           "CUploadService::Upload,strFile=" << path << ", nUploadType=" << uploadType << ", bUrgent=" << urgent
                                             << ", strDescription=" << description << " this=" << this);
    jobs.push_back({path, uploadType, urgent, description});
    if (jobs.size() == 1)
        StartAfter(0s);
    return UC_OK;
}

int CUploadService::Cancel(const std::string &path)
{
    // Finds the first job with this path, so a second one for the same file remains. An unknown
    // path is no error.
    const auto found = std::ranges::find(jobs, path, &Job::path);
    if (found == jobs.end())
        return UC_OK;
    // The head may have a timer, a request or a connection under way, which DropHead ends; a
    // waiting job has none.
    if (found == jobs.begin())
        DropHead();
    else
        jobs.erase(found);
    return UC_OK;
}

// Never at once, so that the sink hears of no failure from inside its own call.
void CUploadService::StartAfter(EngineClock::duration delay)
{
    timer.Schedule(delay, 1, [this] {
        if (picks)
            Pick();
        else
            UploadTo(address);
    });
}

void CUploadService::Pick()
{
    pick = CreateNetHttpRequest();
    if (pick->Get(address, *this, 3) != UC_OK)
        Report(UPLOAD_FAILED, 0);
}

void CUploadService::OnRequestEnd(int result, IHttpRequest &, CDataPackage &data)
{
    // A failed request is tried again without limit, but an answer that names no node fails the
    // job.
    if (result != UC_OK)
        return StartAfter(5s);
    const std::string body = data.FlattenPackage();
    UC_LOG(Info, "CUploadService::OnRequestEnd,strJason=" << body << " this=" << this);
    if (const std::string server = ReadPickedNode(body); !server.empty())
        return UploadTo(server);
    UC_LOG(Warn, "CUploadService::OnRequestEnd,wrong return-" << body << " this=" << this);
    Report(UPLOAD_FAILED, 0);
}

std::string CUploadService::ReadPickedNode(std::string_view json)
{
    using Json = nlohmann::json;
    std::string node;
    bool isNext = false;
    const auto watch = [&](int, Json::parse_event_t event, Json &parsed) {
        // Takes the first string that directly follows an "upload_url" key, at any depth:
        // {"a":{"upload_url":"x"}} gives x. If the text turns out to be broken further on, the
        // node is discarded as well.
        if (isNext && node.empty() && event == Json::parse_event_t::value && parsed.is_string())
            node = parsed;
        isNext = event == Json::parse_event_t::key && parsed == "upload_url";
        return true;
    };
    return Json::parse(json, watch, false).is_discarded() ? "" : node;
}

void CUploadService::UploadTo(const std::string &server)
{
    constexpr std::uint32_t urgentBit = 0x8000;
    const Job &job = jobs.front();
    const bool typed = job.uploadType != 0;
    const CUpLoadRequestExPdu announcement{.siteId = identity.siteId,
                                           .userId = identity.userId,
                                           .confId = identity.confId,
                                           .albAddress = identity.albAddress,
                                           .typed = typed,
                                           .uploadType = job.uploadType | (typed && job.urgent ? urgentBit : 0),
                                           .description = job.description};
    current = new CUploadFile(server, [this](UploadStatus status, int percentage) { Report(status, percentage); });
    // UploadFile reports nothing after an error, so the one failure is reported here. That removes
    // the job, and the job reference must not be used after it.
    if (current->UploadFile(job.path, announcement) != UC_OK)
        Report(UPLOAD_FAILED, 0);
}

void CUploadService::Report(UploadStatus status, int percentage)
{
    // Copied, because DropHead removes the job. The sink is called last, since it may delete the
    // service; by then the next job is already scheduled.
    const std::string path = jobs.front().path;
    if (status != UPLOAD_RUNNING)
        DropHead();
    sink.OnUploadStatus(path, status, percentage);
}

void CUploadService::DropHead()
{
    // Whichever stage the head has reached, its timer, request or upload is let go before the job
    // is removed.
    timer.Cancel();
    pick = nullptr;
    current = nullptr;
    jobs.pop_front();
    if (!jobs.empty())
        StartAfter(0s);
}
