#pragma once

#include <cstdint>
#include <string>

enum UploadStatus : int {
    UPLOAD_FAILED = -1, // with 0 percent
    UPLOAD_RUNNING = 1, // with 0 when the node has accepted the file, also after a reconnect; then up to 99
    UPLOAD_DONE = 2,    // with 100
};

class IUploadServiceSink
{
public:
    /// Every upload that is not cancelled ends with one UPLOAD_DONE or UPLOAD_FAILED. The service may be used or
    /// deleted in this call.
    virtual void OnUploadStatus(const std::string &path, int status, int percentage) = 0;

protected:
    ~IUploadServiceSink() = default;
};

/// Uploads files one after the other, and tries for as long as it takes to reach the node.
class IUploadService
{
public:
    virtual int Upload(const std::string &path, std::int32_t uploadType, bool urgent,
                       const std::string &description) = 0;
    virtual int Cancel(const std::string &path) = 0;
    virtual ~IUploadService() = default;
};
