#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/services/ConferenceIdentity.h"
#include "classroom/conference/services/Upload.h"
#include "classroom/net/http/HttpRequest.h"

#include <deque>

class CUploadFile;

/// The queue of files to upload. Its address is the upload node's or, with "http://" in it, that of a web service which
/// picks a node for each file. It lives on the main thread.
class CUploadService final : public IUploadService, private IHttpRequestSink
{
public:
    CUploadService(IUploadServiceSink &sink, ConferenceIdentity identity, std::string address);
    ~CUploadService() override;

    int Upload(const std::string &path, std::int32_t uploadType, bool urgent, const std::string &description) override;
    int Cancel(const std::string &path) override;

    /// The "upload_url" of a pick answer, however deep it lies; empty when there is none.
    [[nodiscard]] static std::string ReadPickedNode(std::string_view json);

private:
    struct Job {
        std::string path;
        std::int32_t uploadType;
        bool urgent;
        std::string description;
    };

    void StartAfter(EngineClock::duration delay);
    void Pick();
    void UploadTo(const std::string &server);
    void Report(UploadStatus status, int percentage);
    void DropHead();
    void OnRequestEnd(int result, IHttpRequest &, CDataPackage &data) override;

    IUploadServiceSink &sink;
    const ConferenceIdentity identity;
    const bool picks;
    const std::string address;
    std::deque<Job> jobs; // the head is under way
    CTimerWrapper timer;
    CSmartPointer<IHttpRequest> pick;
    CSmartPointer<CUploadFile> current;
};
