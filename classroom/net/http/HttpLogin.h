#pragma once

#include "classroom/net/http/AuthInfoGetter.h"
#include "classroom/net/http/HttpHeaderMgr.h"

#include <functional>
#include <memory>
#include <string>

/// Answers one server, or one proxy, that wants to know who we are before it does what a request asks for.
class CHttpLogin
{
public:
    enum class Place { Server, Proxy };
    CHttpLogin(Place place, std::shared_ptr<CHttpProxyInfo> record) : place(place), record(std::move(record)) {}

    /// Puts the answer to a challenge into the request. `done` comes at once or, when a person has to be asked, later:
    /// with UC_OK the request is to be sent again.
    using Done = std::function<void(int result)>;
    void Answer(const CHttpResponseHeaderMgr &response, CHttpRequestHeaderMgr &request, Done done);
    bool IsAsking() const { return question != nullptr; }
    void Withdraw() { question.reset(); }

    /// Brings the credentials unasked, where that is known to work.
    void Prepare(CHttpRequestHeaderMgr &request);
    /// The request got past the login.
    void Accept(CHttpRequestHeaderMgr &request);

private:
    int Reject(CHttpRequestHeaderMgr &request);
    int Fill(CHttpRequestHeaderMgr &request);
    const char *GetHeaderName() const { return place == Place::Proxy ? "Proxy-Authorization" : "Authorization"; }

    const Place place;
    const std::shared_ptr<CHttpProxyInfo> record;
    std::string challenge;
    std::optional<HttpCredentials> sent; // and not yet accepted
    int attemptsLeft = 3;
    CAuthInfoGetter::Request question;
};
