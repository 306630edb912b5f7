#include "classroom/conference/cache/HttpDownload.h"

#include "media/errorPage.h"

using namespace std::chrono_literals;

void CHttpDownload::Start()
{
    if (const int result = download->Init(url, *this, {.retry = true}))
        OnDownloadResult(result, *download);
}

void CHttpDownload::OnDownloadResult(int result, IHttpGetFile &)
{
    if (result == UC_OK && !download->GetData().empty() && !isErrorPage(download->GetData().FlattenPackage()))
        return Done(done)(CDataPackage(download->GetData()));
    UC_LOG(Warn, "CHttpDownload::OnResult, rv=" << result << " this=" << this);
    retry.Schedule(1s, 1, [this] { Start(); });
}
