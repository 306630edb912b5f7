#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/base/ReferenceControl.h"

#include <string>

class IHttpGetFile;

class IHttpGetFileSink
{
public:
    /// Comes once for every download that was started: UC_OK when everything is there.
    virtual void OnDownloadResult(int result, IHttpGetFile &download) = 0;
    virtual void OnDownloadProgress(int /*percent*/, IHttpGetFile &) {}

protected:
    ~IHttpGetFileSink() = default;
};

struct DownloadOptions {
    std::string savePath = {}; // none: the content stays in memory
    bool retry = false;        // goes on trying while the server cannot be reached
    bool waitFor404 = false;   // a file that is not there yet is asked for until it is
};

/// Downloads one file after the other, in the order in which they were asked for. A file that is partly there already
/// is completed, and a connection that breaks or falls silent is taken up again where it ended.
class IHttpGetFile : public IReferenceControl
{
public:
    virtual int Init(const std::string &url, IHttpGetFileSink &sink, const DownloadOptions &options = {}) = 0;
    /// Tries `proxyUrl`, which is a nearer copy, and then the file's own.
    virtual int InitWithProxyUrl(const std::string &url, const std::string &proxyUrl, IHttpGetFileSink &sink,
                                 const DownloadOptions &options = {}) = 0;
    /// Ends everything without an answer, and removes what there is of a download that is not complete.
    virtual void Stop() = 0;

    /// These tell of the running download or, until the next one begins, the last.
    [[nodiscard]] virtual int GetProgress() const = 0; // in percent
    [[nodiscard]] virtual const CDataPackage &GetData() const = 0;
    [[nodiscard]] virtual const std::string &GetUrl() const = 0;
    [[nodiscard]] virtual const std::string &GetSavePath() const = 0;
};

[[nodiscard]] CSmartPointer<IHttpGetFile> CreateHttpGetFile();
