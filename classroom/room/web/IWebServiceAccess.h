#pragma once

#include <cstdint>
#include <memory>
#include <string>

enum WebResult : int { WEB_OK, WEB_NO_CONNECTION, WEB_REFUSED };

/// Called on the thread that called Init. Either call may use or delete the access.
class IWebServiceAccessSink
{
public:
    virtual void OnSubmitQuestionResult(int /*code*/, const std::string & /*questionId*/) {}
    virtual void OnPostMessageResult(int result, const std::string &id, const std::string &reply) = 0;

protected:
    ~IWebServiceAccessSink() = default;
};

struct WebServiceOptions {
    bool keepFailed = false; // a request that has failed is sent again at the next ticks, a few times
    bool dump = false;       // what waits is written to a file in the home directory every five minutes
    int timeoutSeconds = 60; // 0 for none
    bool dropOnTimeout = false;
};

struct WebAnswerReport {
    std::string confId{};
    std::uint64_t siteId = 0;
    std::string questionId{}, text{};
    std::uint64_t userId = 0;
    bool published = false;
    std::string userName{};
};

/// Small XML documents for the service's web interface, one at a time over one connection. Questions and reports wait
/// for a tick of five seconds. It belongs to the engine's thread that called Init; what the others send is carried
/// there.
class IWebServiceAccess
{
public:
    /// Again for another address: then the reports and what was under way are dropped. The sink may be null.
    virtual int Init(const std::string &address, IWebServiceAccessSink *sink, const WebServiceOptions &options) = 0;
    virtual int SetUrl(const std::string &address) = 0;

    virtual int SubmitQuestion(const std::string &confId, std::uint64_t siteId, std::uint64_t userId,
                               const std::string &question) = 0;
    virtual int Answer(const WebAnswerReport &answer) = 0;
    virtual int ReportConfStatus(const std::string &confId, int serviceType, std::uint64_t siteId, int status) = 0;
    virtual int ReportRecord(const std::string &confId, int serviceType, std::uint64_t siteId,
                             const std::string &server, const std::string &file) = 0;
    virtual int ReportVodEnd(const std::string &xml) = 0;

    virtual int PostMessage(const std::string &id, const std::string &text, bool urgent) = 0;
    virtual int PostMessageByPath(const std::string &path, const std::string &text) = 0;
    /// Always answers UC_ERROR_NOT_FOUND.
    virtual int CancelMessage(const std::string &id) = 0;
    virtual int SendMessageByGet(const std::string &path) = 0;

    [[nodiscard]] virtual bool IsIdleFor(int seconds) const = 0;
    [[nodiscard]] virtual std::string GetUrl() const = 0;
    virtual ~IWebServiceAccess() = default;
};

[[nodiscard]] std::unique_ptr<IWebServiceAccess> CreateWebServiceAccess();
