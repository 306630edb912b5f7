#pragma once

#include "classroom/net/http/HttpApi.h"

#include <string>

class IHttpRequest;

class IHttpRequestSink
{
public:
    /// UC_OK and the whole body; with part callbacks, HTTP_REQUEST_PART and a part while more follows, then UC_OK and
    /// the last one. UC_ERROR_HTTP_STATUS for a status other than 200, UC_ERROR_FAILURE when there is no answer to be
    /// had. The data is good for this call only.
    virtual void OnRequestEnd(int result, IHttpRequest &request, CDataPackage &data) = 0;

protected:
    ~IHttpRequestSink() = default;
};

constexpr int HTTP_REQUEST_PART = 1;

/// Asks a web server one thing at a time, and again when the connection fails. The sink hears the end of every request
/// that was started, unless the last reference goes first; by then the next one can start.
class IHttpRequest : public IReferenceControl
{
public:
    virtual int Get(const std::string &url, IHttpRequestSink &sink, int retries) = 0;
    virtual int GetWithPartCallback(const std::string &url, IHttpRequestSink &sink) = 0;
    /// The body is a form.
    virtual int Post(const std::string &url, const CDataPackage &body, IHttpRequestSink &sink, int retries) = 0;
};

[[nodiscard]] CSmartPointer<IHttpRequest> CreateNetHttpRequest();
