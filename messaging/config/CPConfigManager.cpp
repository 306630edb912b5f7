/*
 * Holds the account that signs in and gets its REST token from the service. takeAccount puts the
 * account into loginInfo first; fetchTokenFromServer then signs in with it and stores the token
 * there and in the settings file, where a later takeAccount looks for it. endSession stops the
 * work that holds a token of the session and opens the next one.
 */
#include "messaging/config/CPConfigManager.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/config/XDHttpManager.h"

namespace {

std::optional<CPError> tokenError(const RestReply &reply)
{
    // An answer without a token, as that of a sign-in page between us and the service, is no success.
    if (!reply.error && !reply.body["access_token"].toString().isEmpty())
        return {};
    // An answer with status 200 but no token falls to the default and counts as
    // ServerNotReachable.
    switch (reply.error ? reply.error->errorCode : reply.status) {
    case 0: return errors::ServerTimeout;
    case 400: return errors::AuthenticationFailure;
    case 404: return errors::NotFoundUser;
    default: return errors::ServerNotReachable;
    }
}

}

CPConfigManager &CPConfigManager::shareManager()
{
    static CPConfigManager manager;
    return manager;
}

QString CPConfigManager::restToken() const
{
    const QString token = loginToken();
    return token.isEmpty() ? QString() : "Bearer " + token;
}

bool CPConfigManager::takeAccount(const CPLoginInfo &given)
{
    const CPLoginInfo last = settingsfile::loadSDKLoginInfo();
    // A changed password or an empty token makes the account unknown, and loginInfo then gets what
    // was given.
    const bool isKnown = last.username == given.username && last.password == given.password && !last.token.isEmpty();
    loginInfo = isKnown ? last : given;
    return isKnown;
}

void CPConfigManager::endSession()
{
    // The new source is in place before the old one is stopped, so whoever reacts to the stop and
    // calls session() gets a token that still runs.
    leaving.change([](std::stop_source &source) { return std::exchange(source, {}); }).request_stop();
}

std::optional<CPError> CPConfigManager::fetchTokenFromServer()
{
    const CPLoginInfo info = loginInfo();
    const RestReply reply = XDHttpManager::synchronousWithApiAfterAppkey({
        .path = "token",
        .method = RestRequest::Method::Post,
        .parameters = {{"grant_type", "password"}, {"username", info.username}, {"password", info.password}},
        .attempts = 3,
        .withToken = false,
    });
    if (const auto error = tokenError(reply)) {
        qCCritical(chirpa, "error: %s", qPrintable(error->description));
        return error;
    }
    // In one step, so that a logoff in the meantime is not followed by its password being written again.
    loginInfo.change([&](CPLoginInfo &current) {
        if (current.username != info.username)
            return;
        current.token = reply.body["access_token"].toString();
        settingsfile::updateLoginInfo(current);
    });
    return {};
}
