#pragma once

#include "classroom/net/Transport.h"
#include "classroom/net/http/HttpUrl.h"

#include <string>
#include <string_view>

enum HttpOption : int {
    TP_OPT_HTTP_NO_CONTENT_LENGTH = 311, // requests go out without that header
    TP_OPT_HTTP_NO_RESPONSE_BODY = 312,  // answers end with their head
    TP_OPT_HTTP_STREAM_REQUEST = 313,    // after the first, packages go out without a head: more of the same body
    TP_OPT_HTTP_PART_CALLBACK = 315,     // bodies come part by part as they arrive
    TP_OPT_HTTP_KEEP_ALIVE = 316,        // whether another request can follow on this connection
    TP_OPT_HTTP_PENDING_LIMIT = 1010,    // bytes that may wait for the network before SendData refuses more
};

class IHttpClient;

/// The transport that its callbacks name is always the client.
class IHttpClientSink : public ITransportSink
{
public:
    /// Time to send the request. A redirect or a login can open another connection: then this comes once more, and so
    /// must the request.
    virtual void OnConnect(int result, IHttpClient &client) = 0;
    /// Bytes have arrived, whether or not they complete anything. No time to call the client.
    virtual void OnActivity() {}

protected:
    ~IHttpClientSink() = default;
};

/// A connection to a web server with one request at a time: AsyncOpen, and at OnConnect SendData with the body, which
/// is empty for a GET. The answer's body comes with OnReceive. It all happens on the thread that made the client.
class IHttpClient : public ITransport
{
public:
    virtual int AsyncOpen(IHttpClientSink &sink) = 0;

    [[nodiscard]] virtual const CHttpUrl &GetUrl() const = 0;
    virtual int SetPath(std::string_view path) = 0;
    virtual int SetMethod(std::string_view name) = 0;
    /// An empty value removes the header.
    virtual int SetRequestHeader(std::string_view name, std::string_view value) = 0;

    [[nodiscard]] virtual int GetResponseStatus() const = 0; // -1 before there is one
    [[nodiscard]] virtual std::optional<std::string> GetResponseHeader(std::string_view name) const = 0;
    /// In part callbacks: whether this part was the last.
    [[nodiscard]] virtual bool IsResponseFinished() const = 0;
    /// After OnDisconnect: the request did not get past a login, and trying again would only ask the person once more.
    [[nodiscard]] bool WantsLogin() const { return GetResponseStatus() == 401 || GetResponseStatus() == 407; }
};

class CHttpManager
{
public:
    /// With `useProxy`, the proxies are tried when the server cannot be reached directly. OnConnect then fails with
    /// UC_ERROR_FAILURE when there is none, and with UC_ERROR_NOT_FOUND when none gets through.
    [[nodiscard]] static CSmartPointer<IHttpClient> CreateHttpClient(const CHttpUrl &url, bool useProxy);
};
