#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/net/http/HttpGetFile.h"

/// Fetches one block from a web server, and tries again every second until it has it.
class CHttpDownload final : private IHttpGetFileSink
{
public:
    /// The download may be deleted in this call.
    using Done = std::function<void(const CDataPackage &data)>;

    CHttpDownload(std::string url, Done done) : url(std::move(url)), done(std::move(done)) { Start(); }
    ~CHttpDownload() { download->Stop(); }

    std::string url; // of the next attempt
    Done done;

private:
    void Start();
    void OnDownloadResult(int result, IHttpGetFile &) override;

    const CSmartPointer<IHttpGetFile> download = CreateHttpGetFile();
    CTimerWrapper retry;
};
