/*
 * Turns a challenge from a server or proxy into the authorization header of the next request, with
 * credentials from a record that other logins may share. Prepare fills the header before a
 * challenge and Answer after one; both go through Fill, which notes in sent what went out. The
 * next reply settles that: another challenge leads through Answer to Reject, and a success has to
 * be reported through Accept.
 */
#include "classroom/net/http/HttpLogin.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/base/Singleton.h"

void CHttpLogin::Answer(const CHttpResponseHeaderMgr &response, CHttpRequestHeaderMgr &request, Done done)
{
    const std::string *challenges =
        response.GetHeader(place == Place::Proxy ? "Proxy-Authenticate" : "WWW-Authenticate");
    challenge = ChooseChallenge(challenges ? *challenges : "");
    if (challenge.empty()) {
        UC_LOG(Error, "CHttpLogin::Answer, unknown scheme, host=" << record->GetHost());
        done(UC_ERROR_NOT_FOUND);
        return;
    }
    // Credentials still in sent when a new challenge comes were turned down. attemptsLeft starts
    // at 3, so three refusals in a row are put up with and the fourth ends in UC_ERROR_FAILURE.
    if (sent && Reject(request) != UC_OK) {
        UC_LOG(Warn, "CHttpLogin::Answer, exceed auth times, host=" << record->GetHost());
        done(UC_ERROR_FAILURE);
        return;
    }
    if (!record->GetCredentials().userName.empty()) {
        done(Fill(request));
        return;
    }
    question = CSingletonT<CAuthInfoGetter>::Instance().AsyncGet(
        record, GetRealm(challenge), [this, &request, done = std::move(done)](bool given) {
            // Emptied before done runs, so IsAsking is already false there, while the local holds
            // on to the old request until the callback returns.
            const auto answered = std::exchange(question, nullptr);
            done(given ? Fill(request) : int(UC_ERROR_PROXY_REFUSED));
        });
}

int CHttpLogin::Reject(CHttpRequestHeaderMgr &request)
{
    request.SetHeader(GetHeaderName(), "");
    const auto wrong = std::exchange(sent, std::nullopt);
    // Somebody may have corrected them meanwhile, or they are right and only their wrapping was too old.
    if (!IsStale(challenge) && record->GetCredentials() == wrong)
        record->SetCredentials({});
    return attemptsLeft-- > 0 ? UC_OK : UC_ERROR_FAILURE;
}

int CHttpLogin::Fill(CHttpRequestHeaderMgr &request)
{
    const HttpCredentials credentials = record->GetCredentials();
    std::string_view uri = request.uri;
    if (place == Place::Server) // a proxy on the way passes on the path alone
        uri.remove_prefix(uri.starts_with('/') ? 0 : uri.find('/', uri.find("//") + 2));
    const std::string value = GenerateCredentials(challenge, {request.method, uri}, credentials);
    if (value.empty() || !request.SetHeader(GetHeaderName(), value))
        return UC_ERROR_FAILURE;
    sent = credentials;
    return UC_OK;
}

void CHttpLogin::Prepare(CHttpRequestHeaderMgr &request)
{
    if (sent || !record->GetCredentials().takenAsBasic)
        return;
    challenge = "Basic";
    Fill(request);
}

void CHttpLogin::Accept(CHttpRequestHeaderMgr &request)
{
    if (!sent)
        return;
    if (CanPreAuthenticate(challenge)) {
        // Kept in the shared record, this lets Prepare send Basic unasked next time.
        sent->takenAsBasic = true;
        record->SetCredentials(*sent);
    } else {
        request.SetHeader(GetHeaderName(), ""); // the next request needs a digest of its own
    }
    sent.reset();
    attemptsLeft = 3;
}
